/*
 * Authenticates a profile through its credential process when the page asks for it. The profile
 * first takes over missing region settings, then the process has to yield credentials, and only
 * then is the profile validated with them. A request for a profile that is not loaded is ignored.
 */
import type { Listener } from '../../../../shared/protocol/messaging';
import { logger } from '../../../logging/logger';
import { CredentialProcessCredentials } from '../../credentials/process/CredentialProcessCredentials';
import { membersOf, textOf } from '../../foreignData';
import type { AwsProfile } from '../../types';
import type { ProfileStore } from '../ProfileStore';
import { sendFailedAttempt } from '../profileResults';
import { validateProfileLazy } from './validateProfileLazy';

/** Runs the credential process of a profile, which the program never does unasked when it starts. */
export function handleCredentialProcessRequest(store: ProfileStore): Listener<'CREDENTIAL_PROCESS_REQUEST'> {
  return async (_event, payload: unknown) => {
    const profile = store.profiles.get(textOf(membersOf(payload).profileName) ?? '');
    // The command may ask the user something: once is enough.
    if (profile) await store.singleFlight(`credential process ${profile.name}`, () => authenticate(store, profile));
  };
}

async function authenticate(store: ProfileStore, profile: AwsProfile): Promise<void> {
  const work = { profileName: profile.name, operation: 'credential-process' } as const;
  // The source profile comes first, so the included profile fills only what is still missing.
  for (const name of [profile.sourceProfile, profile.includeProfile]) {
    inheritRegionSettings(profile, store.profiles.get(name ?? ''));
  }
  const credentials = new CredentialProcessCredentials(profile);
  try {
    await credentials.get();
    logger.info('Credentials received from external process', profile.name);
  } catch (failure) {
    const logText = 'Fetching credentials from credential process failed!';
    sendFailedAttempt(store, { ...work, failure, logText });
    store.discovery.publishProfileDiscoveryDiagnostic({ credentialProcessFailureProfile: profile.name });
    // Without credentials there is nothing to validate; the page has been told of the failed
    // attempt.
    return;
  }
  await validateProfileLazy(store, { ...work, credentials });
}

function inheritRegionSettings(profile: AwsProfile, source: AwsProfile | undefined): void {
  profile.defaultRegion ??= source?.defaultRegion;
  // A list of blank names such as ['', ' '] counts as unset and is replaced, whereas the default
  // region gives way only when it is null or undefined.
  if (!profile.customRegions?.some(name => name.trim())) profile.customRegions = source?.customRegions;
}

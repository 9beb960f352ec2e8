import type { Listener } from '../../../../shared/protocol/messaging';
import { CredentialProcessCredentials } from '../../credentials/process/CredentialProcessCredentials';
import { membersOf, textOf } from '../../foreignData';
import type { AwsProfile } from '../../types';
import type { ProfileStore } from '../ProfileStore';
import { sendFailedAttempt } from '../profileResults';
import { adoptCredentials } from './adoptCredentials';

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
  for (const name of [profile.sourceProfile, profile.includeProfile]) {
    inheritRegionSettings(profile, store.profiles.get(name ?? ''));
  }
  const credentials = new CredentialProcessCredentials(profile);
  try {
    await credentials.get();
  } catch (failure) {
    sendFailedAttempt(store, { ...work, failure });
    store.discovery.publish({ credentialProcessFailureProfile: profile.name });
    return;
  }
  await adoptCredentials(store, { ...work, credentials });
}

function inheritRegionSettings(profile: AwsProfile, source: AwsProfile | undefined): void {
  profile.defaultRegion ??= source?.defaultRegion;
  if (!profile.customRegions?.some(name => name.trim())) profile.customRegions = source?.customRegions;
}

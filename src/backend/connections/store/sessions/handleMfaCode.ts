import type { Listener } from '../../../../shared/protocol/messaging';
import { logger } from '../../../logging/logger';
import { createTemporaryCredentials } from '../../credentials/createTemporaryCredentials';
import { longTermCredentialsOf } from '../../credentials/resolveReloadCredentials';
import { ExplainedError } from '../../errors/ExplainedError';
import { membersOf, textOf } from '../../foreignData';
import type { ManagedCredentials } from '../../ManagedCredentials';
import type { AwsProfile } from '../../types';
import type { ProfileStore } from '../ProfileStore';
import { sendFailedAttempt } from '../profileResults';
import { findAlongSources } from './sourceChain';
import { validateProfileLazy } from './validateProfileLazy';

/** Authenticates a profile with a code of its MFA device, which may also be that of a profile that it draws on. */
export function handleMfaCode(store: ProfileStore): Listener<'MFA_CODE'> {
  return async (_event, payload: unknown) => {
    const { profileName, mfa } = membersOf(payload);
    const requested = store.profiles.get(textOf(profileName) ?? '');
    const mfaCode = textOf(mfa);
    if (!requested || !mfaCode) return;
    const profile = findAlongSources(requested, store.profiles, ({ mfaSerial }) => Boolean(mfaSerial)) ?? requested;
    const operation = 'authenticate-mfa';
    let credentials: ManagedCredentials;
    try {
      const source = baseCredentialsOf(profile, store);
      const sessionName = `sorvanta_session_${Date.now()}`;
      credentials = createTemporaryCredentials({ profile, source, mfaCode, sessionName });
    } catch (failure) {
      const logText = 'MFA authentication cannot start';
      sendFailedAttempt(store, { profileName: requested.name, operation, failure, logText });
      return;
    }
    await validateProfileLazy(store, { profileName: profile.name, credentials, operation });
    const { error, name, roleArn } = profile;
    if (!error) logger.info(roleArn ? 'Temp credentials with role issued!' : 'Temp credentials issued!', name);
    // The user waits for the profile that the code was meant for, not for the one that has the device.
    if (error && profile !== requested) {
      sendFailedAttempt(store, { profileName: requested.name, operation, failure: error });
    }
  };
}

/** What the session is requested with: the keys of the source profile, if there is one. */
function baseCredentialsOf(profile: AwsProfile, { profiles }: ProfileStore): ManagedCredentials {
  const { name, sourceProfile } = profile;
  const holder = sourceProfile ? profiles.get(sourceProfile) : profile;
  if (!holder) {
    throw new ExplainedError(
      `Source profile ${sourceProfile} was not found for profile ${name}. Include it in Sorvanta's profile selector and try again.`,
    );
  }
  const credentials = longTermCredentialsOf(holder);
  if (credentials) return credentials;
  throw new ExplainedError(`Profile ${name} has no long-term credentials to request an MFA session with.`);
}

/*
 * Finds the profile whose own sign-in serves the requested one, then runs the interactive device
 * flow for it, or hands the request to authenticateThroughSource if there is none. The name of
 * that profile keys the single flight, so a profile and one that draws on it share a sign-in. A
 * failure reaches the page as a failed attempt. A success is validated first, and then the
 * siblings of the session are opened.
 */
import type { Listener } from '../../../../shared/protocol/messaging';
import { membersOf, textOf } from '../../foreignData';
import { reopenSignInPage } from '../../sso/runDeviceAuthorization';
import { SsoAuthenticationError, toSsoAuthenticationError } from '../../sso/SsoAuthenticationError';
import { SsoCredentials } from '../../sso/SsoCredentials';
import type { AwsProfile } from '../../types';
import type { ProfileStore } from '../ProfileStore';
import { sendFailedAttempt } from '../profileResults';
import { openSessionSiblings } from './openSessionSiblings';
import { ssoSourceOf } from './sourceChain';
import { authenticateThroughSource, validateProfileLazy } from './validateProfileLazy';

/** Has the user sign in for a profile, or for the one that it draws on. */
export function handleSsoRequest(store: ProfileStore): Listener<'SSO_REQUEST'> {
  return async (_event, payload: unknown) => {
    const profile = store.profiles.get(textOf(membersOf(payload).profileName) ?? '');
    if (!profile) return;
    const target = ssoSourceOf(profile, store.profiles);
    // This comes before the single flight, where a second request joins the sign-in under way and
    // would not get a page of its own.
    if (target) await reopenPage(store, target, profile);
    await store.singleFlight(`sign-in ${(target ?? profile).name}`, () => {
      // The page sends this also for a profile that waits for a source of another kind.
      return target ? signIn(store, target, profile) : authenticateThroughSource(store, profile);
    });
  };
}

/** Whoever asks again while a sign-in is under way has closed its page. */
async function reopenPage(store: ProfileStore, { name, sso }: AwsProfile, requested: AwsProfile): Promise<void> {
  try {
    await reopenSignInPage({ ...sso!, profileName: name });
  } catch (failure) {
    sendFailedAttempt(store, {
      profileName: requested.name,
      operation: 'authenticate-sso',
      failure: toSsoAuthenticationError(failure, name),
    });
  }
}

async function signIn(store: ProfileStore, target: AwsProfile, requested: AwsProfile): Promise<void> {
  const { name, sso, ssoConfigError } = target;
  const operation = 'authenticate-sso';
  const credentials = new SsoCredentials({ ...sso!, profileName: name });
  try {
    // Thrown inside the try, so that it is reported like a refused sign-in, but before the device
    // flow starts.
    if (ssoConfigError) throw invalidConfiguration(ssoConfigError, name);
    await credentials.authenticateInteractively();
  } catch (failure) {
    // A source that is not shown cannot carry the error, so the requested profile does.
    const profileName = store.isShown(name) ? name : requested.name;
    const logText = ssoConfigError ? 'SSO profile configuration is invalid' : 'SSO authentication failed';
    sendFailedAttempt(store, { profileName, operation, failure, logText });
    if (!ssoConfigError) store.discovery.publishSsoLoginRequired(name);
    return;
  }
  await validateProfileLazy(store, { profileName: name, credentials, operation });
  // Not awaited: the request ends without waiting for the siblings.
  void openSessionSiblings(store, sso!);
}

function invalidConfiguration(message: string, profileName: string): SsoAuthenticationError {
  return new SsoAuthenticationError({ code: 'InvalidSsoConfiguration', message, profileName });
}

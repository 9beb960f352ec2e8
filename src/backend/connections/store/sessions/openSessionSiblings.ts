/*
 * Once a sign-in has succeeded, this picks the waiting profiles with the same session key and
 * tries to resume each from the cached session, side by side. A sibling is announced as
 * connecting, and then either validated or shown as it was before.
 */
import { resumeCachedSsoSession } from '../../sso/cachedSsoSession';
import { sessionKeyOf } from '../../sso/SsoOptions';
import type { AwsProfile, SsoSettings } from '../../types';
import type { ProfileStore } from '../ProfileStore';
import { sendProfileResult } from '../profileResults';
import { validateProfileLazy } from './validateProfileLazy';

/** Opens the other profiles that wait for a sign-in to this session, now that there is one. */
export async function openSessionSiblings(store: ProfileStore, sso: SsoSettings): Promise<void> {
  const session = sessionKeyOf(sso);
  const siblings = [...store.profiles.values()].filter(profile => {
    const isWaiting = profile.status === 'signed-out' || profile.error?.code === 'AWS_SSO_LOGIN_REQUIRED';
    return isWaiting && profile.sso && !profile.ssoConfigError && sessionKeyOf(profile.sso) === session;
  });
  await Promise.all(siblings.map(sibling => openSibling(store, sibling)));
}

async function openSibling(store: ProfileStore, profile: AwsProfile): Promise<void> {
  const { name: profileName } = profile;
  sendProfileResult(store, { ...profile, status: 'connecting', error: undefined });
  const isResumed = await resumeCachedSsoSession(profile).catch(() => false);
  // Connecting was only set on a copy, so sending the profile itself takes the page back to its
  // former status and error.
  if (!isResumed) return sendProfileResult(store, profile);
  await validateProfileLazy(store, {
    profileName,
    credentials: profile.credentials,
    operation: 'authenticate-sso',
  });
}

import type { ProfileLoadErrorRecord } from '../../../shared/protocol/connections';
import { findNamed } from './namedRecords';
import type { MfaDetails, ProfileRecord } from './types';

/** How a profile is doing: what every screen shows of it follows from this. */
export type ProfileStatus =
  /** Nothing is known yet. `signIn` says how the user is signing in; it is absent while the profile loads by itself. */
  | { status: 'connecting'; signIn: SignIn | undefined }
  | { status: 'ready' }
  /** Works, but shows what was known before a reload that failed. */
  | { status: 'stale'; reason: string }
  /** Only the user can go on. `signIn` is absent when the profile names no way. */
  | { status: 'signed-out'; signIn: SignIn | undefined }
  | { status: 'failed'; error: ProfileLoadErrorRecord };

/** How the user signs in to a profile. */
export type SignIn =
  | { method: 'sso' }
  | { method: 'credential-process' }
  | { method: 'mfa'; mfaSerial: string }
  /** In the way of the profile that this one draws on. */
  | { method: 'source'; sourceProfile: string };

export function profileStatusOf(profile: ProfileRecord): ProfileStatus {
  const { isSigningIn, connecting, error, authenticationRequired, stale, staleReason } = profile;
  if (isSigningIn) return { status: 'connecting', signIn: signInOf(profile) };
  if (connecting) return { status: 'connecting', signIn: undefined };
  if (error) return { status: 'failed', error };
  if (authenticationRequired) return { status: 'signed-out', signIn: signInOf(profile) };
  return stale ? { status: 'stale', reason: staleReason || 'Showing last known profile data.' } : { status: 'ready' };
}

/** Whether the tables of the profile can be worked with. */
export function isProfileOpen(profile: ProfileRecord): boolean {
  const { status } = profileStatusOf(profile);
  return status === 'ready' || status === 'stale';
}

/** The way to sign in to the profile, whether it needs that now or not. */
export function signInOf({ sso, credentialProcess, mfaSerial, sourceProfile }: ProfileRecord): SignIn | undefined {
  if (sso) return { method: 'sso' };
  if (credentialProcess) return { method: 'credential-process' };
  if (mfaSerial) return { method: 'mfa', mfaSerial };
  return sourceProfile ? { method: 'source', sourceProfile } : undefined;
}

/** The profile by whose single sign-on this one gets its session: itself, or the nearest that it draws on. */
export function ssoSourceOf(profile: ProfileRecord, profiles: readonly ProfileRecord[]): ProfileRecord | undefined {
  const visited = new Set<ProfileRecord>();
  let current: ProfileRecord | undefined = profile;
  while (current && !visited.has(current)) {
    visited.add(current);
    const way = signInOf(current);
    if (way?.method !== 'source') return way?.method === 'sso' ? current : undefined;
    current = findNamed(profiles, way.sourceProfile);
  }
  return undefined;
}

/** The question for a code, when that is what the profile waits for. */
export function awaitedCodeOf(profile: ProfileRecord): MfaDetails | undefined {
  const status = profileStatusOf(profile);
  if (status.status !== 'signed-out' || status.signIn?.method !== 'mfa') return undefined;
  return { profileName: profile.name, mfaSerial: status.signIn.mfaSerial };
}

/** What the page learns about a session before the backend describes the whole profile again. */
export type SessionEvent = 'sign-in-started' | 'signed-in' | 'signed-out';

/** The facts from which `profileStatusOf` then draws the new status. */
export const factsAfter: Record<SessionEvent, Partial<ProfileRecord>> = {
  'sign-in-started': { isSigningIn: true },
  'signed-in': { isSigningIn: false, authenticationRequired: false },
  'signed-out': { isSigningIn: false, authenticationRequired: true, error: undefined },
};

import type { SsoSettings } from '../types';

/** One sign-in of one profile. */
export interface SsoOptions extends SsoSettings {
  profileName: string;
}

/** Profiles with the same key share one session, and so one access token. */
export function sessionKeyOf({ sessionName, startUrl }: SsoSettings): string {
  return sessionName || startUrl;
}

/** What the program asks to be allowed. Profiles of the older form, without a named session, cannot say it. */
export function scopesOf({ sessionName, registrationScopes = '' }: SsoOptions): string[] {
  if (!sessionName) return [];
  const scopes = registrationScopes
    .split(',')
    .map(scope => scope.trim())
    .filter(Boolean);
  return scopes.length > 0 ? scopes : ['sso:account:access'];
}

import type { AwsProfile } from '../types';
import { withoutQuotes } from './parseIni';
import type { AwsSettings, ProfileSettings } from './readProfileSettings';

const PROFILE_KEYS = ['sso_account_id', 'sso_role_name'];
const SESSION_KEYS = ['sso_start_url', 'sso_region'];
const SSO_KEYS = ['sso_session', ...SESSION_KEYS, 'sso_registration_scopes', ...PROFILE_KEYS];

/**
 * How a profile signs on, and what is missing for it. Empty for a profile that does not use single sign-on.
 * A session that the profile names holds some of the settings for all its profiles.
 */
export function resolveSsoSettings(
  profile: string,
  settings: ProfileSettings,
  sessions: AwsSettings['ssoSessions'],
): Pick<AwsProfile, 'sso' | 'ssoConfigError'> {
  if (!SSO_KEYS.some(key => settings.has(key))) return {};
  const sessionName = settings.get('sso_session') || undefined;
  const session = sessionName === undefined ? undefined : sessions.get(sessionName);
  const shared = (key: string) => (session ? withoutQuotes(session.get(key) ?? '') : settings.get(key)) ?? '';
  const missing = [...SESSION_KEYS.filter(key => !shared(key)), ...PROFILE_KEYS.filter(key => !settings.get(key))].join(
    ', ',
  );
  return {
    sso: {
      startUrl: shared('sso_start_url'),
      ssoRegion: shared('sso_region'),
      accountId: settings.get('sso_account_id') ?? '',
      roleName: settings.get('sso_role_name') ?? '',
      region: settings.get('aws_default_region') || settings.get('region') || '',
      sessionName,
      registrationScopes: shared('sso_registration_scopes') || undefined,
    },
    ssoConfigError: configErrorOf({ profile, sessionName, hasSession: session !== undefined, missing }),
  };
}

interface SsoConfiguration {
  profile: string;
  sessionName: string | undefined;
  hasSession: boolean;
  /** The keys without a value. */
  missing: string;
}

function configErrorOf({ profile, sessionName, hasSession, missing }: SsoConfiguration): string | undefined {
  const rerun = `rerun "aws configure sso --profile ${profile}".`;
  if (sessionName !== undefined && !hasSession) {
    return `AWS profile "${profile}" references missing [sso-session ${sessionName}] in the AWS config. Add that session block or ${rerun}`;
  }
  if (!missing) return undefined;
  return sessionName === undefined
    ? `AWS profile "${profile}" has incomplete legacy SSO configuration; missing ${missing}. Update the profile or ${rerun}`
    : `AWS profile "${profile}" has incomplete SSO session configuration; missing ${missing}. Update [sso-session ${sessionName}] and the profile, or ${rerun}`;
}

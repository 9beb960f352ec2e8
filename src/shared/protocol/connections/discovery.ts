/*
 * Describes what a search for AWS profiles found: the state of each file, the profile names, and
 * one code with texts for the user. The codes exist as an array at run time, and their type is
 * derived from it.
 */
import type { AwsFileRecord } from './awsFiles';

/**
 * `as const` keeps each text as a literal type; without it the type derived below would widen to
 * `string`, and a mistyped code would compile.
 */
export const PROFILE_DIAGNOSTIC_CODES = [
  'aws_directory_missing',
  'config_and_credentials_missing',
  'config_missing',
  'credentials_missing',
  'files_empty',
  'config_empty',
  'credentials_empty',
  'unreadable_permissions',
  'malformed_ini',
  'sso_sessions_only',
  'no_profiles',
  'default_profile_only',
  'all_profiles_excluded',
  'credential_process_failed',
  'sso_login_required',
  'local_dynamodb_available',
  'offline_no_local',
  'profiles_available',
  'unexpected_error',
] as const;
export type ProfileDiagnosticCode = (typeof PROFILE_DIAGNOSTIC_CODES)[number];

/** Why the search for profiles found what it found, and what the user can do about it. */
export interface ProfileDiscoveryDiagnostic {
  version: 1;
  files: AwsFileRecord[];
  awsDirectory: string;
  detectedProfiles: string[];
  eligibleProfiles: string[];
  excludedProfiles: string[];
  ssoSessionCount: number;
  localDynamodb: { port: number; reachable: boolean };
  offline: boolean;
  details: string[];
  code: ProfileDiagnosticCode;
  severity: 'info' | 'warning' | 'error';
  title: string;
  summary: string;
  nextAction: string;
  /** A shell command to suggest. */
  command?: string | undefined;
  docsUrl?: string | undefined;
}

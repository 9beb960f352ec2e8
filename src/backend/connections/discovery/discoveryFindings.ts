/*
 * Holds the ordered list of things a profile search can conclude, each with its test and its texts
 * for the user. The caller takes the first finding whose applies returns true, so an entry may
 * rely on those above it having failed, and moving one can change both the result and the truth of
 * its text. Failures that need action come first, then missing or empty files from the specific to
 * the general, and last the cases where profiles were found. The texts clean profile names for
 * sentences and quote them for commands.
 */
import { existsSync } from 'node:fs';
import { dirname } from 'node:path';
import type { AwsFileRecord, ProfileDiagnosticCode } from '../../../shared/protocol/connections';
import { countOf } from '../../../shared/text/countOf';
import type { ProfileDiscoveryContext } from './ProfileDiscoveryContext';
import { sanitizeProfileName, shellQuote } from './profileNameText';

/**
 * The context with the gaps filled: the port is settled, and the two file records can be reached
 * by name instead of by position.
 */
export interface DiscoveryFacts extends ProfileDiscoveryContext {
  localPort: number;
  /**
   * Names of the profiles that are not excluded, whether or not the user selected them.
   */
  eligibleProfiles: string[];
  /**
   * True when no profile was detected at all. Excluded profiles still count as detected.
   */
  hasNoProfiles: boolean;
  config: AwsFileRecord;
  credentials: AwsFileRecord;
}

interface DiscoveryFinding {
  code: ProfileDiagnosticCode;
  severity: 'info' | 'warning' | 'error';
  title: string;
  /**
   * Tested in list order, so it need not rule out what an earlier finding catches.
   */
  applies(facts: DiscoveryFacts): boolean;
  /**
   * Called only for the finding that was chosen, so it may count on what applies has established.
   */
  summary(facts: DiscoveryFacts): string;
  nextAction: string;
  /**
   * A command to run in a terminal. Whatever comes from a file must be quoted for the shell.
   */
  command?(facts: DiscoveryFacts): string;
  docsUrl?: string;
}

const SSO_DOCS_URL = 'https://docs.aws.amazon.com/cli/latest/userguide/cli-configure-sso.html';
const configure = () => 'aws configure';

/** The first that applies is shown. The last one always does. */
export const DISCOVERY_FINDINGS: readonly DiscoveryFinding[] = [
  {
    code: 'credential_process_failed',
    severity: 'error',
    title: 'Credential process failed',
    // Comes first, so it hides a needed sign-in and any trouble with the files.
    applies: ({ credentialProcessFailureProfile }) => Boolean(credentialProcessFailureProfile),
    summary: ({ credentialProcessFailureProfile: profile = '' }) =>
      `Sorvanta could not obtain credentials for ${sanitizeProfileName(profile)}.`,
    nextAction: "Run that profile's credential_process in a terminal, fix the reported problem, then retry.",
  },
  {
    code: 'all_profiles_excluded',
    severity: 'warning',
    title: 'All discovered profiles are excluded',
    // An empty selection does not count as excluding anything. With dev eligible, a selection of
    // only "gone" applies because no selected name is eligible, while no selection at all falls
    // through.
    applies: ({ hasNoProfiles, eligibleProfiles, includedProfiles }) =>
      !hasNoProfiles &&
      (eligibleProfiles.length === 0 ||
        (includedProfiles.length > 0 && !includedProfiles.some(name => eligibleProfiles.includes(name)))),
    summary: () => 'Sorvanta found profiles, but none is currently eligible and selected for loading.',
    nextAction: 'Select at least one profile or remove its sorvanta_skip setting, then retry.',
  },
  {
    code: 'sso_login_required',
    severity: 'warning',
    title: 'AWS SSO sign-in required',
    // A missing list counts as empty, so the finding is passed over when nothing was recorded.
    applies: ({ ssoLoginRequiredProfiles = [] }) => ssoLoginRequiredProfiles.length > 0,
    // Names only the first profile, even if several need a sign-in. The defaults satisfy the
    // types, as applies has made sure that there is one.
    summary: ({ ssoLoginRequiredProfiles: [profile = ''] = [] }) =>
      `The ${sanitizeProfileName(profile)} profile is configured, but it has no usable cached SSO session.`,
    nextAction: 'Sign in with the AWS CLI, then retry.',
    // Uses the full name and not the cleaned one, because a shortened name would point the AWS CLI
    // at another profile.
    command: ({ ssoLoginRequiredProfiles: [profile = ''] = [] }) => `aws sso login --profile ${shellQuote(profile)}`,
    docsUrl: SSO_DOCS_URL,
  },
  {
    code: 'local_dynamodb_available',
    severity: 'info',
    title: 'Local DynamoDB found',
    // Stands before the unexpected error, so a reachable local database is offered even if the
    // search broke off.
    applies: ({ hasNoProfiles, localReachable }) => hasNoProfiles && localReachable,
    summary: ({ localPort }) => `No AWS profile was found, but DynamoDB is reachable on port ${localPort}.`,
    nextAction: 'Continue with the local profile or adjust its endpoint settings.',
  },
  {
    code: 'unexpected_error',
    severity: 'error',
    title: 'Profile discovery stopped',
    // Compares with undefined because anything can be thrown, so null or false counts as an error
    // too.
    applies: ({ unexpectedError }) => unexpectedError !== undefined,
    summary: () => 'Sorvanta could not finish inspecting the AWS profile setup.',
    nextAction: 'Review the safe diagnostics below, correct the path or permissions, then retry.',
  },
  {
    code: 'offline_no_local',
    severity: 'warning',
    title: 'No offline database found',
    // With no profiles, a reachable database was caught above, so the summary can say that it
    // could not be reached.
    applies: ({ hasNoProfiles, offline }) => hasNoProfiles && offline,
    summary: ({ localPort }) => `Sorvanta is offline and could not reach a local DynamoDB on port ${localPort}.`,
    nextAction: 'Start DynamoDB Local or update the local endpoint settings, then retry.',
  },
  {
    code: 'aws_directory_missing',
    severity: 'error',
    title: 'AWS configuration directory not found',
    // Applies only if both paths are the defaults. A custom path such as /nowhere/config is left
    // to the findings on missing files. The disk is asked last, once the cheaper conditions hold.
    applies: ({ hasNoProfiles, config, credentials, paths }) =>
      hasNoProfiles &&
      config.source === 'default' &&
      credentials.source === 'default' &&
      !existsSync(dirname(paths.config.actualPath)),
    summary: ({ paths }) => `Sorvanta looked for AWS files in ${paths.awsDirectory}, but the directory does not exist.`,
    nextAction: 'Configure an AWS profile with the AWS CLI, then retry.',
    command: configure,
  },
  {
    code: 'unreadable_permissions',
    severity: 'error',
    title: 'AWS file is not readable',
    // Does not ask for an empty profile list: one unreadable file is reported even if the other
    // supplied profiles.
    applies: ({ config, credentials }) => config.status === 'unreadable' || credentials.status === 'unreadable',
    summary: () => 'Sorvanta found an AWS file but does not have permission to read it.',
    nextAction: 'Fix the file ownership or read permissions, then retry.',
  },
  {
    code: 'malformed_ini',
    severity: 'error',
    title: 'AWS file contains malformed INI',
    // Also applies when profiles were found, so a good config file does not hide a broken
    // credentials file.
    applies: ({ config, credentials }) => config.status === 'malformed' || credentials.status === 'malformed',
    summary: ({ config, credentials }) => {
      // If both files are malformed, the config file is named. Path and line come from the same
      // record, so they belong together.
      const { path, line } = config.status === 'malformed' ? config : credentials;
      return `Sorvanta could not parse ${path}${line === undefined ? '' : ` near line ${line}`}.`;
    },
    nextAction: 'Correct the indicated section or entry, then retry.',
  },
  {
    code: 'sso_sessions_only',
    severity: 'warning',
    title: 'SSO session found, but no profile uses it',
    // Must precede the missing-file findings. A config file with only an sso-session and no
    // credentials file would otherwise be reported as missing credentials.
    applies: ({ hasNoProfiles, ssoSessionCount }) => hasNoProfiles && ssoSessionCount > 0,
    summary: () => 'An sso-session block alone is not an AWS profile that Sorvanta can load.',
    nextAction: 'Add an SSO profile that references the session, then retry.',
    command: () => 'aws configure sso',
    docsUrl: SSO_DOCS_URL,
  },
  {
    code: 'config_and_credentials_missing',
    severity: 'error',
    title: 'AWS config and credentials files not found',
    // Must precede the two findings for a single missing file, as the first of them would also
    // match here.
    applies: ({ hasNoProfiles, config, credentials }) =>
      hasNoProfiles && config.status === 'missing' && credentials.status === 'missing',
    summary: () => 'Neither of the AWS files Sorvanta attempted exists.',
    nextAction: 'Configure an AWS profile with the AWS CLI or choose custom file paths.',
    command: configure,
  },
  {
    code: 'config_missing',
    severity: 'error',
    title: 'AWS config file not found',
    // The credentials file exists in some form at this point, since the case of both missing was
    // caught above.
    applies: ({ hasNoProfiles, config }) => hasNoProfiles && config.status === 'missing',
    summary: ({ config }) => `Sorvanta could not find ${config.path}.`,
    nextAction: 'Create a profile with the AWS CLI or choose the existing config file.',
    command: configure,
  },
  {
    code: 'credentials_missing',
    severity: 'error',
    title: 'AWS credentials file not found',
    // Reached only if the config file is not missing.
    applies: ({ hasNoProfiles, credentials }) => hasNoProfiles && credentials.status === 'missing',
    summary: ({ credentials }) => `Sorvanta could not find ${credentials.path}.`,
    nextAction: 'Create credentials with the AWS CLI or choose the existing credentials file.',
    command: configure,
  },
  {
    code: 'files_empty',
    severity: 'error',
    title: 'AWS files are empty',
    // Comes before the findings for a single empty file for the same reason as with missing ones.
    // A file with nothing but a comment counts as empty too.
    applies: ({ hasNoProfiles, config, credentials }) =>
      hasNoProfiles && config.status === 'empty' && credentials.status === 'empty',
    summary: () => 'Sorvanta found both AWS files, but neither contains a profile.',
    nextAction: 'Add a profile with Sorvanta or the AWS CLI, then retry.',
    command: configure,
  },
  {
    code: 'config_empty',
    severity: 'error',
    title: 'AWS config file is empty',
    // By now the credentials file is neither missing nor empty, yet it gave no profile.
    applies: ({ hasNoProfiles, config }) => hasNoProfiles && config.status === 'empty',
    summary: ({ config }) => `${config.path} does not contain any configuration entries.`,
    nextAction: 'Add an AWS profile or SSO profile, then retry.',
    command: configure,
  },
  {
    code: 'credentials_empty',
    severity: 'error',
    title: 'AWS credentials file is empty',
    // Here the config file has some content, such as a [plugins] section, but no profile.
    applies: ({ hasNoProfiles, credentials }) => hasNoProfiles && credentials.status === 'empty',
    summary: ({ credentials }) => `${credentials.path} does not contain any credentials entries.`,
    nextAction: 'Add credentials with the AWS CLI or configure SSO, then retry.',
    command: configure,
  },
  {
    code: 'no_profiles',
    severity: 'error',
    title: 'No AWS profiles found',
    // Takes what is left without profiles: both files could be read and have content. From here on
    // there is at least one profile.
    applies: ({ hasNoProfiles }) => hasNoProfiles,
    summary: () => 'The attempted files are readable, but they contain no loadable profile sections.',
    nextAction: 'Add a profile with Sorvanta or the AWS CLI, then retry.',
    command: configure,
  },
  {
    code: 'default_profile_only',
    severity: 'info',
    title: 'Default AWS profile found',
    // A lone default that is excluded does not get this far, because the finding on excluded
    // profiles catches it.
    applies: ({ profiles }) => profiles.length === 1 && profiles[0]?.name === 'default',
    summary: () => 'Sorvanta found only the [default] profile.',
    nextAction: 'Select default and load it, or add another named profile.',
  },
  {
    code: 'profiles_available',
    severity: 'info',
    title: 'AWS profiles found',
    // Must stay last and unconditional. The caller relies on finding a match, and an entry placed
    // after this one would not be reached.
    applies: () => true,
    summary: ({ profiles }) => `Sorvanta found ${countOf(profiles.length, 'profile')}.`,
    nextAction: 'Select the profiles you want Sorvanta to load.',
  },
];

/*
 * Runs the diagnostic against real AWS files in a temporary home, so that path resolving, reading
 * and inspecting are tested along with the choice of finding. Each case goes through diagnose,
 * which writes the files, points HOME at them, gathers the context and lets the case override
 * parts of it. The table checks the code that wins, and the two tests after it check redaction and
 * shell quoting.
 */
import { execFileSync } from 'node:child_process';
import { beforeEach, expect, test, vi } from 'vitest';
import { createHome, type Home, type HomeContent } from '../../../../test/support/home';
import { resolveAwsFilePaths } from '../files/awsFilePaths';
import { inspectAwsFiles } from '../files/readAwsFile';
import { readAwsProfiles } from '../files/readAwsProfiles';
import { buildProfileDiscoveryDiagnostic } from './buildProfileDiscoveryDiagnostic';
import type { ProfileDiscoveryContext } from './ProfileDiscoveryContext';

/**
 * Shared with the clean-up and with the expected paths. Each diagnose call replaces it, and only
 * the last home is disposed of, so a test calls diagnose once.
 */
let home: Home | undefined;

beforeEach(() => {
  // Stubbing with undefined removes the variable, so settings of the developer's machine cannot
  // lead the test to other files.
  for (const name of ['AWS_CONFIG_FILE', 'AWS_CONFIG_PATH', 'AWS_SHARED_CREDENTIALS_FILE']) vi.stubEnv(name, undefined);
  // Vitest runs a function returned from beforeEach after the test, so this is the clean-up.
  return async () => {
    vi.unstubAllEnvs();
    await home?.dispose();
  };
});

/**
 * The context's own files are left out, and diagnose keeps that key out of known, so the file
 * records come from inspectAwsFiles.
 */
interface Situation extends HomeContent, Omit<Partial<ProfileDiscoveryContext>, 'files'> {
  customConfigFile?: string;
}

async function diagnose({ config, credentials, files, customConfigFile, ...known }: Situation) {
  // The checks are against undefined because an empty string is a case of its own: it stands for a
  // file that exists but is empty.
  home = await createHome({
    ...(config !== undefined && { config }),
    ...(credentials !== undefined && { credentials }),
  });
  // Has to come before the paths are resolved, or the defaults would not lead into the temporary
  // home.
  vi.stubEnv('HOME', home.directory);
  const paths = resolveAwsFilePaths({ customConfigFile });
  const profiles = readAwsProfiles(paths).profiles.map(({ name, shouldSkip = false, sso }) => ({
    name,
    excluded: shouldSkip,
    sso: sso !== undefined,
  }));
  // What the case knows is spread last and wins. With profiles: [] a case has no profiles,
  // whatever the files hold.
  return buildProfileDiscoveryDiagnostic({
    paths,
    ...inspectAwsFiles(paths),
    profiles,
    includedProfiles: [],
    localReachable: false,
    offline: false,
    ...known,
  });
}

const one = '[profile dev]\nregion=x';

// Some cases also hold facts that fit a later finding, which pins down the order. The first has
// both a failed credential process and a needed sign-in, and the process must win.
test.each<[string, Situation]>([
  ['credential_process_failed', { credentialProcessFailureProfile: 'dev', ssoLoginRequiredProfiles: ['dev'] }],
  ['all_profiles_excluded', { config: '[default]\nsorvanta_skip=true' }],
  ['all_profiles_excluded', { config: one, includedProfiles: ['gone'] }],
  ['sso_login_required', { config: one, ssoLoginRequiredProfiles: ['dev'] }],
  ['local_dynamodb_available', { localReachable: true, unexpectedError: true }],
  ['unexpected_error', { config: one, unexpectedError: new Error('x') }],
  ['offline_no_local', { offline: true }],
  ['aws_directory_missing', {}],
  ['config_and_credentials_missing', { customConfigFile: '/nowhere/config' }],
  ['malformed_ini', { config: one, credentials: 'oops' }],
  ['sso_sessions_only', { config: '[sso-session work]\nsso_region=x' }],
  ['config_missing', { credentials: '' }],
  ['credentials_missing', { config: '' }],
  ['files_empty', { config: '', credentials: '#' }],
  ['config_empty', { config: '', credentials: '[a]', profiles: [] }],
  ['credentials_empty', { config: '[plugins]', credentials: '' }],
  ['no_profiles', { config: '[plugins]', credentials: '[a]', profiles: [] }],
  ['default_profile_only', { config: '[default]' }],
  ['profiles_available', { config: one, includedProfiles: ['dev'] }],
])('%s: %j', async (code, situation) => {
  expect((await diagnose(situation)).code).toBe(code);
});

// The second line has no equals sign, which makes the file malformed, yet [default] above it still
// counts as a detected profile.
test('says where a file is broken without showing what it holds', async () => {
  const diagnostic = await diagnose({ config: '[default]\naws_secret_access_key wJalr' });
  expect(diagnostic.summary).toBe(`Sorvanta could not parse ${home?.path('.aws/config')} near line 2.`);
  expect(diagnostic.details).toEqual([
    `Config: ${home?.path('.aws/config')} (default, malformed), line 2: aws_secret_access_key = <redacted>`,
    `Credentials: ${home?.path('.aws/credentials')} (default, missing)`,
    'Profiles detected: 1',
    'Profiles selected: 0',
    'Local DynamoDB on port 8000: not reachable',
  ]);
  // Searches the whole diagnostic, since the value could also leak through the summary or the file
  // records.
  expect(JSON.stringify(diagnostic)).not.toContain('wJalr');
});

test('a shell reads back the profile to sign in with, whatever its name', async () => {
  // Holds what quoting could get wrong: a single quote, a line break, a command substitution,
  // double quotes and more than 120 characters.
  const name = `it's\n$(date) "${'x'.repeat(200)}"`;
  const { command = '', summary } = await diagnose({ ssoLoginRequiredProfiles: [name] });
  // printf takes the place of the AWS call, so the shell parses the quoted name and prints it back
  // without adding a line break.
  const words = execFileSync('sh', ['-c', command.replace('aws sso login --profile', "printf '%s'")], {
    encoding: 'utf8',
  });
  expect(words).toBe(name);
  // The summary has the shortened name: the line break becomes a space, and the 14 characters
  // before the x's leave room for 106 of them within 120.
  expect(summary).toBe(
    `The it's $(date) "${'x'.repeat(106)} profile is configured, but it has no usable cached SSO session.`,
  );
});

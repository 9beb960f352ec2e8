import { chmod, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { createHome, type Home, type HomeContent } from '../../../../test/support/home';
import { type AwsFilePaths, resolveAwsFilePaths } from './awsFilePaths';
import { inspectAwsFiles } from './readAwsFile';
import { readAwsProfiles } from './readAwsProfiles';

let home: Home;

async function makeHome(content: HomeContent = {}): Promise<AwsFilePaths> {
  home = await createHome(content);
  vi.stubEnv('HOME', home.directory);
  return resolveAwsFilePaths();
}

beforeEach(() => {
  for (const name of ['AWS_CONFIG_FILE', 'AWS_CONFIG_PATH', 'AWS_SHARED_CREDENTIALS_FILE']) vi.stubEnv(name, undefined);
  return async () => {
    vi.unstubAllEnvs();
    await home.dispose();
  };
});

async function profilesIn(content: HomeContent) {
  return readAwsProfiles(await makeHome(content)).profiles;
}

describe('where the AWS files are', () => {
  test.each([
    { environment: {}, custom: undefined, path: '~/.aws/config', source: 'default' },
    { environment: { AWS_CONFIG_FILE: '  ', AWS_CONFIG_PATH: '/b' }, path: '~/.aws/config', source: 'default' },
    { environment: { AWS_CONFIG_PATH: '/b' }, path: '/b', source: 'environment' },
    { environment: { AWS_CONFIG_FILE: '/a' }, custom: ' ~/own ', path: '~/own', source: 'custom' },
    { environment: {}, custom: '~', path: '~', source: 'custom' },
    { environment: {}, custom: 'own', path: join(process.cwd(), 'own'), source: 'custom' },
  ])('$source file $path', async ({ environment, custom, path, source }) => {
    await makeHome();
    for (const [name, value] of Object.entries(environment)) vi.stubEnv(name, value);
    const actualPath = path.replace('~', home.directory);
    expect(resolveAwsFilePaths({ customConfigFile: custom }).config).toMatchObject({ actualPath, source });
  });

  test('is shown without a secret that was pasted there', async () => {
    await makeHome();
    const displayed = (path: string) => resolveAwsFilePaths({ customConfigFile: path }).config.displayPath;
    expect(displayed('/x/https://me:pw@host/config')).toBe('/x/https:/<redacted>@host/config');
    expect(displayed('/x/AWS_SECRET_ACCESS_KEY=abc+d/config')).toBe('/x/AWS_SECRET_ACCESS_KEY=<redacted>/config');
    expect(displayed('/x/AKIAABCDEFGHIJKLMNOP')).toBe('/x/<redacted-access-key>');
  });
});

describe('what is wrong with a file', () => {
  test.each([
    ['', { status: 'empty' }],
    ['\uFEFF# nothing\r\n\n; here', { status: 'empty' }],
    ['# first\n\nregion = eu-west-1\n[default]', { status: 'malformed', line: 3, context: 'region = <redacted>' }],
    ['[default]\naws_secret_access_key', { line: 2, context: 'aws_secret_access_key = <redacted>' }],
    ['[default\n', { line: 1, context: 'Invalid section header (contents redacted)' }],
    ['[default]\nmy secret', { line: 2, context: 'Unrecognized entry (contents redacted)' }],
    ['[default] # mine\nregion=eu-west-1', { status: 'readable' }],
  ])('%j', async (config, expected) => {
    expect(inspectAwsFiles(await makeHome({ config })).files[0]).toMatchObject({ kind: 'config', ...expected });
  });

  test('missing and unreadable files', async () => {
    const paths = await makeHome({ credentials: '[a]' });
    await chmod(home.path('.aws/credentials'), 0o200);
    expect(inspectAwsFiles(paths).files.map(({ status }) => status)).toEqual(['missing', 'unreadable']);
    expect(readAwsProfiles(paths)).toEqual({ profiles: [], discoverySucceeded: false });
  });
});

test('a profile is what both files say about it, and the credentials file wins', async () => {
  const profiles = await profilesIn({
    config: `[default]
region = eu-west-1 # Ireland
[profile "two words"]
region = us-east-1
sorvanta_skip = true
[profile dev]
region = eu-north-1
custom_regions = us-east-1, ,eu-west-1
s3 =
  region = nested
credential_process = sh -c "keys # all ; dev"
[services shared]
[plugins]
cli = x
[no-profile]
region = us-east-1`,
    credentials: '[keys]\naws_access_key_id=AKIAKEYS\naws_secret_access_key=s\n[dev]\nREGION=eu-south-1\n',
  });
  expect(profiles.map(({ name }) => name)).toEqual(['default', 'two words', 'dev', 'keys']);
  expect(profiles).toMatchObject([
    { defaultRegion: 'eu-west-1', shouldSkip: false },
    { shouldSkip: true },
    {
      defaultRegion: 'eu-south-1',
      customRegions: ['us-east-1', ' ', 'eu-west-1'],
      credentialProcess: 'sh -c "keys # all ; dev"',
    },
    { credentials: { accessKeyId: 'AKIAKEYS' } },
  ]);
  expect(profiles[0]?.credentials).toBeUndefined();
});

test('files are read as the AWS tools read them', async () => {
  const [dev] = await profilesIn({
    config: `[profile dev] mine
region: eu-west-1
  output = json
cli_pager/less = no
sso_start_url : https://a.test:443/x=y
credential_process = /opt/keys
    --account=7
  # a remark
    --quiet
`,
  });
  expect(dev).toMatchObject({
    defaultRegion: 'eu-west-1',
    sso: { startUrl: 'https://a.test:443/x=y' },
    credentialProcess: '/opt/keys --account=7 --quiet',
  });
  expect(inspectAwsFiles(resolveAwsFilePaths()).files[0].status).toBe('readable');
});

test('keys under a broken header belong to nobody', async () => {
  const paths = await makeHome({
    credentials: `[good]\naws_access_key_id=A\naws_secret_access_key=a\n[broken
aws_access_key_id=B\naws_secret_access_key=b\n[last]\naws_access_key_id=C\naws_secret_access_key=c`,
  });
  const { profiles, discoverySucceeded } = readAwsProfiles(paths);
  expect(profiles.map(({ name, credentials }) => [name, credentials?.accessKeyId])).toEqual([
    ['good', 'A'],
    ['last', 'C'],
  ]);
  expect(discoverySucceeded).toBe(false);
});

test('renewed credentials are those that another tool has written meanwhile', async () => {
  const keys = (id: string) => `[dev]\naws_access_key_id=${id}\naws_secret_access_key=s\naws_session_token=t-${id}\n`;
  const [dev] = await profilesIn({ credentials: keys('OLD') });
  await writeFile(home.path('.aws/credentials'), keys('NEW'));
  await dev?.credentials?.refresh();
  expect(await dev?.credentials?.get()).toMatchObject({ accessKeyId: 'NEW', sessionToken: 't-NEW' });
  await writeFile(home.path('.aws/credentials'), '');
  await expect(dev?.credentials?.refresh()).rejects.toThrow('could not load credentials for profile dev');
});

describe('single sign-on', () => {
  const session = `[ SSO-Session   work ]
SSO_START_URL = 'https://work.test/start' # portal
sso_region = eu-west-1
[profile other]
sso_region = ignored
`;

  test('a profile shares the settings of its session', async () => {
    const config = `${session}[profile dev]\nsso_session=work\nsso_region=old\nsso_account_id=1\nsso_role_name=admin`;
    const dev = (await profilesIn({ config })).find(({ name }) => name === 'dev');
    expect(dev).toMatchObject({
      sso: { startUrl: 'https://work.test/start', ssoRegion: 'eu-west-1', accountId: '1', sessionName: 'work' },
      ssoConfigError: undefined,
    });
    expect(inspectAwsFiles(resolveAwsFilePaths()).ssoSessionCount).toBe(1);
  });

  test.each([
    [
      'sso_session=gone',
      'AWS profile "dev" references missing [sso-session gone] in the AWS config. Add that session block or rerun "aws configure sso --profile dev".',
    ],
    [
      'sso_session=work\nsso_account_id=1',
      'AWS profile "dev" has incomplete SSO session configuration; missing sso_role_name. Update [sso-session work] and the profile, or rerun "aws configure sso --profile dev".',
    ],
    [
      'sso_start_url=https://a.test\nsso_role_name=',
      'AWS profile "dev" has incomplete legacy SSO configuration; missing sso_region, sso_account_id, sso_role_name. Update the profile or rerun "aws configure sso --profile dev".',
    ],
  ])('%j is incomplete', async (settings, message) => {
    const profiles = await profilesIn({ config: `${session}[profile dev]\n${settings}` });
    expect(profiles.find(({ name }) => name === 'dev')).toMatchObject({ sso: {}, ssoConfigError: message });
  });
});

import { execFileSync, spawnSync } from 'node:child_process';
import { readFile, stat } from 'node:fs/promises';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { createHome, type Home, type HomeContent } from '../../../../test/support/home';
import type { Events } from '../../../shared/protocol/channels';
import type { SendFunction } from '../../../shared/protocol/messaging';
import { resolveAwsFilePaths } from './awsFilePaths';
import { handleAddProfile } from './handleAddProfile';
import { readAwsProfiles } from './readAwsProfiles';

const failingWrites = vi.hoisted(() => ({ text: undefined as string | undefined }));
vi.mock('node:fs', async importOriginal => {
  const fs = await importOriginal<typeof import('node:fs')>();
  const appendFileSync: typeof fs.appendFileSync = (file, data) => {
    const isFull = failingWrites.text !== undefined && String(data).includes(failingWrites.text);
    fs.appendFileSync(file, isFull ? String(data).slice(0, 9) : data);
    if (isFull) throw new Error('ENOSPC: no space left on device, write');
  };
  return { ...fs, appendFileSync };
});

let home: Home;

async function makeHome(content: HomeContent = {}): Promise<void> {
  home = await createHome(content);
  vi.stubEnv('HOME', home.directory);
  vi.stubEnv('SORVANTA_DATA_DIR', home.dataDirectory);
}

beforeEach(() => {
  for (const name of ['AWS_CONFIG_FILE', 'AWS_CONFIG_PATH', 'AWS_SHARED_CREDENTIALS_FILE']) vi.stubEnv(name, undefined);
  return async () => {
    failingWrites.text = undefined;
    vi.unstubAllEnvs();
    await home.dispose();
  };
});

async function add(payload: object): Promise<Events['ADD_PROFILE_RESULT'] | undefined> {
  const sent: unknown[][] = [];
  const send: SendFunction = (channel, ...payload) => void sent.push([channel, ...payload]);
  await handleAddProfile(send)({ sender: { send } }, payload as Parameters<ReturnType<typeof handleAddProfile>>[1]);
  const [[, result] = [], ...others] = sent as [string, Events['ADD_PROFILE_RESULT']][];
  expect(others).toEqual(result?.ok ? [['UI/RELOAD_PROFILES']] : []);
  return result;
}

const readText = (name: string) => readFile(home.path('.aws', name), 'utf8').catch(() => undefined);

const KEYS = '[new]\naws_access_key_id=AKIANEW\naws_secret_access_key=secret';
const REGION = '[profile new]\nregion=eu-west-1';

test('the first profile makes files that only the user can read', async () => {
  await makeHome();
  expect(await add({ name: 'new', type: 'accessSecretKeyPair', credentials: KEYS, config: REGION })).toEqual({
    ok: true,
    name: 'new',
    written: [
      { kind: 'credentials', path: home.path('.aws/credentials') },
      { kind: 'config', path: home.path('.aws/config') },
    ],
  });
  const modes = ['.aws', '.aws/credentials', '.aws/config'].map(
    async name => (await stat(home.path(name))).mode & 0o777,
  );
  expect(await Promise.all(modes)).toEqual([0o700, 0o600, 0o600]);
  expect(readAwsProfiles(resolveAwsFilePaths()).profiles).toMatchObject([
    { name: 'new', defaultRegion: 'eu-west-1', credentials: { accessKeyId: 'AKIANEW' } },
  ]);
});

test.each([
  ['[a]\nregion=x', `[a]\nregion=x\n\n${REGION}\n`],
  ['[a]\r\nregion=x\r\n', `[a]\r\nregion=x\r\n\n${REGION}\n`],
  ['', `${REGION}\n`],
])('what stands in a file stays as it is: %j', async (config, expected) => {
  await makeHome({ config });
  await add({ name: 'new', config: REGION });
  expect(await readText('config')).toBe(expected);
});

describe('nothing is written', () => {
  const existing = {
    config: '[default]\nregion=eu-west-1\nnot an entry\n[profile "two words"]\nregion=us-east-1\n',
    credentials: '[keys]\naws_access_key_id=A\naws_secret_access_key=a',
  };

  test.each([
    ['no name', { name: ' ', config: REGION }, 'A profile name is required.'],
    ['no text', { config: ' ' }, 'The profile has nothing to write.'],
    [
      'a header of the other file',
      { credentials: '[profile new]\na=b' },
      'Credentials file sections must be named [name], not [profile name].',
    ],
    ['a name that is taken', { credentials: '[ keys ]\na=b' }, 'A profile named keys already exists in '],
    ['a name behind a malformed line', { config: '[profile two words]\na=b' }, 'named two words already exists in '],
    ['another spelling of the default profile', { config: '[profile default]\na=b' }, 'named default already exists'],
    ['a name that the other file has', { config: '[profile keys]\na=b' }, 'named keys already exists'],
    ['a name twice', { config: '[profile b]\na=b\n[profile b]\nc=d' }, 'named b already exists in the new text'],
    ['no header', { credentials: 'aws_access_key_id=B' }, 'Line 1 of the new profile is malformed'],
    ['a bracket in the name', { credentials: '[a]b]\na=b' }, 'Line 1 of the new profile is malformed'],
    ['a setting twice', { config: '[profile b]\nregion=a\nRegion=b' }, 'has a setting twice'],
    ['an invisible character in the name', { config: '[profile b\tc]\na=b' }, 'cannot hold brackets or control'],
    ['a line end that only some tools see', { config: '[profile b]\nregion=a\rbroken' }, 'Line 2 of the new profile'],
  ])('with %s', async (_case, payload, message) => {
    await makeHome(existing);
    const result = await add({ name: 'new', ...payload });
    expect(result).toMatchObject({ ok: false, message: expect.stringContaining(message) });
    expect({ config: await readText('config'), credentials: await readText('credentials') }).toEqual(existing);
  });

  test('when the second file cannot be written', async () => {
    await makeHome({ credentials: existing.credentials, files: { '.aws/config/directory': '' } });
    const result = await add({ name: 'new', credentials: KEYS, config: REGION });
    expect(result).toMatchObject({
      ok: false,
      message: expect.stringContaining('Could not write the AWS profile new'),
    });
    expect(await readText('credentials')).toBe(existing.credentials);
  });

  test('when the disk is full half-way', async () => {
    await makeHome(existing);
    failingWrites.text = REGION;
    expect(await add({ name: 'new', credentials: KEYS, config: REGION })).toMatchObject({ ok: false });
    expect({ config: await readText('config'), credentials: await readText('credentials') }).toEqual(existing);
    failingWrites.text = undefined;
    expect(await add({ name: 'new', credentials: KEYS, config: REGION })).toMatchObject({ ok: true });
  });
});

test('a file that serves as both gets one section, which holds all', async () => {
  await makeHome();
  vi.stubEnv('AWS_CONFIG_FILE', '~/.aws/credentials');
  await add({ name: 'default', credentials: KEYS.replace('new', 'default'), config: '[default]\nregion=eu-west-1' });
  await add({ name: 'new', credentials: KEYS, config: REGION });
  expect(readAwsProfiles(resolveAwsFilePaths())).toMatchObject({
    profiles: ['default', 'new'].map(name => ({ name, defaultRegion: 'eu-west-1' })),
    discoverySucceeded: true,
  });
  expect((await readText('credentials'))?.match(/\[.*\]/g)).toEqual(['[default]', '[new]']);
});

test('the older message with one text serves both files', async () => {
  await makeHome();
  const data = ' [Profile  new ]\naws_access_key_id=A\naws_secret_access_key=a';
  await add({ name: 'new', type: 'accessSecretKeyPair', region: 'eu-west-1', data });
  expect(await readText('credentials')).toBe('[new]\naws_access_key_id=A\naws_secret_access_key=a\n');
  expect(await readText('config')).toBe('[profile new]\nregion=eu-west-1\n');
  await add({ name: 'process', type: 'credential_process', data: '[profile process]\ncredential_process=x' });
  expect(await readText('config')).toContain('[profile process]');
});

const hasAwsCommand = spawnSync('aws', ['--version']).status === 0;
test.skipIf(!hasAwsCommand)('the aws command still reads old and new profiles', { timeout: 30_000 }, async () => {
  await makeHome({
    config: '[default]\nregion = us-east-1\ns3 =\n  max_concurrent_requests = 20',
    credentials: '[default]\naws_access_key_id = AKIADEFAULT\naws_secret_access_key = secret\n',
  });
  await add({ name: 'new', credentials: KEYS, config: REGION });
  await add({ name: 'role', config: '[profile role]\nrole_arn=arn:aws:iam::1:role/x\nsource_profile=new' });
  const configure = (...words: string[]) =>
    execFileSync('aws', ['configure', 'get', ...words], { env: { ...home.environment }, encoding: 'utf8' }).trim();
  expect(configure('region', '--profile', 'default')).toBe('us-east-1');
  expect(configure('region', '--profile', 'new')).toBe('eu-west-1');
  expect(configure('aws_access_key_id', '--profile', 'new')).toBe('AKIANEW');
  expect(configure('source_profile', '--profile', 'role')).toBe('new');
});

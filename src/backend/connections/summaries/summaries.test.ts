import { beforeEach, describe, expect, test } from 'vitest';
import type { SendFunction } from '../../../shared/protocol/messaging';
import { toProfileLoadError } from '../errors/toProfileLoadError';
import { StaticCredentials } from '../ManagedCredentials';
import type { AwsProfile } from '../types';
import { handleProfilesRequest, type ProfileLoader, type ProfileLoadRequest } from './handleProfilesRequest';
import { toProfileSummary } from './toProfileSummary';

const sso = { startUrl: 'https://start.test', ssoRegion: '', accountId: '1', roleName: 'admin', region: '' };

test('the page learns nothing that signs requests, runs commands or names roles', () => {
  const profile: AwsProfile = {
    name: 'dev',
    credentials: new StaticCredentials({ accessKeyId: 'AKIASECRET', secretAccessKey: 'secret-key' }),
    credentialProcess: 'secret-command',
    roleArn: 'secret-role',
    caBundle: '/secret-path',
    endpointUrl: 'http://me:secret@host',
    regions: [{ name: 'eu-west-1', tables: ['orders'], cached: true }],
    sso,
  };
  const summary = toProfileSummary(profile);
  expect(JSON.stringify(summary)).not.toMatch(/secret/i);
  expect(summary).toMatchObject({
    credentialProcess: 'configured',
    sso: true,
    localEndpoint: false,
    regions: [{ name: 'eu-west-1', cached: true, tables: [{ tableName: 'orders' }] }],
  });
  expect(toProfileSummary({ ...profile, endpointUrl: 'http://host', localEndpoint: true }).endpointUrl).toBe(
    'http://host',
  );
});

test.each<[string, Partial<AwsProfile>, boolean]>([
  ['waits for the user', { status: 'signed-out' }, true],
  ['is still connecting', { status: 'connecting' }, false],
  ['is signed in', { sso }, false],
  [
    'has failed',
    { status: 'signed-out', error: toProfileLoadError(new Error('x'), { profile: 'dev', operation: 'load-profile' }) },
    false,
  ],
])('a profile that %s: %j asks for its user: %s', (_case, settings, expected) => {
  const { authenticationRequired, connecting } = toProfileSummary({ name: 'dev', regions: [], ...settings });
  expect({ authenticationRequired, connecting }).toEqual({
    authenticationRequired: expected,
    connecting: settings.status === 'connecting' || undefined,
  });
});

describe('a request for the profiles', () => {
  let requests: ProfileLoadRequest[];
  let sent: unknown[];
  const send: SendFunction = (channel, ...payload) => void sent.push([channel, ...payload]);
  const store: ProfileLoader = {
    isLoadingProfiles: () => false,
    loadProfiles: async request => {
      requests.push(request);
      return [{ name: 'dev', regions: [] }];
    },
    publishUnexpectedProfileDiscoveryError: error => void sent.push(error),
  };
  const ask = (payload: unknown, changes: Partial<ProfileLoader> = {}) =>
    handleProfilesRequest(send, { ...store, ...changes })({ sender: { send } }, payload as object);

  beforeEach(() => {
    requests = [];
    sent = [];
  });

  test.each([
    [undefined, { offline: false, localPort: 8000, offlineRegions: ['us-east-1'], endpoints: [], fullScan: false }],
    [
      { offline: true, reload: true, includedProfiles: ['a'], offlineConfig: { endpoints: 'x', regions: ['r'] } },
      {
        offline: true,
        localPort: undefined,
        offlineRegions: ['r'],
        endpoints: [],
        includedProfiles: ['a'],
        fullScan: true,
      },
    ],
  ])('%j', async (payload, expected) => {
    await ask(payload);
    expect(requests).toMatchObject([expected]);
    expect(sent).toMatchObject([['PROFILES_RESULT', [{ name: 'dev' }]]]);
  });

  test('that comes while they load waits for that answer', async () => {
    await ask({}, { isLoadingProfiles: () => true });
    expect([requests, sent]).toEqual([[], []]);
  });

  test('is answered also when they cannot be loaded', async () => {
    const failure = new Error('No settings.');
    await ask({}, { loadProfiles: () => Promise.reject(failure) });
    expect(sent).toEqual([failure, ['PROFILES_RESULT', []]]);
  });
});

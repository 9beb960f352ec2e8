/*
 * Checks how calls of AWS recover from expired keys, with a mocked host that stands for the
 * profile store. The first group sends real client requests to a local fake AWS, where keys can be
 * expired or answers scripted; the later tests reject with made-up errors and look at what the
 * host was asked and what was emitted. The host is installed before each test and removed after
 * it, because it is state shared by the whole module. The remaining tests cover the neighbours:
 * error recognition, missing tables and the delay of an MFA session.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { type FakeAws, startFakeAws } from '../../../../../test/support/fakeAws';
import { dynamoDbClient } from '../../awsClients';
import { sendAwsRequestsTo } from '../../clients/awsStandIn';
import { toProfileLoadError } from '../../errors/toProfileLoadError';
import { type AwsKeys, ManagedCredentials } from '../../ManagedCredentials';
import type { RefreshOutcome } from '../../types';
import { mfaExpiryDelay, mfaSessionExpiredError } from '../mfaSession';
import { type CredentialHost, getCredentialHost, setCredentialHost } from './CredentialHost';
import { isExpiredCredentialsError } from './isExpiredCredentialsError';
import { notifyTableMissing } from './notifyTableMissing';
import { runWithCredentialRefresh, withCredentialRefresh } from './runWithCredentialRefresh';

let removeHost: () => void;
const emit = vi.fn();
const refreshProfileCredentials = vi.fn<(profileName: string) => Promise<RefreshOutcome>>();
const onTableMissing = vi.fn();
const host: CredentialHost = { refreshProfileCredentials, emit, onTableMissing, getUnreadableCaSources: () => [] };

beforeEach(() => {
  // This drops implementations as well as recorded calls, so each test has to say anew how a
  // renewal turns out.
  vi.resetAllMocks();
  removeHost = setCredentialHost(host);
});

afterEach(() => removeHost());

const expired = Object.assign(new Error('The security token is expired'), { code: 'ExpiredTokenException' });
const failure = toProfileLoadError(new Error('no network'), { profile: 'dev', operation: 'refresh-credentials' });

describe('calls of AWS with keys that ended', () => {
  let aws: FakeAws;

  class SessionCredentials extends ManagedCredentials {
    protected async load(): Promise<AwsKeys> {
      return aws.issueKeys('111122223333');
    }
  }

  class Table {
    readonly profile = { name: 'dev' };
    readonly credentials = new SessionCredentials();
    /**
     * Counts the calls that have come back, refused ones included, which is why it is raised in a
     * `finally`.
     */
    ended = 0;
    async list(): Promise<string[] | undefined> {
      const dynamo = dynamoDbClient({ profile: 'dev', region: 'eu-west-1', credentials: this.credentials });
      try {
        return (await dynamo.listTables({})).TableNames;
      } finally {
        this.ended += 1;
      }
    }
    /**
     * A synchronous member: the proxy must hand back its plain value and not a promise.
     */
    label(): string {
      return this.profile.name;
    }
  }

  beforeEach(async () => {
    aws = await startFakeAws();
    sendAwsRequestsTo(aws.url);
  });

  afterEach(async () => {
    sendAwsRequestsTo();
    await aws.close();
  });

  test('share one renewal and succeed', async () => {
    const table = new Table();
    // Loading the keys first gives both calls the same known key id, which the fake then refuses.
    aws.expire((await table.credentials.get()).accessKeyId);
    refreshProfileCredentials.mockImplementation(async () => {
      // The renewal holds until both calls were refused. If it finished earlier, the second call
      // would find a changed key id and repeat without ever joining the renewal.
      await expect.poll(() => table.ended).toBe(2);
      await table.credentials.refresh();
      return { status: 'refreshed' };
    });
    const renewing = withCredentialRefresh(table);
    expect(await Promise.all([renewing.list(), renewing.list()])).toEqual([[], []]);
    expect(refreshProfileCredentials.mock.calls).toEqual([['dev']]);
    expect(emit.mock.calls).toEqual([['SESSION/REFRESHED', { profileName: 'dev' }]]);
    // Two refused requests and two repeated ones.
    expect(aws.calls).toHaveLength(4);
    expect(renewing.label()).toBe('dev');
  });

  test('are repeated with keys that are new by the time of the refusal', async () => {
    const table = new Table();
    aws.expire((await table.credentials.get()).accessKeyId);
    // The delay keeps the answer back until the keys below have been replaced. `list` started with
    // the old key id, so on refusal the ids differ and the call is repeated without asking the
    // host.
    aws.script('ListTables', { times: 1, delayMs: 50 });
    const listing = withCredentialRefresh(table).list();
    await table.credentials.refresh();
    expect(await listing).toEqual([]);
    expect(refreshProfileCredentials).not.toHaveBeenCalled();
  });

  test('fail when the new keys are no better', async () => {
    const table = new Table();
    // Without `times` the refusal is meant for the repeated request too. The second failure goes
    // straight to the caller, so there is one renewal and no loop.
    aws.script('ListTables', { error: { code: 'ExpiredTokenException' } });
    refreshProfileCredentials.mockResolvedValue({ status: 'refreshed' });
    await expect(withCredentialRefresh(table).list()).rejects.toMatchObject({ code: 'ExpiredTokenException' });
    expect(refreshProfileCredentials).toHaveBeenCalledTimes(1);
  });
});

test('every waiting caller learns that the user has to act, the page once', async () => {
  const error = mfaSessionExpiredError('dev');
  const need = { method: 'mfa', mfaSerial: 'arn:device', error } as const;
  refreshProfileCredentials.mockResolvedValue({ status: 'auth-required', ...need });
  // A bare profile name offers no key id to compare, so each of these failures goes on to the
  // renewal.
  const call = () => runWithCredentialRefresh('dev', () => Promise.reject(expired));
  const results = await Promise.allSettled([call(), call()]);
  const reason = {
    name: 'AuthRequiredError',
    code: 'AUTH_REQUIRED',
    profileName: 'dev',
    method: 'mfa',
    mfaSerial: 'arn:device',
    cause: error,
    message:
      'The credentials for profile dev have expired and cannot be refreshed without a new MFA code. Enter a code to continue.',
  };
  // Both callers wait for the same outcome, but each builds its own `AuthRequiredError` from it.
  // The event is sent inside the shared renewal and therefore once.
  expect(results).toMatchObject([{ reason }, { reason }]);
  expect(emit.mock.calls).toEqual([['SESSION/AUTH_REQUIRED', { profileName: 'dev', ...need }]]);
});

// The last column lists the expected error events: one with the host's own error, none when
// renewal is impossible, and one built from the exception when the host throws.
test.each<[string, () => Promise<RefreshOutcome>, unknown[][]]>([
  ['fails', async () => ({ status: 'failed', error: failure }), [[{ profileName: 'dev', error: failure }]]],
  ['cannot be done', async () => ({ status: 'not-refreshable' }), []],
  [
    'breaks',
    () => Promise.reject(Object.assign(new Error('no'), { secretAccessKey: 'HUSH' })),
    [[{ profileName: 'dev', error: expect.objectContaining({ kind: 'SorvantaProfileLoadError' }) }]],
  ],
])('a renewal that %s leaves the first failure', async (_case, refresh, payloads) => {
  refreshProfileCredentials.mockImplementation(refresh);
  const operation = vi.fn(() => Promise.reject(expired));
  // `toBe` demands the very error of the operation, not a copy or the renewal's failure.
  await expect(runWithCredentialRefresh({ name: 'dev' }, operation)).rejects.toBe(expired);
  expect(operation).toHaveBeenCalledTimes(1);
  expect(emit.mock.calls).toEqual(payloads.map(payload => ['SESSION/REFRESH/ERROR', ...payload]));
  // The thrown error carries a key as an extra property, which must not travel to the page with
  // the event.
  expect(JSON.stringify(emit.mock.calls)).not.toContain('HUSH');
});

test('a call that was stopped during the renewal is not repeated', async () => {
  let isRunning = true;
  refreshProfileCredentials.mockImplementation(async () => {
    // `shouldRetry` is asked twice: it answers true before the renewal and false after it, so the
    // renewal happens but the operation does not run again.
    isRunning = false;
    return { status: 'refreshed' };
  });
  const operation = vi.fn(() => Promise.reject(expired));
  await expect(runWithCredentialRefresh('dev', operation, { shouldRetry: () => isRunning })).rejects.toBe(expired);
  expect(operation).toHaveBeenCalledTimes(1);
});

/** An error with the given one as its cause, so many levels down. */
function below(levels: number, error: object): object {
  // For example, `below(1, e)` is `{ message: 'failed', cause: e }`.
  return levels === 0 ? error : { message: 'failed', cause: below(levels - 1, error) };
}

// The rows mark the limit of the search: a cause four levels down is still found, one at five is
// not. An error with the code AUTH_REQUIRED does not count although its cause is an expired token,
// so it does not start another renewal.
test.each([
  [true, { code: 'InvalidClientTokenId' }],
  [true, below(4, { name: 'ExpiredToken' })],
  [false, below(5, { name: 'ExpiredToken' })],
  [true, new Error('The security token included in the request is invalid.')],
  [true, new Error('Your credentials have expired')],
  [false, new Error('The conditional request failed')],
  [false, { code: 'AUTH_REQUIRED', cause: { code: 'ExpiredToken' } }],
  [false, undefined],
])('expired credentials: %s for %o', (isExpired, error) => {
  expect(isExpiredCredentialsError(error)).toBe(isExpired);
});

test('a host is not taken away by the one before it', () => {
  // The copy has the same functions but another identity, and identity is what the remover
  // compares.
  const later = { ...host };
  const removeLater = setCredentialHost(later);
  removeHost();
  expect(getCredentialHost()).toBe(later);
  removeLater();
  expect(getCredentialHost()).toBeUndefined();
});

test('a table that AWS no longer knows is reported by its path', () => {
  const missing = { code: 'ResourceNotFoundException' };
  // The handler throws on purpose: the first result must still be true, since it tells what the
  // error means and not whether the host coped.
  onTableMissing.mockImplementation(() => {
    throw new Error('no such profile');
  });
  const results = [
    notifyTableMissing(missing, 'dev#eu-west-1#orders'),
    notifyTableMissing(missing, undefined),
    notifyTableMissing(expired, 'dev#eu-west-1#orders'),
  ];
  expect(results).toEqual([true, false, false]);
  expect(onTableMissing.mock.calls).toEqual([['dev#eu-west-1#orders']]);
});

test('the user is asked for a new code when the session ends', () => {
  const now = Date.now();
  // One hour ahead gives 3,600,000 ms, and a time already past is raised to 1,000. An invalid or
  // absent date falls back to 15 minutes, which is 900,000.
  const delays = [now + 3_600_000, now - 1, Number.NaN].map(time => mfaExpiryDelay(new Date(time), now));
  expect([...delays, mfaExpiryDelay(undefined, now)]).toEqual([3_600_000, 1_000, 900_000, 900_000]);
  expect(mfaSessionExpiredError('dev')).toMatchObject({ code: 'AWS_MFA_REQUIRED', retryable: false });
});

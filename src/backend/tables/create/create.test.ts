/*
 * Drives the create handler against a scripted service and compares the events it sends to the
 * page. The tests share one session, so each script is set just before the request that uses it
 * up, and the tables have different names. Waiting is replaced by a counter, which lets ten
 * minutes pass at once and shows how often the handler paused.
 */
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { startTableSession, type TableSession } from '../../../../test/support/tableSession';
import type { MessageEvent, SendFunction } from '../../../shared/protocol/messaging';
import type { CreateTableRequest } from '../../../shared/protocol/tables';
import type { AwsProfile } from '../../connections/types';
import { handleCreateTableRequest } from './handleCreateTableRequest';

let session: TableSession;

beforeAll(async () => {
  session = await startTableSession();
});

afterAll(() => session.dispose());

/** The events of one request, and how often it waited in between. */
async function create(TableName: string, changes: Partial<CreateTableRequest> = {}) {
  const events: unknown[][] = [];
  const send: SendFunction = (channel, ...payload) => void events.push([channel, ...payload]);
  let pauses = 0;
  const sleep = async () => void pauses++;
  const handler = handleCreateTableRequest(send, session.store, { sleep });
  // The changes replace whole members. With another region the tablePath still names eu-west-1,
  // which does not matter because the handler goes by profile, region and params.
  await handler({} as MessageEvent, {
    profile: 'local',
    region: 'eu-west-1',
    tablePath: `local#eu-west-1#${TableName}`,
    params: {
      TableName,
      AttributeDefinitions: [{ AttributeName: 'id', AttributeType: 'S' }],
      KeySchema: [{ AttributeName: 'id', KeyType: 'HASH' }],
      BillingMode: 'PAY_PER_REQUEST',
    },
    ...changes,
  });
  return { events, pauses };
}

/**
 * The success event carries the answer of CreateTable and not the last status check. That is why
 * it says CREATING for a table that has become ACTIVE.
 */
const created = (TableName: string) => [
  ['CREATE_TABLE_PROGRESS'],
  ['CREATE_TABLE_SUCCESS', { TableDescription: { TableName, TableStatus: 'CREATING' } }],
];

test('a new table is waited for while it is not known everywhere or the service is busy', async () => {
  const { server } = session;
  // Two answers that the table is missing, one server error and one CREATING make four checks
  // without success and so four pauses. The fifth check has no script and finds the table active.
  server.script('DescribeTable', { times: 2, error: { code: 'ResourceNotFoundException' } });
  server.script('DescribeTable', { times: 1, error: { code: 'InternalServerError', status: 500 } });
  server.script('DescribeTable', { times: 1, reply: { Table: { TableStatus: 'CREATING' } } });
  expect(await create('Late')).toMatchObject({ events: created('Late'), pauses: 4 });
  expect(session.tableAt('local#eu-west-1#Late').tableName).toBe('Late');
});

test('a table is found at once in a region that was never listed, or that must not be listed', async () => {
  const profile = session.store.profiles.get('local') as AwsProfile;
  const error = { kind: 'SorvantaProfileLoadError' } as never;
  // This region is known as empty and carries an error, both of which addTableToProfile has to
  // deal with. For us-east-1 the loop relies on ensureRegion instead.
  profile.regions.push({ name: 'eu-central-1', tables: [], empty: true, error });
  for (const region of ['us-east-1', 'eu-central-1']) {
    const name = `In-${region}`;
    expect((await create(name, { region })).events).toMatchObject(created(name));
    expect(session.tableAt(`local#${region}#${name}`).region).toBe(region);
  }
});

describe('a table that cannot be created or used', () => {
  test('is given up after ten minutes', async () => {
    // There are as many answers as checks. The last check throws and does not sleep, which leaves
    // 239 pauses of 2.5 seconds, or 597.5 seconds in all.
    session.server.script('DescribeTable', { times: 240, reply: { Table: { TableStatus: 'CREATING' } } });
    const message =
      'Table "Never" was created, but did not become ACTIVE within 10 minutes. Check its status in AWS before retrying.';
    const events = [['CREATE_TABLE_PROGRESS'], ['CREATE_TABLE_ERROR', message]];
    expect(await create('Never')).toEqual({ events, pauses: 239 });
    // The wait fails before the table is added to the profile, so its path leads nowhere.
    expect(session.store.getTableByPath('local#eu-west-1#Never')).toBeUndefined();
  });

  test('is there all the same when nobody may ask for its status', async () => {
    const message = 'You may not describe tables.';
    // A denial is neither a missing table nor worth a retry, so one check ends the wait. The
    // progress event is expected all the same, because CreateTable had succeeded.
    session.server.script('DescribeTable', { times: 1, error: { code: 'AccessDeniedException', message } });
    const text = `Table "Unseen" was created, but its status cannot be read: ${message}`;
    expect((await create('Unseen')).events).toEqual([['CREATE_TABLE_PROGRESS'], ['CREATE_TABLE_ERROR', text]]);
  });

  test('is reported in the words of the service', async () => {
    const message = 'Table already exists: Taken';
    // Here CreateTable itself fails, so no progress event goes out before the error.
    session.server.script('CreateTable', { times: 1, error: { code: 'ResourceInUseException', message } });
    expect((await create('Taken')).events).toEqual([['CREATE_TABLE_ERROR', message]]);
  });

  test('may be there all the same when the answer got lost', async () => {
    // The connection breaks after the request has arrived. The handler cannot tell whether the
    // table exists, and its message has to say so.
    session.server.script('CreateTable', { times: 1, cut: 'after' });
    const message = expect.stringMatching(/ broke off\. The change may have been made all the same\.$/);
    expect((await create('Lost')).events).toEqual([['CREATE_TABLE_ERROR', message]]);
  });

  test.each([
    { reason: 'an unknown profile', request: { profile: 'nobody' }, message: 'Profile nobody not found.' },
    {
      reason: 'missing credentials',
      request: { profile: 'bare' },
      message:
        'AWS credentials for profile "bare" are unavailable. Authenticate or reload the profile, then try again.',
    },
  ])('says so: $reason', async ({ request, message }) => {
    // This profile has no credentials member. It is set for both cases, but the unknown profile
    // fails earlier, at the lookup in the store.
    session.store.profiles.set('bare', { name: 'bare', regions: [] });
    expect((await create('None', request)).events).toEqual([['CREATE_TABLE_ERROR', message]]);
  });
});

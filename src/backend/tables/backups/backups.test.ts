/*
 * Runs the handler of backup requests against a scripted AWS server and checks its answers. A
 * request goes through ask, which builds a handler with a fixed clock and insists on exactly one
 * answer, whether success or error. The tests work on one orders table whose backups remain from
 * test to test, so they look for particular backups and calls instead of counting everything.
 * Faults are scripted on the server just before the request that should meet them.
 */
import { beforeAll, expect, test } from 'vitest';
import { type AwsTable, awsForTests, createAwsTable } from '../../../../test/support/awsTable';
import type { MessageEvent } from '../../../shared/protocol/messaging';
import type { BackupsRequest, BackupsResult } from '../../../shared/protocol/tableTools';
import { handleBackupsRequest } from './handleBackupsRequest';

const server = awsForTests();
let orders: AwsTable;
/**
 * Months count from 0, so this is 14 March 2025, 09:05:07 local time. The default name of a
 * restored table ends in 20250314-0905 because of it.
 */
const now = () => new Date(2025, 2, 14, 9, 5, 7);

beforeAll(async () => {
  orders = await createAwsTable('orders');
});

// Every request has the members of one of its kinds, which a spread forgets.
type Members = { action: string; tablePath?: string; requestId?: string } & Record<string, unknown>;

/** The one answer that the page gets. */
async function ask(members: Members, { tablePath, store } = orders): Promise<BackupsResult> {
  // The handler returns nothing useful and reports through the send function, so the payloads are
  // collected here; the channel is ignored.
  const answers: unknown[] = [];
  const handle = handleBackupsRequest((_channel, ...[payload]) => void answers.push(payload), store, { now });
  // The path of the table comes first, so a test can put another in its place, as the one with a
  // table that is gone does.
  await handle({} as MessageEvent, { tablePath, ...members } as BackupsRequest);
  expect(answers).toHaveLength(1);
  return answers[0] as BackupsResult;
}

test('a backup is made, restored and deleted', async () => {
  await orders.table.put({ TableName: 'orders', Item: { id: 'a' } });
  // The spaces around the name must be gone in the answer.
  const created = await ask({ action: 'create', backupName: ' first ', requestId: 'r' });
  const backup = { backupName: 'first', backupStatus: 'CREATING', backupType: 'USER' };
  // The answer carries the new backup twice: by itself, from the reply to the creation, and in the
  // list that is read again afterwards.
  expect(created).toMatchObject({ requestId: 'r', action: 'create', backup, backups: [backup] });
  await ask({ action: 'create', backupName: 'second' });
  const list = await ask({ action: 'list' });
  expect(list).toMatchObject({
    backups: [{ backupName: 'second' }, { backupName: 'first', backupStatus: 'AVAILABLE' }],
  });
  // A request without an id gets the clock's time in milliseconds as one.
  expect(list.requestId).toBe(String(now().getTime()));

  // Only the answer to a creation has a backup member, so the check narrows the type before the
  // ARN is read.
  const backupArn = 'backup' in created ? created.backup.backupArn : '';
  const restoredTableName = 'orders-restored-20250314-0905';
  expect(await ask({ action: 'restore', backupArn })).toMatchObject({ restoredTableName });
  const { Items } = await orders.table.scan({ TableName: restoredTableName });
  expect(Items).toEqual([{ id: 'a' }]);
  expect(await ask({ action: 'delete', backupArn })).toMatchObject({ backups: [{ backupName: 'second' }] });
});

// The owner is looked up in two places. The first attempt meets the server's full description; the
// second gets a description without a source table, so that only the table name inside the ARN can
// tell that the backup belongs to users.
test('the backup of another table is safe, even when AWS does not say whose it is', async () => {
  const users = await createAwsTable('users');
  const created = await ask({ action: 'create', backupName: 'all-users' }, users);
  const backupArn = 'backup' in created ? created.backup.backupArn : '';
  const refusal = {
    error: { kind: 'validation', message: expect.stringContaining('belongs to table users, not orders') },
  };
  expect(await ask({ action: 'delete', backupArn })).toMatchObject(refusal);
  server.aws.script('DescribeBackup', { reply: { BackupDescription: { BackupDetails: { BackupArn: backupArn } } } });
  expect(await ask({ action: 'delete', backupArn })).toMatchObject(refusal);
  // A refusal that came after the call would be too late, so the test also looks at what was sent.
  expect(server.aws.callsOf('DeleteBackup').filter(({ input }) => input.BackupArn === backupArn)).toEqual([]);
});

/**
 * Well formed, but no such backup exists. It therefore passes the check of the ARN and fails only
 * at a later step.
 */
const arn = 'arn:aws:dynamodb:eu-west-1:123456789012:table/orders/backup/1';

// Each request breaks one rule. "ab" is too short, while "a b c" is long enough and fails for its
// spaces; " orders " equals the source table once it is trimmed; "burn" is a valid text for an
// action and is refused only when no case matches it.
test.each([
  { members: { action: 'create', backupName: 'ab' }, kind: 'validation', text: 'Backup name must be between 3 and' },
  { members: { action: 'create', backupName: 'a b c' }, kind: 'validation', text: 'Backup name may only contain' },
  { members: { action: 'create' }, kind: 'validation', text: 'Backup name is required.' },
  {
    members: { action: 'restore', backupArn: arn, targetTableName: ' orders ' },
    kind: 'validation',
    text: 'must differ from the source table (orders)',
  },
  { members: { action: 'restore', backupArn: 'arn:x' }, kind: 'validation', text: '"arn:x" is not a DynamoDB backup' },
  { members: { action: 'delete', backupArn: arn }, kind: 'not-found', text: 'Backup not found' },
  { members: { action: 'burn' }, kind: 'validation', text: 'Unknown backups action "burn".' },
  { members: { action: 'list', tablePath: 'dev#eu-west-1#gone' }, kind: 'not-found', text: 'no longer available' },
])('says why it cannot $members', async ({ members, kind, text }) => {
  const { error } = await ask(members);
  expect(error).toMatchObject({ kind, code: expect.any(String), message: expect.stringContaining(text) });
});

test.each([
  { code: 'AccessDeniedException', kind: 'access-denied' },
  { code: 'UnknownOperationException', kind: 'unsupported' },
  { code: 'BackupInUseException', kind: 'validation' },
  { code: 'TableNotFoundException', kind: 'not-found' },
  { code: 'GlobalTableConflict', kind: 'aws' },
  // Names of tables say nothing.
  { code: 'InternalServerError', message: 'Table unsupported-users is busy', kind: 'aws' },
])('a refusal with $code is of the kind $kind', async ({ kind, ...error }) => {
  // The rest of the entry is the error as the server sends it: a code and, in the last case, a
  // message whose "unsupported" must not decide the kind.
  server.aws.script('ListBackups', { error });
  expect(await ask({ action: 'list' })).toMatchObject({ error: { kind, code: error.code, statusCode: 400 } });
});

// Both pages name arn:1 as the place to go on from. The second time this is known already, so
// reading stops with two backups instead of asking again and again. The later creation time puts
// arn:2 first, and the missing status becomes UNKNOWN.
test('all pages are read until one leads back', async () => {
  const summary = (id: number) => ({ BackupArn: `arn:${id}`, BackupCreationDateTime: 1_700_000_000 + id });
  server.aws.script('ListBackups', {
    times: 1,
    reply: { BackupSummaries: [summary(1)], LastEvaluatedBackupArn: 'arn:1' },
  });
  server.aws.script('ListBackups', {
    times: 1,
    reply: { BackupSummaries: [summary(2)], LastEvaluatedBackupArn: 'arn:1' },
  });
  const { backups } = (await ask({ action: 'list' })) as { backups: object[] };
  expect(backups).toMatchObject([{ backupArn: 'arn:2' }, { backupArn: 'arn:1', backupStatus: 'UNKNOWN' }]);
});

test('a lost answer leaves open whether the backup was made', async () => {
  // The connection breaks after the server has done the work, so the client cannot tell success
  // from failure.
  server.aws.script('CreateBackup', { cut: 'after' });
  const { error } = await ask({ action: 'create', backupName: 'unsure' });
  expect(error?.message).toMatch(/broke off\. The change may have been made all the same\.$/);
  // Exactly one call: a creation whose outcome is open must not be repeated by itself, or a second
  // backup could result.
  expect(server.aws.callsOf('CreateBackup').filter(({ input }) => input.BackupName === 'unsure')).toHaveLength(1);
});

test('a backup that was made counts, even when the list cannot be read again', async () => {
  server.aws.script('ListBackups', { error: { code: 'AccessDeniedException' } });
  const answer = await ask({ action: 'create', backupName: 'third' });
  // The missing list is no error of the request. It stays undefined, which the page can tell from
  // an empty list.
  expect(answer).toMatchObject({ backup: { backupName: 'third' }, backups: undefined });
  expect(answer.error).toBeUndefined();
});

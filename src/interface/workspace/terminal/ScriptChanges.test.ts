/*
 * Checks which tables a request counts as changing, and when the changes of a script count as
 * over. The second test holds back the replies of the faked channel in `answers` and releases them
 * one by one, so that the script's own promise can settle before its calls do. Fake timers stand
 * in for the pause that follows a settled promise.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createFakePlatform, type FakePlatform } from '../../../../test/support/fakePlatform';
import type { TerminalReply, TerminalRequest } from '../../../shared/protocol/tableTools';
import { setPlatform } from '../../platform';
import { changedTables, ScriptChanges } from './ScriptChanges';

let fake: FakePlatform;

beforeEach(() => {
  vi.useFakeTimers();
  fake = createFakePlatform();
  setPlatform(fake);
});
afterEach(() => vi.useRealTimers());

test.each<[string[], TerminalRequest['method'], object | undefined]>([
  [['a'], 'update', { TableName: 'a' }],
  [['a', 'b'], 'batchWrite', { RequestItems: { a: [], b: [] } }],
  [['a', 'b'], 'transactWrite', { TransactItems: [{ Put: { TableName: 'a' } }, { Delete: { TableName: 'b' } }] }],
  [[], 'transactWrite', undefined],
  [[], 'query', { TableName: 'a' }],
])('changes %j: %s', (tables, method, params) => {
  expect(changedTables({ method, params: params as never })).toEqual(tables);
});

test('changes are over when neither the script nor one of its calls runs, even if it did not wait for them', async () => {
  const answers: ((reply: TerminalReply) => void)[] = [];
  fake.onInvoke('TERMINAL_DB_OPERATION', () => new Promise(resolve => answers.push(resolve)));
  const onEnd = vi.fn();
  const tablePath = 'dev#eu-west-1#people';
  const changes = new ScriptChanges(tablePath, onEnd);
  const call = (method: TerminalRequest['method'], TableName: string) =>
    void changes.send({ tablePath, method, params: { TableName } });
  // Longer than the 300 ms that `ScriptChanges` waits after a promise has settled, so a count that
  // is due has gone down by then.
  const pass = () => vi.advanceTimersByTimeAsync(1_000);

  call('scan', 'people');
  answers[0]!({ result: {} });
  await changes.follow(Promise.resolve());
  await pass();
  // A scan changes no table, so the count falls back to 0 without `onEnd` and without announced
  // work.
  expect([onEnd.mock.calls, fake.sentOn('TABLE_WORK')]).toEqual([[], []]);

  call('put', 'people');
  call('delete', 'orders');
  await changes.follow(Promise.resolve());
  answers[1]!({ result: {} });
  await pass();
  expect(onEnd).not.toHaveBeenCalled();
  // Index 0 is the scan. The work on `people` comes next, so it is announced before the put itself
  // is sent.
  expect(fake.sent.findIndex(({ channel }) => channel === 'TABLE_WORK')).toBe(1);
  answers[2]!({ result: {} });
  await pass();
  const changed = [tablePath, 'dev#eu-west-1#orders'];
  expect(onEnd.mock.calls).toEqual([[changed]]);
  const works = changed.map(path => ({ kind: 'script', tablePath: path }));
  expect(fake.sentOn('TABLE_WORK')).toMatchObject([...works, ...works.map(work => ({ ...work, isOver: true }))]);
});

/*
 * Exercises image comparison, record merging and the stream viewer against a fake platform. The
 * viewer tests share one set-up: a describe is answered at once from `streamEnabled`, while a
 * start stays pending until the test calls its entry in `starts`. A test can thus decide what
 * happens between the click and the answer. Records arrive later as events tagged with a session
 * id, and the assertions read the rendered rows and the stop requests that were sent.
 */
import { act, render, screen, within } from '@testing-library/react';
import userEvent, { type UserEvent } from '@testing-library/user-event';
import { beforeEach, describe, expect, test } from 'vitest';
import { createFakePlatform, type FakePlatform } from '../../../../test/support/fakePlatform';
import type { StreamTailEvent, StreamTailRecord, StreamTailReply } from '../../../shared/protocol/tableTools';
import { setPlatform } from '../../platform';
import { diffStreamImages } from './diffStreamImages';
import { StreamViewer } from './StreamViewer';
import { MAX_RECORDS, mergeStreamRecords } from './streamRecords';

const ORDERS = 'dev#eu-west-1#orders';
const USERS = 'dev#eu-west-1#users';

/**
 * `facts` are spread last, so a test can override any default. The key repeats the event id, which
 * is why record `a` shows up as `id=a`.
 */
const record = (id: string, facts: Partial<StreamTailRecord> = {}): StreamTailRecord => ({
  eventId: id,
  eventName: 'INSERT',
  keys: { id },
  shardId: 'shardId-00000001',
  ...facts,
});

test('changes are told one level into maps, and as DynamoDB sees them', () => {
  // `map` and `tag` are treated differently: a change inside `map` gets its own path, `map.a`,
  // while the one inside the `$map` wrapper is told at `tag` itself.
  const before = {
    gone: 1,
    map: { a: 1, b: { $set: ['x', 'y'] } },
    list: [1],
    same: { $set: ['x', 'y'] },
    tag: { $map: { $set: 1 } },
  };
  // `same` has the members of its set in another order and must count as unchanged. `map.b` is
  // equal on both sides and gets no line at all.
  const after = {
    fresh: 1,
    map: { a: 2, b: { $set: ['x', 'y'] } },
    list: [2],
    same: { $set: ['y', 'x'] },
    tag: { $map: { $set: 2 } },
  };
  expect(diffStreamImages(before, after).map(({ path, kind }) => `${path} ${kind}`)).toEqual([
    'fresh added',
    'gone removed',
    'list changed',
    'map.a changed',
    'same unchanged',
    'tag changed',
  ]);
});

test('each record is kept once, the last of them first, and the oldest go', () => {
  // With a known and b, a, b, c coming in, the repeated a and b add nothing, and the latest goes
  // to the front: c, b, a.
  const some = mergeStreamRecords([record('a')], [record('b'), record('a'), record('b'), record('c')]);
  expect(some.map(({ eventId }) => eventId)).toEqual(['c', 'b', 'a']);
  // `toBe` compares identity: a batch that adds nothing must give back the same array, not an
  // equal copy.
  expect(mergeStreamRecords(some, [record('a')])).toBe(some);
  const many = Array.from({ length: MAX_RECORDS }, (_, index) => record(String(index)));
  // Three known records and MAX_RECORDS new ones are three too many, so the result has to be cut
  // back to the limit.
  expect(mergeStreamRecords(some, many)).toHaveLength(MAX_RECORDS);
});

describe('the viewer', () => {
  let fake: FakePlatform;
  let user: UserEvent;
  /** Answers to starts, in their order. */
  let starts: ((reply: object) => Promise<void>)[];
  // Read when a request is answered, so a test can switch it between two looks at the stream.
  let streamEnabled: boolean;

  beforeEach(() => {
    fake = createFakePlatform();
    setPlatform(fake);
    user = userEvent.setup({ delay: null });
    starts = [];
    streamEnabled = true;
    fake.onInvoke('STREAM_TAIL_REQUEST', request => {
      if (request.action === 'start') {
        // The promise stays open until the test calls the stored function. The async `act` around
        // `resolve` lets the state updates that follow finish before the test goes on.
        return new Promise(resolve => {
          starts.push(reply => act(async () => resolve({ ...request, ...reply } as StreamTailReply)));
        });
      }
      const shards = [{ shardId: 's1', open: true }];
      const description = { tableName: 'orders', streamEnabled, streamViewType: 'KEYS_ONLY', shards };
      return { ...request, description } as StreamTailReply;
    });
  });

  async function open(tablePath = ORDERS) {
    // The empty `act` lets the answer to the describe arrive. `show` renders the same component
    // again with another path instead of mounting a new one, so the clean-up for the earlier table
    // is tested too.
    const { rerender, unmount } = render(<StreamViewer tablePath={tablePath} />);
    await act(async () => {});
    return { unmount, show: (path: string) => act(async () => rerender(<StreamViewer tablePath={path} />)) };
  }
  const press = (name: string) => user.click(screen.getByRole('button', { name }));
  const receive = (facts: Partial<StreamTailEvent>, sessionId = 'live') =>
    act(() =>
      fake.emit('STREAM_TAIL_RECORDS', {
        sessionId,
        tablePath: ORDERS,
        polledAt: '2025-03-14T09:05:07Z',
        records: [],
        ...facts,
      }),
    );
  // The parts of a row join without spaces: `INSERTid=a00000001` is the event name, the key and
  // the shard id without its `shardId-`.
  const rows = () =>
    within(screen.getByRole('list', { name: 'Stream records' }))
      .getAllByRole('button')
      .map(row => row.textContent);
  const stopped = () =>
    fake.sentOn('STREAM_TAIL_REQUEST').flatMap(request => (request.action === 'stop' ? request.sessionId : []));

  test('lists what the live session brings, until it is paused', async () => {
    const { unmount } = await open();
    await press('Start tailing');
    expect(screen.getByRole<HTMLButtonElement>('button', { name: 'Start tailing' }).disabled).toBe(true);
    await starts[0]!({ sessionId: 'live' });
    receive({ records: [record('x')] }, 'another');
    // An empty `shards` still replaces the one open shard of the description, hence `0 open
    // shards`.
    receive({ records: [record('a'), record('b', { eventName: 'REMOVE' })], shards: [] });
    expect(rows()).toEqual(['REMOVEid=b00000001', 'INSERTid=a00000001']);
    expect(screen.getByText('2 records, 0 open shards, polled 09:05:07')).toBeDefined();

    await user.click(screen.getByRole('checkbox', { name: 'Show REMOVE' }));
    await user.type(screen.getByRole('searchbox'), ' ID=A');
    expect(rows()).toEqual(['INSERTid=a00000001']);
    await press('Pause tailing');
    expect(stopped()).toEqual(['live']);
    receive({ records: [record('c')] });
    expect(screen.getByText(/^2 records/)).toBeDefined();
    unmount();
    // The pause has already cleared the session id, so unmounting must not send a second stop.
    expect(stopped()).toEqual(['live']);
  });

  test('never follows the table that was shown before', async () => {
    const { show, unmount } = await open();
    await press('Start tailing');
    // The table changes while the start is pending. The session that comes late has to be stopped
    // at once, and its records must not be listed.
    await show(USERS);
    await starts[0]!({ sessionId: 'orders' });
    expect(stopped()).toEqual(['orders']);
    receive({ records: [record('a')] }, 'orders');
    expect(screen.queryByRole('list')).toBeNull();

    await press('Start tailing');
    await starts[1]!({ sessionId: 'users' });
    receive({ records: [record('u')] }, 'users');
    expect(rows()).toEqual(['INSERTid=u00000001']);
    unmount();
    expect(stopped()).toEqual(['orders', 'users']);
  });

  test('says why a session ended, and can start another one', async () => {
    await open();
    await press('Start tailing');
    await starts[0]!({ error: { kind: 'validation', message: 'No stream.' } });
    expect(screen.getByRole('alert').textContent).toContain('Stream errorNo stream.');
    await press('Start tailing');
    await starts[1]!({ sessionId: 'live' });
    // One event can bring records together with the error that ends the session. After the failed
    // start, without records, the button still said `Start tailing`; now it offers to resume.
    receive({ records: [record('a')], error: { kind: 'access-denied', message: 'Not any more.' } });
    expect(screen.getByRole('alert').textContent).toContain('Access deniedNot any more.');
    expect(screen.getByRole('button', { name: 'Resume tailing' })).toBeDefined();
  });

  test('leads a table without a stream to its settings', async () => {
    streamEnabled = false;
    await open();
    await press('Open table settings');
    expect(screen.getByText(/in the header of this tab/)).toBeDefined();
    await press('Re-check');
    // Switched on only after the re-check, so it must be the settings event that makes the viewer
    // look again.
    streamEnabled = true;
    await act(async () => fake.emit('UPDATE_TABLE_SETTINGS_RESULT', {} as never));
    expect(screen.getByRole('button', { name: 'Start tailing' })).toBeDefined();
  });

  test.each([
    { images: { newImage: { id: 'a' } }, text: 'Enable NEW_AND_OLD_IMAGES on the stream to see attribute changes.' },
    { images: { oldImage: { id: 'a' }, newImage: { id: 'a' } }, text: 'Images are identical.' },
    { images: { oldImage: { id: 'a', n: 1 }, newImage: { id: 'a', n: 2 } }, text: 'n' },
  ])('an opened change says $text', async ({ images, text }) => {
    await open();
    await press('Start tailing');
    await starts[0]!({ sessionId: 'live' });
    receive({ records: [record('a', { eventName: 'MODIFY', ...images })] });
    await user.click(screen.getByRole('button', { name: /id=a/ }));
    expect(within(screen.getByRole('table')).getAllByRole('cell')[0]?.textContent).toBe(text);
  });
});

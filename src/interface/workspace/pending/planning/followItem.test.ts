/*
 * Checks that an item is still found after its key has moved, with the moves written out by hand.
 */
import { expect, test } from 'vitest';
import { firstKeyOf } from '../keyMoves';
import { followItem } from './followItem';

// Only key parts that the user left alone take the moved value: K-9 stays while 3 becomes 33, but
// a typed 4 is kept.
test.each([
  { item: { client: 'K-9', no: 3 }, becomes: { client: 'K-9', no: 33 } },
  { item: { client: 'K-1', no: 3 }, becomes: { client: 'K-1', no: 33 } },
  { item: { client: 'K-1', no: 4 }, becomes: { client: 'K-1', no: 4 } },
])('a part of the key that was changed elsewhere meanwhile stays changed: $item', ({ item, becomes }) => {
  const unedited = { client: 'K-1', no: 3 };
  // With no history entries and no queued writes, the new key can come only from the move at 2,
  // after the opening at 1.
  const followed = followItem(
    { item, unedited, opened: { at: 1, isWhole: true }, source: 'editor' },
    {
      tablePath: 'contracts',
      keyNames: ['client', 'no'],
      operations: { enqueued: [], completed: [] },
      history: { entries: {}, dropped: {}, knownUpTo: 0 },
      keyMoves: [{ tablePath: 'contracts', from: unedited, to: { client: 'K-1', no: 33 }, at: 2 }],
    },
  );
  expect(followed).toMatchObject({ unedited: { client: 'K-1', no: 33 }, item: becomes });
});

test('an item is known again by its first key, also when another one has got it since', () => {
  const move = (from: string, to: string) => ({ tablePath: 'visits', from: { at: from }, to: { at: to }, at: 1 });
  // The order matters: 9:00 is vacated before 8:00 moves there, so 10:00 must lead back to 9:00
  // and not on to 8:00.
  const moves = [move('9:00', '10:00'), move('8:00', '9:00'), { ...move('7:00', '9:00'), tablePath: 'others' }];
  expect(['9:00', '10:00'].map(at => firstKeyOf({ at }, 'visits', moves))).toEqual([{ at: '8:00' }, { at: '9:00' }]);
});

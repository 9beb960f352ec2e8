import { expect, test } from 'vitest';
import { followItem } from './followItem';

test.each([
  { item: { client: 'K-9', no: 3 }, becomes: { client: 'K-9', no: 33 } },
  { item: { client: 'K-1', no: 3 }, becomes: { client: 'K-1', no: 33 } },
  { item: { client: 'K-1', no: 4 }, becomes: { client: 'K-1', no: 4 } },
])('a part of the key that was changed elsewhere meanwhile stays changed: $item', ({ item, becomes }) => {
  const unedited = { client: 'K-1', no: 3 };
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

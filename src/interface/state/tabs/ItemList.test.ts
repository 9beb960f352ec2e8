/*
 * Checks that lists sharing one storage each show only their own items.
 */
import { expect, test } from 'vitest';
import { appendItems } from './ItemList';

test('lists that continue the same list never see each other', () => {
  const first = appendItems([{ pk: 1 }], [{ pk: 2 }]);
  const second = appendItems(first, [{ pk: 3 }]);
  // The shared storage already holds three items while first has length 2, so this append must
  // copy those two before adding its own.
  const other = appendItems(first, [{ pk: 4 }, { pk: 5 }]);

  expect([...first]).toEqual([{ pk: 1 }, { pk: 2 }]);
  expect([...second]).toEqual([{ pk: 1 }, { pk: 2 }, { pk: 3 }]);
  expect(other.slice(1)).toEqual([{ pk: 2 }, { pk: 4 }, { pk: 5 }]);
  expect([first.length, first.at(2), first.at(-1), first.at(-3), first.slice(-1)]).toEqual([
    2,
    undefined,
    { pk: 2 },
    undefined,
    [{ pk: 2 }],
  ]);
});

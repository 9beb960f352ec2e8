/*
 * Checks when isOtherItem takes an item for another one, by how many attributes differ or by a
 * matching row under another key, and how often it reads the rows for that.
 */
import { expect, test } from 'vitest';
import type { Item } from '../../../../shared/values';
import { isOtherItem } from './isOtherItem';

test('a booking of which half is different may be another one in the same place', () => {
  const booking = { slot: 9, member: 'Ann', players: 4, light: false, note: '' };
  const isOther = (changes: Item) => isOtherItem({ keyNames: ['slot'] }, booking, { ...booking, ...changes });
  expect([isOther({ member: 'Bob', players: 2 }), isOther({ players: 2 })]).toEqual([true, false]);
});

test('any number of items are looked for among the rows by going through these once for each attribute', () => {
  const items = Array.from({ length: 100 }, (_, id) => ({
    id,
    name: `Name ${id}`,
    email: `${id}@example.com`,
    city: 'Bern',
    country: 'Switzerland',
    language: 'German',
  }));
  let passes = 0;
  const rows = {
    *[Symbol.iterator]() {
      passes += 1;
      for (const item of items) yield { ...item, id: item.id + 1 };
    },
  };
  const table = { keyNames: ['id'], rows };
  // Two of five attributes differ, which is less than half (2 * 2 < 5), so the row with the same
  // values under the next id decides.
  for (const item of items) expect(isOtherItem(table, item, { ...item, name: 'Other', email: 'other' })).toBe(true);
  // The row found by name has another city and none has Basel, so nothing was moved. Only the
  // lookup by city needs a new pass.
  for (const item of items) expect(isOtherItem(table, { ...item, city: 'Basel' }, { ...item, name: '' })).toBe(false);
  expect(passes).toBeLessThanOrEqual(3);
});

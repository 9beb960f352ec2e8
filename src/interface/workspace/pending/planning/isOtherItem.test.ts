import { expect, test } from 'vitest';
import { isOtherItem } from './isOtherItem';
import { LoadedValues } from './LoadedValues';

test('any number of items are looked for among the rows by going through these once for each attribute', () => {
  const items = Array.from({ length: 100 }, (_, id) => ({
    id,
    name: `Name ${id}`,
    email: `${id}@example.com`,
    city: 'Bern',
  }));
  let passes = 0;
  const rows = {
    *[Symbol.iterator]() {
      passes += 1;
      for (const item of items) yield { ...item, id: item.id + 1 };
    },
  };
  const table = { keyNames: ['id'], values: new LoadedValues(rows) };
  for (const item of items) expect(isOtherItem(table, item, { ...item, name: 'Other', email: 'other' })).toBe(true);
  for (const item of items) expect(isOtherItem(table, { ...item, city: 'Basel' }, { ...item, name: '' })).toBe(false);
  expect(passes).toBeLessThanOrEqual(3);
});

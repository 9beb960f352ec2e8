/*
 * Tests the explorer at three levels: the analysis as a plain function, the whole component on a
 * fake platform, and the hook that takes the items from a tab. In the component test each sample
 * request stays open until the test answers it, so one can fail and the next succeed.
 */
import { act, render, renderHook, screen, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { createFakePlatform } from '../../../../test/support/fakePlatform';
import { ordersTab } from '../../../../test/support/ordersTab';
import type { SchemaSample } from '../../../shared/protocol/tableTools';
import type { Item } from '../../../shared/values';
import { setPlatform } from '../../platform';
import { analyzeSchemaSample } from './analyzeSchemaSample';
import { SchemaExplorer } from './SchemaExplorer';
import { useItemsOfTab } from './useItemsOfTab';

test('every path says in how many items it is, and as what', () => {
  // Covers a list of mixed types, a name that needs quoting, a list within a list and a nested
  // map. The second item holds tags as text, which makes that path mixed.
  const items: Item[] = [
    { id: 'a', tags: ['x', 1, 2], 'first name': 'Ada', grid: [[1]], address: { city: 'Ulm' } },
    { id: 'b', tags: 'none' },
  ];
  const lines = analyzeSchemaSample(items).attributes.map(({ path, present, missing, types, examples }) =>
    [path, present, missing, [...types].join(' '), examples.join(' ')].join(' | '),
  );
  // In tags[*] the numbers 1 and 2 sit in the same item, so N counts 1 and not 2. Sorting the
  // lines first keeps the test independent of the collator's order.
  expect(lines.sort()).toEqual([
    '["first name"] | 1 | 1 | S,1 | Ada',
    'address | 1 | 1 | M,1 | {1 attributes}',
    'address.city | 1 | 1 | S,1 | Ulm',
    'grid | 1 | 1 | L,1 | [1 elements]',
    'grid[*] | 1 | 1 | L,1 | [1 elements]',
    'grid[*][*] | 1 | 1 | N,1 | 1',
    'id | 2 | 0 | S,2 | a b',
    'tags | 2 | 0 | L,1 S,1 | [3 elements] none',
    'tags[*] | 1 | 1 | S,1 N,1 | x 1 2',
  ]);
});

// Paths: the first item adds 3001, and the second passes 5,000 partway, so 2 are counted. Values:
// an item has 4002, so 24 items take 96,048 and the 25th no longer fits. One item: 5002 values
// exceed its own limit of 5,000 at once.
test.each([
  { what: 'paths', item: (id: number) => ({ id, ...wide(id, 3000) }), analyzed: 2 },
  { what: 'values', item: (id: number) => ({ id, list: Array(4000).fill(1) }), analyzed: 25 },
  { what: 'values of one item', item: (id: number) => ({ id, list: Array(5000).fill(1) }), analyzed: 1 },
])('an analysis ends in time when there are too many $what', ({ item, analyzed }) => {
  const items = Array.from({ length: 30 }, (_, id) => item(id));
  expect(analyzeSchemaSample(items)).toMatchObject({ truncated: true, analyzedCount: analyzed });
});

/**
 * The id is part of each name, so that no two items share these paths.
 */
function wide(id: number, count: number): Item {
  return Object.fromEntries(Array.from({ length: count }, (_, index) => [`of${id}_${index}`, 1]));
}

test('a sample takes the place of the loaded items until it is dropped', async () => {
  const fake = createFakePlatform();
  setPlatform(fake);
  const user = userEvent.setup({ delay: null });
  // One function for each request, in the order sent. Calling it answers that request inside act,
  // so React has rendered before the next check.
  const answers: ((sample: Partial<SchemaSample>) => Promise<void>)[] = [];
  fake.onInvoke(
    'SCHEMA_SAMPLE_REQUEST',
    () =>
      new Promise(resolve => {
        const empty = { items: [], hasMore: true, consumedCapacity: 4.5, sampledAt: 0 };
        answers.push(sample => act(async () => resolve({ ...empty, ...sample })));
      }),
  );
  const Items = [{ id: 'a', kind: 'order' }, { id: 'b', kind: 'order', total: 3 }, { id: 'c' }];
  render(<SchemaExplorer tab={ordersTab({ data: { Items } })} />);
  const rows = () =>
    within(screen.getByRole('table', { name: 'Observed schema' }))
      .getAllByRole('row')
      .slice(1)
      .map(row => row.textContent);
  const choose = (name: string, value: string) => user.selectOptions(screen.getByRole('combobox', { name }), value);

  await choose('Entity attribute', 'kind');
  await choose('Entity value', 'S: order (2)');
  await choose('Schema attribute view', 'issues');
  // The cells run together: total, "N, 1", "1 / 2", 1 missing and the example 3. Both orders have
  // id and kind with a single type, so the issues view hides these.
  expect(rows()).toEqual(['totalN, 11 / 213']);

  await choose('Sample limit', '500');
  await user.click(screen.getByRole('button', { name: 'Sample table' }));
  expect(fake.sentOn('SCHEMA_SAMPLE_REQUEST')).toEqual([{ tablePath: 'work#eu-west-1#Orders', limit: 500 }]);
  await answers[0]!({ error: 'Sampling timed out.' });
  expect(screen.getByRole('alert').textContent).toBe('Sampling timed out.');
  // The failed sample has left both the loaded items and the chosen entity in place.
  expect(rows()).toHaveLength(1);

  await user.click(screen.getByRole('button', { name: 'Sample table' }));
  await answers[1]!({ items: [{ id: 'x', kind: 'note' }, { id: 'y' }] });
  expect(screen.queryByRole('alert')).toBeNull();
  expect(screen.getByText('4.5 read capacity')).toBeDefined();
  // The row shows that the entity was cleared, as neither sampled item is an order, while the
  // issues view stayed on and hides id.
  expect(rows()).toEqual(['kindS, 11 / 21note']);
  await user.click(screen.getByRole('button', { name: 'Use loaded results' }));
  // The badge counts whatever is being explored, here the three loaded items again.
  expect(screen.getByText('3 sampled items')).toBeDefined();
});

test('the pages of a long read behind the first 1,000 items are no reason to analyse these again', () => {
  const items = Array.from({ length: 1200 }, (_, id) => ({ id: String(id) }));
  const tabWith = (count: number) => ordersTab({ data: { Items: items.slice(0, count) } });
  const { result, rerender } = renderHook(useItemsOfTab, { initialProps: tabWith(900) });
  expect(result.current).toEqual({ items: items.slice(0, 900), isCut: false });
  rerender(tabWith(1100));
  const first = result.current;
  expect(first).toEqual({ items: items.slice(0, 1000), isCut: true });
  rerender(tabWith(1200));
  // Compares identity, not content: SchemaExplorer memoises its analysis on this array, and an
  // equal but new one would run it again.
  expect(result.current.items).toBe(first.items);
});

import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { ordersTab } from '../../../../../test/support/ordersTab';
import type { TabRecord } from '../../../state/tabs';
import { ResultNotes } from './ResultNotes';

const error = { kind: 'other', name: 'ValidationException', message: 'Broken' } as const;
const stats = { miliseconds: 1, items: 1, bytes: 1, scannedCount: 1, consumedCapacity: 1, pages: 1 };
const readFrom = (IndexName: string) =>
  ({ operationType: 'QUERY', params: { TableName: 'Orders', IndexName } }) as const;
const isOfIndex = 'These rows come from index ByStatus, which holds only some attributes of each item.';

test.each<[string, Partial<TabRecord>, string[]]>([
  ['of a failed query', { error }, ['The last query failed. These rows are still the result of the query before it.']],
  ['of a query that failed on its way', { error, stats: { ...stats, lastKey: { id: 'A' } } }, []],
  ['while they are read again', { error, isDataLoading: true }, []],
  [
    'of a query that was paused at once',
    { stats: { ...stats, stopReason: 'cancelled' } },
    ['The last query was paused before any item came. These rows are still the result of the query before it.'],
  ],
  ['of an index with some attributes', { rowsRequest: readFrom('ByStatus') }, [isOfIndex]],
  [
    'that were only counted',
    {
      rowsRequest: { operationType: 'SCAN', params: { TableName: 'Orders', Select: 'COUNT' } },
      data: { Items: [] },
      stats: { ...stats, items: 1200 },
    },
    ['This request only counts items: 1,200 found.'],
  ],
  ['of an index with all attributes', { rowsRequest: readFrom('ByCustomer') }, []],
])('over the rows %s stands what they are', (_rows, changes, notes) => {
  render(<ResultNotes tab={ordersTab({ data: { Items: [{ id: 'A' }] }, stats, ...changes })} />);
  expect(screen.queryAllByRole('status').map(note => note.textContent)).toEqual(notes);
});

test('rows that stand there while a slow query is answered are told to be older', async () => {
  render(<ResultNotes tab={ordersTab({ data: { Items: [{ id: 'A' }] }, stats, isDataLoading: true })} />);
  expect(screen.queryByRole('status')).toBeNull();
  await screen.findByText('No answer yet. Until it comes, these rows are those of the query before.');
});

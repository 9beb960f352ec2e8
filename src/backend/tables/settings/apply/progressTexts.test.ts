/*
 * Checks the exact wording of the progress texts with tables of cases for durations, index
 * creation and replica creation. The index and replica cases share a base table that stays
 * UPDATING and an elapsed time of 5,000 ms.
 */
import { expect, test } from 'vitest';
import { formatDuration, indexProgressText, replicaProgressText } from './progressTexts';

// The rows sit on the borders between units: 59,499 ms rounds down to 59 s, while 59,500 ms rounds
// up to 60 s and so becomes a minute.
test.each([
  [-5, '0 s'],
  [59_499, '59 s'],
  [59_500, '1 min'],
  [3_599_000, '59 min'],
  [3_600_000, '1 h 0 min'],
])('%d ms are %s', (milliseconds, text) => {
  expect(formatDuration(milliseconds)).toBe(text);
});

const table = { TableStatus: 'UPDATING' as const };

// The ACTIVE row with Backfilling set proves that backfilling outranks the status, and the row
// with zero items that no count is shown.
test.each([
  { index: undefined, text: 'Waiting for DynamoDB to accept the index… 5 s' },
  { index: { IndexStatus: 'CREATING', ItemCount: 0 }, text: 'Backfilling… 5 s' },
  { index: { IndexStatus: 'ACTIVE', Backfilling: true, ItemCount: 1200 }, text: 'Backfilling… 5 s · 1,200 items' },
  { index: { IndexStatus: 'UPDATING' }, text: 'UPDATING… 5 s' },
  { index: { IndexStatus: 'ACTIVE' }, text: 'Active after 5 s' },
] as const)('of an index that is built: $text', ({ index, text }) => {
  const indexes = index ? [{ IndexName: 'by-date', ...index }] : [];
  const description = { Table: { ...table, GlobalSecondaryIndexes: indexes } };
  expect(indexProgressText(description, { name: 'by-date', isCreation: true }, 5_000)).toBe(text);
});

test.each([
  { replica: { ReplicaStatus: 'CREATING', ReplicaStatusPercentProgress: '40' }, text: 'Copying… 5 s · 40%' },
  { replica: { ReplicaStatus: 'ACTIVE' }, text: 'Replica active; waiting for the table… 5 s' },
] as const)('of a replica: $text', ({ replica, text }) => {
  const description = { Table: { ...table, Replicas: [{ RegionName: 'eu-west-2', ...replica }] } };
  expect(replicaProgressText(description, { name: 'eu-west-2', isCreation: true }, 5_000)).toBe(text);
});

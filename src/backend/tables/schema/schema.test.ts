/*
 * Runs the sample handler against a scripted server, through two good samples, a refused limit and
 * a scan that hangs.
 */
import { expect, test } from 'vitest';
import { awsForTests, createAwsTable } from '../../../../test/support/awsTable';
import type { MessageEvent } from '../../../shared/protocol/messaging';
import type { SchemaSampleRequest } from '../../../shared/protocol/tableTools';
import { handleSchemaSampleRequest } from './handleSchemaSampleRequest';

const server = awsForTests();
const event = {} as MessageEvent;

test('a sample is one page of exact items, and says whether there are more', async () => {
  const { table, tablePath, store } = await createAwsTable('sampled');
  // One item more than the smallest limit, so that a sample of 100 leaves something over. The
  // number has 20 digits, more than a JavaScript number can hold exactly, so a conversion on the
  // way would show.
  const items = Array.from({ length: 101 }, (_, id) => ({ id: String(id), n: { $number: '12345678901234567890' } }));
  for (const item of items) await table.put({ TableName: 'sampled', Item: item });
  const sample = (request: object) =>
    handleSchemaSampleRequest(store, { timeoutMs: 200 })(event, request as SchemaSampleRequest);

  const page = await sample({ tablePath, limit: 100 });
  expect(page).toMatchObject({ hasMore: true, consumedCapacity: expect.any(Number) });
  expect(page.items).toHaveLength(100);
  // A scan promises no order, so the item is looked up among all that were written.
  expect(items).toContainEqual(page.items[0]);
  expect(await sample({ tablePath, limit: 500 })).toMatchObject({ hasMore: false });
  // Two samples made two scans: the rest of the table was not fetched after the first page.
  expect(server.aws.callsOf('Scan')).toHaveLength(2);

  const nothing = { items: [], hasMore: false, consumedCapacity: 0, sampledAt: expect.any(Number) };
  expect(await sample({ tablePath, limit: 250 })).toEqual({
    ...nothing,
    error: 'Choose a table and a sample limit of 100, 500 or 1,000 items.',
  });
  // The scan gets no reply, so the deadline of 200 ms ends it.
  server.aws.script('Scan', { hang: 'before' });
  expect(await sample({ tablePath, limit: 100 })).toEqual({
    ...nothing,
    error: 'Sampling timed out. Try a smaller sample or reconnect the profile.',
  });
});

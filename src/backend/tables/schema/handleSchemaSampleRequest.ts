/*
 * Answers a request for sample items with a single scan that has a deadline. `serveTable` checks
 * the payload and finds the table first. Success and failure give the same members, so a reader
 * can tell them apart by `error`.
 */
import type { Handler } from '../../../shared/protocol/messaging';
import { SCHEMA_SAMPLE_LIMITS, type SchemaSample } from '../../../shared/protocol/tableTools';
import { readMember } from '../../../shared/text/causes';
import { serveTable, type TableFinder } from '../requests/serveTable';
import { withDeadline } from './withDeadline';

const TIMED_OUT = 'Sampling timed out. Try a smaller sample or reconnect the profile.';

/** Reads one page of a table, to learn what its items look like. */
export function handleSchemaSampleRequest(
  store: TableFinder,
  { timeoutMs = 25_000 } = {},
): Handler<'SCHEMA_SAMPLE_REQUEST'> {
  return serveTable('SCHEMA_SAMPLE_REQUEST', store, {
    accepts: { limit: SCHEMA_SAMPLE_LIMITS },
    // The answer carries no id or other member of its request.
    echo: () => ({}),
    invalid: 'Choose a table and a sample limit of 100, 500 or 1,000 items.',
    notLoaded: () => 'Table is no longer available. Reconnect the profile and try again.',
    run: async (table, { limit }): Promise<SchemaSample> => {
      const input = { TableName: table.tableName, Limit: limit, ReturnConsumedCapacity: 'TOTAL' } as const;
      const page = await withDeadline(timeoutMs, TIMED_OUT, signal =>
        table.scan({ ...input, ConsistentRead: false }, signal),
      );
      // A last key means that the scan stopped before it reached the end, as with 101 items and a
      // limit of 100. A key that is absent or empty counts as the end.
      return {
        items: page.Items,
        hasMore: Object.keys(page.LastEvaluatedKey ?? {}).length > 0,
        consumedCapacity: page.ConsumedCapacity?.CapacityUnits ?? 0,
        sampledAt: Date.now(),
      };
    },
    // An empty message also gives way to the general sentence, because `||` is used.
    fail: (failure): SchemaSample => ({
      items: [],
      hasMore: false,
      consumedCapacity: 0,
      sampledAt: Date.now(),
      error: String(readMember(failure, 'message') || 'Could not sample this table.'),
    }),
  });
}

/*
 * Runs one bulk update from start to finish: it reads the key names, gathers the keys, builds the
 * one request that the items share, sends it for each key through updateItems and returns the
 * report's result. The callbacks know an item by its index in keys, which ties the journal, the
 * report and the settled set together, so keys must keep its order once gathered. A failure of one
 * item goes to the report. A stop after repeated failures, or a source not read to its end, comes
 * back as an error beside the result.
 */
import type { BulkUpdateStart } from '../../../shared/protocol/tableTools';
import { formatCount } from '../../../shared/text/countOf';
import type { Item } from '../../../shared/values';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { describedTable } from '../../connections/table/describedTable';
import { toItemError } from '../copy/toItemError';
import { readKeyNames } from '../items/itemKeys';
import type { WriteJournal } from '../items/WriteJournal';
import type { RetryOptions } from '../retry';
import type { BulkUpdateReport } from './BulkUpdateReport';
import { type CollectedKeys, collectBulkUpdateKeys } from './collectBulkUpdateKeys';
import { KeysToUpdate } from './KeysToUpdate';
import { noteUpdates } from './noteUpdates';
import { requireMatch } from './requireMatch';
import { updateCondition } from './updateCondition';
import { updateItems } from './updateItems';

const DEFAULT_CONCURRENCY = 8;
const MAX_CONCURRENCY = 64;

interface BulkUpdateOptions {
  signal: AbortSignal;
  report: BulkUpdateReport;
  journal: WriteJournal;
  retry?: RetryOptions | undefined;
}

/** Finds the items and updates each. What goes wrong with one of them is reported, and the others go on. */
export async function bulkUpdateItems(table: DynamoTable, request: BulkUpdateStart, options: BulkUpdateOptions) {
  const { signal, report, journal, retry } = options;
  const { tablePath, requestId } = request;
  const { tableName } = table;
  const keyNames = await readKeyNames(table);
  const [partitionKey] = keyNames;
  if (partitionKey === undefined) {
    const message = `Could not read the key schema of "${tableName}".`;
    throw Object.assign(new Error(message), { code: 'SCHEMA_UNAVAILABLE' });
  }
  const { keys, isPartial } = await findKeys(table, request, keyNames, options);
  report.enter('updating', keys.length);

  const { UpdateExpression, concurrency = DEFAULT_CONCURRENCY } = request;
  const matching = requireMatch(request, await describedTable(table));
  const { ExpressionAttributeValues: values = {} } = matching;
  // Shared by the updates, each of which adds its own Key. ALL_OLD makes DynamoDB return the item
  // as it was before the write, and onUpdated hands that on as before.
  const update = {
    TableName: tableName,
    UpdateExpression,
    ...updateCondition(matching, partitionKey),
    ...(Object.keys(values).length > 0 && { ExpressionAttributeValues: values }),
    ReturnValues: 'ALL_OLD',
  } as const;
  const notes = noteUpdates(journal, { requestId, tablePath, keyNames, total: keys.length, request: update });
  const idOf = (place: number) => `${requestId}-${place}`;
  /** Places of the items that must not be sent again, or need not. */
  const settled = new Set<number>();
  // Concurrency is cut to a whole number from 1 to 64: 200 gives 64, 0.5 becomes 0 and then 1, and
  // a request without one gets 8.
  const failure = await updateItems(table, {
    keys,
    request: update,
    concurrency: Math.max(1, Math.min(MAX_CONCURRENCY, Math.trunc(concurrency))),
    signal,
    untilRoom: () => report.untilRoom(),
    onStart: (place, key) => notes.start(idOf(place), key),
    onUpdated: (place, key, before) => {
      const change = { id: idOf(place), key, ...(before && { before }) };
      settled.add(place);
      notes.addChange(change);
      report.addChange(change);
    },
    onFailed: (place, failure) => {
      // An unanswered update may have been applied, so sending it again could apply it twice, as
      // with an ADD clause. Other failures stay unsettled and so reach addLeft as well as
      // addFailure.
      if (failure.conditionFailed || failure.isUnanswered) settled.add(place);
      notes.addFailure(idOf(place), failure);
      // The user has asked to leave out what does not meet a condition, or does not match the source.
      if (failure.conditionFailed) report.addSkipped(matching.ConditionExpression?.trim() ? undefined : failure);
      else report.addFailure(failure);
    },
    retry,
  });
  notes.end();
  // Must wait for updateItems to finish: only then does a place outside settled mean that its
  // update was not sent, was refused, or was cancelled between attempts.
  for (const [place, key] of keys.entries()) if (!settled.has(place)) report.addLeft(key);
  if (failure) return { ...report.result, error: stoppedBy(failure) };
  // Cancelling also leaves the collection partial, but then the limit is not what ended it, so no
  // error is added.
  return { ...report.result, ...(isPartial && !signal.aborted && { error: moreItemsMatch(keys.length) }) };
}

async function findKeys(
  table: DynamoTable,
  { keys, source }: BulkUpdateStart,
  keyNames: readonly string[],
  { signal, report }: BulkUpdateOptions,
): Promise<CollectedKeys> {
  // Object(record) === record holds for objects only, so a null or a string among the given keys
  // is reported with an empty key.
  const found = new KeysToUpdate(keyNames, (failure, record) => {
    // Of the items that a request matches, only the key would be of interest.
    const key = keys && Object(record) === record ? (record as Item) : {};
    report.addFailure({ key, error: toItemError(failure), conditionFailed: false });
  });
  if (keys) {
    found.add(keys);
    return { keys: found.first(keys.length), isPartial: false };
  }
  report.enter('collecting');
  return collectBulkUpdateKeys(table, source, { into: found, signal, onFound: count => report.found(count) });
}

function stoppedBy(failure: unknown) {
  const { code, message } = toItemError(failure);
  return { code, message: `The update stopped, because several requests in a row failed: ${message}` };
}

function moreItemsMatch(count: number) {
  const message = `The update ended after the first ${formatCount(count)} items, and more may match. Narrow the query to reach the others.`;
  return { code: 'MORE_ITEMS_MATCH', message };
}

/*
 * Puts and deletes items of one table in a single request and records the writes that took effect.
 * The earlier item of each entry is read before the request goes out, because the history can't
 * get it afterwards. Entries that DynamoDB hands back as unprocessed are left out of the report
 * and returned to the agent. When the answer is lost, all entries are reported, marked as
 * unanswered.
 */
import { z } from 'zod';
import { tablePathOf } from '../../../shared/text/tablePath';
import { keyFingerprint, keyOfItem } from '../../../shared/values';
import { readKeyNames } from '../../tables/items/itemKeys';
import { reportBatch, withEarlierItems } from './batchEntries';
import { consumedCapacity } from './consumedCapacity';
import { findTable } from './findTable';
import { defineTool } from './McpTool';
import { McpToolError } from './McpToolError';
import { sendWrite } from './reportWrites';
import { item, key, tableAddress } from './toolInputs';

/**
 * BatchWriteItem has this limit for puts and deletes together, so 20 puts and 6 deletes are
 * refused.
 */
const MAX_ENTRIES = 25;

export const batchWriteTool = defineTool({
  name: 'batch_write',
  title: 'Batch write',
  description:
    "Put and/or delete up to 25 items of one table in one BatchWriteItem. Requires 'Allow writes'. Unprocessed items are returned, not retried.",
  access: 'write',
  inputs: {
    ...tableAddress,
    puts: z.array(item).optional().describe('Items to put'),
    deletes: z.array(key).optional().describe('Keys to delete'),
  },
  run: async ({ puts = [], deletes = [], ...address }, context) => {
    context.checkWriteAccess('batch_write');
    const count = puts.length + deletes.length;
    if (count === 0) throw new McpToolError('batch_write needs at least one put or delete.');
    if (count > MAX_ENTRIES) {
      throw new McpToolError(`batch_write accepts at most 25 items per call; received ${count}.`);
    }
    const table = findTable(context.source, address);
    const TableName = table.getTableName();
    const keyNames = await readKeyNames(table);
    const entries = await withEarlierItems(table, [
      ...puts.map(put => ({ key: keyOfItem(put, keyNames), item: put })),
      ...deletes.map(given => ({ key: given })),
    ]);

    // Asked again because the reads above take time, in which the user may have turned writes off.
    context.checkWriteAccess('batch_write');
    const tablePath = tablePathOf({ profileName: address.profile, region: address.region, tableName: TableName });
    const written = { TableName, tablePath, keyNames };
    const request = {
      RequestItems: {
        [TableName]: entries.map(entry =>
          entry.item ? { PutRequest: { Item: entry.item } } : { DeleteRequest: { Key: entry.key } },
        ),
      },
      ReturnConsumedCapacity: 'TOTAL',
    } as const;
    // This callback runs only when the outcome is unknown; after any other failure nothing is
    // reported.
    const { UnprocessedItems, ConsumedCapacity } = await sendWrite(
      () => table.batchWrite(request),
      lost => reportBatch(context, { ...written, ...lost }, entries),
    );
    const unprocessed = UnprocessedItems[TableName] ?? [];
    // An unprocessed request holds a whole item or a key, so both sides are reduced to a
    // fingerprint of the key attributes before they are compared.
    const undone = new Set(
      unprocessed.map(({ PutRequest, DeleteRequest }) =>
        keyFingerprint(keyOfItem(PutRequest?.Item ?? DeleteRequest?.Key ?? {}, keyNames)),
      ),
    );
    const done = entries.filter(entry => !undone.has(keyFingerprint(keyOfItem(entry.key, keyNames))));
    // With 4 entries and 1 unprocessed, written is 3 and ok is false. An entry whose earlier item
    // could not be read still counts as written, and notInHistory counts it too; a zero there
    // becomes undefined.
    return {
      ok: unprocessed.length === 0,
      written: count - unprocessed.length,
      unprocessedItems: unprocessed.length > 0 ? unprocessed : undefined,
      notInHistory: reportBatch(context, written, done) || undefined,
      consumedCapacity: consumedCapacity(ConsumedCapacity),
    };
  },
});

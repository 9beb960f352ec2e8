import type { Item } from '../../../shared/values';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { logger } from '../../logging/logger';
import type { ToolContext } from './McpTool';
import { nextWriteId } from './reportWrites';

export interface BatchEntry {
  key: Item;
  /** Only of a put. */
  item?: Item;
}

export interface ReadEntry extends BatchEntry {
  /** The item that will be replaced or deleted, if any; undefined when it could not be read. */
  before: { Attributes?: Item } | undefined;
}

export function withEarlierItems(table: DynamoTable, entries: readonly BatchEntry[]): Promise<ReadEntry[]> {
  const TableName = table.getTableName();
  return Promise.all(
    entries.map(async entry => {
      try {
        const { Item } = await table.get({ TableName, Key: entry.key, ConsistentRead: true });
        return { ...entry, before: Item ? { Attributes: Item } : {} };
      } catch (error) {
        logger.warn('[mcp] the item before a batch write could not be read', TableName, error);
        return { ...entry, before: undefined };
      }
    }),
  );
}

interface BatchTable {
  TableName: string;
  tablePath: string;
  keyNames: string[];
}

/** Reports what was written, and gives the number of writes that the item history cannot have. */
export function reportBatch(context: ToolContext, table: BatchTable, entries: readonly ReadEntry[]): number {
  const { TableName, tablePath, keyNames } = table;
  const batchId = nextWriteId();
  let missing = 0;
  for (const { key, item, before } of entries) {
    if (!before) {
      // Without the earlier item it would read as "created", and undoing it would delete the item.
      missing += 1;
      continue;
    }
    const common = { tool: 'batch_write', tablePath, keyNames, batchId, result: before } as const;
    if (item) context.reportWrite({ ...common, operationType: 'PUT', params: { TableName, Item: item } });
    else context.reportWrite({ ...common, operationType: 'DELETE', params: { TableName, Key: key } });
  }
  if (missing > 0) logger.warn('[mcp] writes are missing in the item history', { tablePath, missing });
  return missing;
}

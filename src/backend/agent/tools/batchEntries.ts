import type { Item } from '../../../shared/values';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { logger } from '../../logging/logger';
import type { ToolContext } from './McpTool';
import { nextWriteId, type ReportedWrite } from './reportWrites';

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
  isUnanswered?: true;
}

/** Reports what was written, and gives the number of writes that the item history cannot have. */
export function reportBatch(context: ToolContext, table: BatchTable, entries: readonly ReadEntry[]): number {
  const { TableName, ...written } = table;
  const batchId = nextWriteId();
  const writes = entries.flatMap(({ key, item, before }): ReportedWrite[] => {
    // Without the earlier item it would read as "created", and undoing it would delete the item.
    if (!before) return [];
    const common = { ...written, tool: 'batch_write', batchId, result: before } as const;
    return item
      ? [{ ...common, operationType: 'PUT', params: { TableName, Item: item } }]
      : [{ ...common, operationType: 'DELETE', params: { TableName, Key: key } }];
  });
  context.reportWrites(...writes);
  const missing = entries.length - writes.length;
  if (missing > 0) logger.warn('[mcp] writes are missing in the item history', { tablePath: table.tablePath, missing });
  return missing;
}

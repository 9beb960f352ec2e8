/*
 * Reads one page for a scan or a query and cuts it to the payload size. The caller supplies the
 * read itself, so building the request and shaping the answer stay in one place. When items are
 * dropped, the key to go on from is taken from the last item kept, because the page's own key lies
 * beyond the dropped ones. If no such key can be made, the note warns of the gap.
 */
import type { z } from 'zod';
import type { ConsumedCapacity, TableDescription } from '../../../shared/protocol/tables';
import type { Item } from '../../../shared/values';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { describedTable } from '../../connections/table/describedTable';
import { logger } from '../../logging/logger';
import { capItemsBySize } from './capItemsBySize';
import { consumedCapacity } from './consumedCapacity';
import type { ToolContext } from './McpTool';
import type { pageInputs } from './toolInputs';

type PageInput = z.output<z.ZodObject<typeof pageInputs>>;

interface Page {
  Items: Item[];
  Count?: number | undefined;
  ScannedCount?: number | undefined;
  LastEvaluatedKey?: Item | undefined;
  ConsumedCapacity?: ConsumedCapacity | undefined;
}

/** Reads one page. An agent can go on after the last item that it got, also where the page had more. */
export async function readPage(
  table: DynamoTable,
  input: PageInput,
  { maxPayloadLength }: ToolContext,
  read: (request: ReturnType<typeof toRequest>) => Promise<Page>,
): Promise<object> {
  const page = await read(toRequest(table, input));
  const advice = 'Use a smaller limit, a projectionExpression, or paginate with exclusiveStartKey.';
  const { items, truncated, note } = capItemsBySize(page.Items, maxPayloadLength, advice);
  // If 100 items came and 40 fit, this is the key of item 40, and the next page starts with item
  // 41. When nothing was dropped it stays undefined, and the page's own key is returned.
  const resumeKey = truncated && (await resumeKeyOf(table, input.indexName, items.at(-1)));
  const isSkipping = truncated && !resumeKey;
  // Both counts describe the page as it was read, so count can be larger than the number of items
  // returned.
  return {
    items,
    count: page.Count,
    scannedCount: page.ScannedCount,
    lastEvaluatedKey: resumeKey ?? page.LastEvaluatedKey,
    consumedCapacity: consumedCapacity(page.ConsumedCapacity),
    truncated,
    note: isSkipping
      ? `${note} The next page starts after the dropped items: to get them, repeat this request with a smaller limit.`
      : note,
  };
}

/**
 * Holds the fields that scan and query share; each caller adds its own in the read callback.
 */
function toRequest(table: DynamoTable, input: PageInput) {
  return {
    TableName: table.getTableName(),
    Limit: input.limit,
    IndexName: input.indexName,
    FilterExpression: input.filterExpression,
    ProjectionExpression: input.projectionExpression,
    ExpressionAttributeNames: input.expressionAttributeNames,
    ExpressionAttributeValues: input.expressionAttributeValues,
    ExclusiveStartKey: input.exclusiveStartKey,
    ConsistentRead: input.consistentRead,
    ReturnConsumedCapacity: 'TOTAL' as const,
  };
}

/** Where a page goes on after an item. Undefined when the item lacks a part of the key. */
async function resumeKeyOf(
  table: DynamoTable,
  indexName: string | undefined,
  item: Item | undefined,
): Promise<Item | undefined> {
  // The page has been read by now, so a failure in here must cost only the resume key and not the
  // items.
  try {
    const names = keyNamesOf(await describedTable(table), indexName);
    // A projection can leave out key attributes, and DynamoDB refuses a partial start key. The
    // test is for presence, so values such as 0 or false are no obstacle.
    if (!item || names.length === 0 || !names.every(name => Object.hasOwn(item, name))) return undefined;
    return Object.fromEntries(names.map(name => [name, item[name]!]));
  } catch (error) {
    logger.warn('[mcp] could not derive a resume key', error);
    return undefined;
  }
}

/** Of the table and, where an index is read, of the index too. */
function keyNamesOf(description: TableDescription, indexName: string | undefined): string[] {
  const { KeySchema, GlobalSecondaryIndexes = [], LocalSecondaryIndexes = [] } = description;
  const index = [...GlobalSecondaryIndexes, ...LocalSecondaryIndexes].find(({ IndexName }) => IndexName === indexName);
  // To go on in an index, DynamoDB needs the table's key as well. A table keyed by pk and sk with
  // an index on status and pk gives pk, sk and status; the set drops the second pk.
  const names = [...KeySchema, ...(index?.KeySchema ?? [])].map(({ AttributeName }) => AttributeName);
  return [...new Set(names)];
}

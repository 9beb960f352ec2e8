import type { FetchDataRequest, PageOfItems, PagingKey } from '../../../shared/protocol/tables';
import { itemFromAttributeValues } from '../../../shared/values';
import type { DynamoTable } from '../../connections/table/DynamoTable';

/** Reads the page that starts there, or the first one. Its `LastEvaluatedKey` is where the next one starts. */
export type PageReader = (start: PagingKey | undefined, signal: AbortSignal) => Promise<PageOfItems>;

/** Reads by the request's statement, or else by its query or scan. */
export function createPageReader(table: DynamoTable, { sql, operationType, params }: FetchDataRequest): PageReader {
  if (sql !== undefined) return createStatementReader(table, sql);
  if (operationType !== 'QUERY' && operationType !== 'SCAN') throw new Error('Unknown operation type!');
  const read = operationType === 'QUERY' ? 'query' : 'scan';
  return async (ExclusiveStartKey, signal) => {
    const place = { ExclusiveStartKey, ReturnConsumedCapacity: 'TOTAL' } as const;
    const page = await table[read]({ TableName: table.tableName, ...params, ...place }, signal);
    const { LastEvaluatedKey = {}, ...data } = page;
    return Object.keys(LastEvaluatedKey).length > 0 ? page : data;
  };
}

function createStatementReader(table: DynamoTable, Statement: string): PageReader {
  return async (start, signal) => {
    const NextToken = typeof start?.sql === 'string' ? start.sql : undefined;
    const page = await table.sql({ Statement, NextToken, ReturnConsumedCapacity: 'TOTAL' }, signal);
    const { Items = [], LastEvaluatedKey: _key, ...data } = page;
    const next = page.NextToken ? { LastEvaluatedKey: { sql: page.NextToken } } : {};
    return { ...data, ...next, Items: Items.map(itemFromAttributeValues) };
  };
}

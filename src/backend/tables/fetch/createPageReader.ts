import type { FetchDataRequest, PageOfItems, PagingKey } from '../../../shared/protocol/tables';
import { itemFromAttributeValues } from '../../../shared/values';
import type { DynamoTable, RequestObserver } from '../DynamoTable';

/** Reads the page that starts there, or the first one. Its `LastEvaluatedKey` is where the next one starts. */
export type PageReader = (start: PagingKey | undefined, observer: RequestObserver) => Promise<PageOfItems>;

/** Reads by the request's statement, or else by its query or scan. */
export function createPageReader(table: DynamoTable, { sql, operationType, params }: FetchDataRequest): PageReader {
  if (sql !== undefined) return createStatementReader(table, sql);
  if (operationType !== 'QUERY' && operationType !== 'SCAN') throw new Error('Unknown operation type!');
  const read = operationType === 'QUERY' ? 'query' : 'scan';
  return async (ExclusiveStartKey, observer) => {
    const place = { ExclusiveStartKey, ReturnConsumedCapacity: 'TOTAL' } as const;
    const page = await table[read]({ TableName: table.tableName, ...params, ...place }, observer);
    const { LastEvaluatedKey = {}, ...data } = page;
    return Object.keys(LastEvaluatedKey).length > 0 ? page : data;
  };
}

function createStatementReader(table: DynamoTable, Statement: string): PageReader {
  return async (start, observer) => {
    const NextToken = typeof start?.sql === 'string' ? start.sql : undefined;
    const page = await table.sql({ Statement, NextToken, ReturnConsumedCapacity: 'TOTAL' }, observer);
    const { Items = [], LastEvaluatedKey: _key, ...data } = page;
    const next = page.NextToken ? { LastEvaluatedKey: { sql: page.NextToken } } : {};
    return { ...data, ...next, Items: Items.map(itemFromAttributeValues) };
  };
}

/*
 * Makes the function that reads one page of a table, by a PartiQL statement, a query or a scan.
 * What is the same for all pages, such as consistency and kind of operation, is settled once; the
 * returned reader then takes just a start and a signal. Both kinds give the next start as
 * `LastEvaluatedKey`, so a caller can follow pages without knowing how they are read.
 */
import type { ExecuteStatementInput } from '@aws-sdk/client-dynamodb';
import type { FetchDataRequest, PageOfItems, PagingKey } from '../../../shared/protocol/tables';
import { partiqlTarget } from '../../../shared/text/partiql';
import { itemFromAttributeValues } from '../../../shared/values';
import type { DynamoTable } from '../../connections/table/DynamoTable';

/** Reads the page that starts there, or the first one. Its `LastEvaluatedKey` is where the next one starts. */
export type PageReader = (start: PagingKey | undefined, signal: AbortSignal) => Promise<PageOfItems>;

/** Reads by the request's statement, or else by its query or scan. */
export function createPageReader(table: DynamoTable, request: FetchDataRequest): PageReader {
  const { sql, operationType, params, isConsistent } = request;
  const indexName = sql === undefined ? params?.IndexName : partiqlTarget(sql)?.indexName;
  const consistency = isConsistent && canBeConsistent(table, indexName) ? { ConsistentRead: true } : {};
  if (sql !== undefined) return createStatementReader(table, { Statement: sql, ...consistency });
  if (operationType !== 'QUERY' && operationType !== 'SCAN') throw new Error('Unknown operation type!');
  const read = operationType === 'QUERY' ? 'query' : 'scan';
  return async (ExclusiveStartKey, signal) => {
    // Spread last, so the start given here wins over one in the request's `params`, even when it
    // is undefined.
    const place = { ...consistency, ExclusiveStartKey, ReturnConsumedCapacity: 'TOTAL' } as const;
    const page = await table[read]({ TableName: table.tableName, ...params, ...place }, signal);
    // An empty key object counts as no key; left in, it would look like a place to go on from.
    const { LastEvaluatedKey = {}, ...data } = page;
    return Object.keys(LastEvaluatedKey).length > 0 ? page : data;
  };
}

/** A global index never has the latest writes, and refuses to promise them. */
function canBeConsistent({ tableDesc }: DynamoTable, indexName: string | undefined): boolean {
  // Without an index the table itself is read, which can be consistent. A named index must be
  // among the local ones of `tableDesc`, so an unknown description means no.
  return !indexName || tableDesc?.LocalSecondaryIndexes?.some(({ IndexName }) => IndexName === indexName) === true;
}

function createStatementReader(table: DynamoTable, statement: ExecuteStatementInput): PageReader {
  return async (start, signal) => {
    // A statement goes on by a token, not by a key. The token travels inside a paging key as `{
    // sql: token }` and is unwrapped here.
    const NextToken = typeof start?.sql === 'string' ? start.sql : undefined;
    const page = await table.sql({ ...statement, NextToken, ReturnConsumedCapacity: 'TOTAL' }, signal);
    // The service's own key is dropped, because the next page of a statement can be asked for only
    // by `NextToken`.
    const { Items = [], LastEvaluatedKey: _key, ...data } = page;
    const next = page.NextToken ? { LastEvaluatedKey: { sql: page.NextToken } } : {};
    return { ...data, ...next, Items: Items.map(itemFromAttributeValues) };
  };
}

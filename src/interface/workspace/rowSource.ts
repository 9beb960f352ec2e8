import type { ReadParams } from '../../shared/protocol/tables';
import { partiqlName, partiqlTarget, partiqlTokens } from '../../shared/text/partiql';
import { parseTablePath } from '../../shared/text/tablePath';
import type { RowsRequest, TableSchema, TabRecord } from '../state/tabs';
import type { RowSource } from './types';

/** What a tab knows of the origin of its rows. */
export type RowOrigin = Pick<TabRecord, 'tablePath' | 'schema' | 'rowsRequest'>;

/** What a request asked for. */
interface RequestedRows {
  tableName: string;
  indexName?: string | undefined;
  /** Absent: whatever the table or the index holds. */
  attributes?: RequestedAttributes | undefined;
  /** Where the user names the attributes. */
  projection: string;
}

interface RequestedAttributes {
  whole: string[];
  partial: string[];
}

/** Where the rows that the tab shows came from. Whoever writes rows back must ask here first. */
export function rowSourceOf({ tablePath, schema, rowsRequest }: RowOrigin): RowSource {
  const { tableName: ownTable } = parseTablePath(tablePath);
  const rows = requestedRows(rowsRequest?.sql, rowsRequest?.params, ownTable);
  const tableName = rows.tableName === schema?.TableArn ? ownTable : rows.tableName;
  const source = {
    tableName,
    complete: !rows.attributes && isWholeItem(schema, rows.indexName),
    partialAttributes: rows.attributes?.partial ?? [],
    ...(rows.attributes && { attributes: [...rows.attributes.whole, ...rows.attributes.partial] }),
    ...(rows.indexName && { indexName: rows.indexName }),
  };
  const reason =
    tableName === ownTable
      ? missingKeyReason(schema, rows)
      : `These rows come from table ${tableName}. Open that table to edit them.`;
  return { ...source, editable: !reason, ...(reason && { reason }) };
}

/** What a request for all items of a table may hold. Whatever else there is takes only some of them. */
const NEUTRAL_MEMBERS: ReadonlySet<string> = new Set<keyof ReadParams>([
  'TableName',
  'Limit',
  'ReturnConsumedCapacity',
  'ScanIndexForward',
  'ConsistentRead',
  'ProjectionExpression',
  'ExpressionAttributeNames',
]);

/** Whether every item of the table belongs to what the rows were asked for with, however much of it has been read. */
export function asksForAllItems({ rowsRequest }: Pick<TabRecord, 'rowsRequest'>): boolean {
  if (!rowsRequest) return true;
  const { operationType, params = {}, sql } = rowsRequest;
  if (sql !== undefined) {
    return !partiqlTarget(sql)?.indexName && !partiqlTokens(sql).some(token => token.toUpperCase() === 'WHERE');
  }
  const members = Object.entries(params).filter(([, member]) => member !== undefined);
  return operationType === 'SCAN' && members.every(([name]) => NEUTRAL_MEMBERS.has(name));
}

/** Tells the rows of a tab from those of other tabs and of its other requests. They may be read again. */
export function rowsIdentity({ key, rowsRequest }: Pick<TabRecord, 'key' | 'rowsRequest'>): string {
  return JSON.stringify([key, requestedItems(rowsRequest)]);
}

/** The same text for every request that finds the same items, in whatever order and portions it reads them. */
export function requestedItems({ sql, params }: Partial<RowsRequest> = {}): string {
  const anyWay = {
    Limit: undefined,
    ReturnConsumedCapacity: undefined,
    ScanIndexForward: undefined,
    ConsistentRead: undefined,
  };
  return JSON.stringify([sql, { ...params, ...anyWay }]);
}

function requestedRows(sql: string | undefined, params: ReadParams | undefined, ownTable: string): RequestedRows {
  if (sql !== undefined) {
    return { tableName: ownTable, ...partiqlTarget(sql), attributes: selectedAttributes(sql), projection: 'SELECT' };
  }
  return {
    tableName: params?.TableName ?? ownTable,
    indexName: params?.IndexName,
    attributes: params && projectedAttributes(params),
    projection: 'ProjectionExpression',
  };
}

/** Nothing for "*". */
function selectedAttributes(sql: string): RequestedAttributes | undefined {
  const tokens = partiqlTokens(sql);
  const from = tokens.findIndex(token => token.toUpperCase() === 'FROM');
  const selected = tokens.slice(1, Math.max(from, 1));
  if (selected.length === 1 && selected[0] === '*') return undefined;
  const isBorder = (token: string | undefined) => token === undefined || token === ',';
  const isWhole = (_: string, position: number) => isBorder(selected[position - 1]) && isBorder(selected[position + 1]);
  const namesOf = (tokens: string[]) => tokens.flatMap(token => partiqlName(token) ?? []);
  return {
    whole: namesOf(selected.filter(isWhole)),
    // The value at a path may come under the last name of the path.
    partial: namesOf(selected.filter((token, position) => !isWhole(token, position))),
  };
}

function projectedAttributes(params: ReadParams & { AttributesToGet?: unknown }): RequestedAttributes | undefined {
  const { ProjectionExpression, ExpressionAttributeNames = {}, AttributesToGet } = params;
  if (Array.isArray(AttributesToGet)) return { whole: AttributesToGet.map(String), partial: [] };
  const paths = ProjectionExpression?.split(',').map(path => path.trim().split(/[.[]/));
  if (!paths) return undefined;
  const namesOf = (chosen: string[][]) => chosen.map(([name = '']) => ExpressionAttributeNames[name] ?? name);
  return {
    whole: namesOf(paths.filter(path => path.length === 1)),
    partial: namesOf(paths.filter(path => path.length > 1)),
  };
}

function isWholeItem(schema: TableSchema | undefined, indexName: string | undefined): boolean {
  if (!indexName) return true;
  const indexes = [...(schema?.GlobalSecondaryIndexes ?? []), ...(schema?.LocalSecondaryIndexes ?? [])];
  return indexes.find(index => index.IndexName === indexName)?.Projection?.ProjectionType === 'ALL';
}

function missingKeyReason(schema: TableSchema | undefined, { attributes, projection }: RequestedRows) {
  const names = schema?.KeySchema.map(key => key.AttributeName) ?? [];
  const missing = attributes ? names.filter(name => !attributes.whole.includes(name)) : [];
  if (missing.length === 0) return undefined;
  const [keys, them] = missing.length === 1 ? ['key attribute', 'it'] : ['key attributes', 'them'];
  const list = missing.map(name => `"${name}"`).join(' and ');
  return `These rows lack the ${keys} ${list}; add ${them} to the ${projection} to edit.`;
}

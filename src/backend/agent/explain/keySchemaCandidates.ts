/*
 * Flattens a table and its indexes into one list of key schemas with their sizes. The order
 * matters to callers that take the first match: the table, then local, then global indexes.
 */
import type { KeySchemaElement, LocalSecondaryIndexDescription } from '../../../shared/protocol/tables';
import type { ExplainedTable, KeySchemaCandidate } from './types';

/** What a key condition may fit, in the order in which it is preferred. */
export function keySchemaCandidates(table: ExplainedTable): KeySchemaCandidate[] {
  const { KeySchema, ItemCount, TableSizeBytes, LocalSecondaryIndexes = [], GlobalSecondaryIndexes = [] } = table;
  return [
    { name: 'table', kind: 'table', ...keysOf(KeySchema), itemCount: ItemCount, sizeBytes: TableSizeBytes },
    ...LocalSecondaryIndexes.map(index => candidateOf(index, 'LSI')),
    ...GlobalSecondaryIndexes.map(index => candidateOf(index, 'GSI')),
  ];
}

/**
 * Serves both sorts of index; `kind` alone tells them apart afterwards.
 */
function candidateOf(index: LocalSecondaryIndexDescription, kind: 'LSI' | 'GSI'): KeySchemaCandidate {
  return {
    name: index.IndexName,
    kind,
    ...keysOf(index.KeySchema),
    projection: index.Projection?.ProjectionType,
    itemCount: index.ItemCount,
    sizeBytes: index.IndexSizeBytes,
  };
}

function keysOf(schema: readonly KeySchemaElement[]): Pick<KeySchemaCandidate, 'partitionKey' | 'sortKey'> {
  const find = (type: string) => schema.find(({ KeyType }) => KeyType === type)?.AttributeName;
  // Without a HASH element the partition key is an empty string, which callers must treat as
  // matching no condition; a missing sort key stays undefined.
  return { partitionKey: find('HASH') ?? '', sortKey: find('RANGE') };
}

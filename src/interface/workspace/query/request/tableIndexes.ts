import type { KeySchemaElement, LocalSecondaryIndexDescription } from '../../../../shared/protocol/tables';
import type { TabRecord } from '../../../state/tabs';
import type { QueryIndex } from '../../types';

/** Stands for the table's own key in the list of indexes. */
export const TABLE_KEY = 'table';

/** The table's own key, then the global, then the local indexes; empty until the table is described. */
export function tableIndexes({ schema }: Pick<TabRecord, 'schema'>): QueryIndex[] {
  if (!schema) return [];
  const { KeySchema, GlobalSecondaryIndexes = [], LocalSecondaryIndexes = [] } = schema;
  const secondary = [...GlobalSecondaryIndexes, ...LocalSecondaryIndexes].map(index => ({
    // Only what never changes: the rest would make equal queries look different.
    IndexName: index.IndexName,
    KeySchema: index.KeySchema,
    ...heldAttributes(index, KeySchema),
  }));
  return [{ IndexName: TABLE_KEY, KeySchema }, ...secondary];
}

function heldAttributes(
  { KeySchema, Projection }: LocalSecondaryIndexDescription,
  tableKey: readonly KeySchemaElement[],
): Pick<QueryIndex, 'attributes'> {
  const { ProjectionType = 'ALL', NonKeyAttributes = [] } = Projection ?? {};
  if (ProjectionType === 'ALL') return {};
  return { attributes: [...[...tableKey, ...KeySchema].map(key => key.AttributeName), ...NonKeyAttributes] };
}

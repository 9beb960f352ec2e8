import type { TabRecord } from '../../../state/tabs';
import type { QueryIndex } from '../../types';

/** Stands for the table's own key in the list of indexes. */
export const TABLE_KEY = 'table';

/** The table's own key, then the global, then the local indexes; empty until the table is described. */
export function tableIndexes({ schema }: Pick<TabRecord, 'schema'>): QueryIndex[] {
  if (!schema) return [];
  const { KeySchema, GlobalSecondaryIndexes = [], LocalSecondaryIndexes = [] } = schema;
  return [{ IndexName: TABLE_KEY, KeySchema }, ...GlobalSecondaryIndexes, ...LocalSecondaryIndexes].map(
    // Only what never changes: the rest would make equal queries look different.
    ({ IndexName, KeySchema }) => ({ IndexName, KeySchema }),
  );
}

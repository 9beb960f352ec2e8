import type { TableDescription } from '../../../shared/protocol/tables';

export type ExplainedTable = Pick<
  TableDescription,
  'KeySchema' | 'ItemCount' | 'TableSizeBytes' | 'LocalSecondaryIndexes' | 'GlobalSecondaryIndexes'
>;

export interface ExplainRequest {
  keyConditionExpression?: string | undefined;
  filterExpression?: string | undefined;
  expressionAttributeNames?: Readonly<Record<string, string>> | undefined;
  indexName?: string | undefined;
}

/** The keys of a table or of one of its indexes: what a key condition may fit. */
export interface KeySchemaCandidate {
  /** "table" for the table itself. */
  name: string;
  kind: 'table' | 'LSI' | 'GSI';
  partitionKey: string;
  sortKey?: string | undefined;
  projection?: string | undefined;
  itemCount?: number | undefined;
  sizeBytes?: number | undefined;
}

/** The attributes that a key condition constrains, and the terms that it cannot have. */
export interface KeyConditionParts {
  equality: string[];
  range: string[];
  unparsed: string[];
}

export interface QueryExplanation {
  operation: 'Query' | 'Scan';
  /** Null for the table itself. */
  index: string | null;
  indexKind?: KeySchemaCandidate['kind'];
  reason: string;
  keyCondition?: KeyConditionParts;
  costNote: string;
  warnings: string[];
  tableStats: { itemCount: number; tableSizeBytes: number; isLarge: boolean };
  candidates: KeySchemaCandidate[];
}

/** The part that depends on how the request would be served. */
export type Explanation = Pick<QueryExplanation, 'operation' | 'index' | 'indexKind' | 'reason' | 'costNote'>;

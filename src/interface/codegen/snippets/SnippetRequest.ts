import type { LosslessValue } from '../../../shared/values';

/** What the user reads from a table, for a program that does the same. */
export interface SnippetRequest {
  method: 'query' | 'scan';
  profile: string;
  region: string;
  /** Of a database with an address of its own. */
  endpoint?: string | undefined;
  tableName: string;
  indexName?: string | undefined;
  keyConditionExpression?: string | undefined;
  filterExpression?: string | undefined;
  /** By their placeholders. */
  expressionAttributeNames?: Readonly<Record<string, string>> | undefined;
  expressionAttributeValues?: Readonly<Record<string, LosslessValue>> | undefined;
  /** The last items of the index come first. */
  isDescending?: boolean | undefined;
}

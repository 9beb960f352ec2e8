/*
 * Merges the `queries` record of a schema into a list of access patterns, matching them by name.
 * Patterns stay in their places, and queries with new names are added at the end. Members that are
 * not records are skipped.
 */
import { isRecord } from '../../../../shared/values/isRecord';
import { type AccessPattern, newFilterExpression } from '../../model';
import { operatorOfWord } from '../operatorWords';
import { type FileRecord, recordAt, recordsAt, textAt } from './looseValues';

/** Adds the queries of a schema to the access patterns, where those of the same name take them over. */
export function mergeSchemaQueries(patterns: readonly AccessPattern[], schema: FileRecord): readonly AccessPattern[] {
  const merged = new Map(patterns.map(pattern => [pattern.name, pattern]));
  for (const [name, query] of Object.entries(recordAt(schema, 'queries'))) {
    // If the query has no description, that of the earlier pattern stays, because `patternOf` then
    // leaves the field out. The fields it does set, defaults such as "Query" included, replace the
    // old ones.
    if (isRecord(query)) merged.set(name, { ...merged.get(name), ...patternOf(name, query) });
  }
  return [...merged.values()];
}

function patternOf(name: string, query: FileRecord): AccessPattern {
  const description = textAt(query, 'description');
  return {
    name,
    ...(description && { description }),
    operation: textAt(query, 'type') ?? 'Query',
    currentIndex: textAt(query, 'index') ?? 'primary',
    pkValue: plainText(query.hash),
    skOperator: operatorOfWord(query.operation),
    skValue: plainText(query.sort),
    filterExpressions: recordsAt(query, 'filters').map(filter =>
      newFilterExpression({
        attributeName: plainText(filter.field),
        attributeValue: plainText(filter.value),
        operator: operatorOfWord(filter.operation),
      }),
    ),
  };
}

function plainText(value: unknown): string {
  // Zero and false are kept as "0" and "false".
  return value === undefined || value === null ? '' : String(value);
}

/*
 * Checks the text that tells how rows without brackets are read: AND binds first, and each OR
 * opens a new alternative.
 */
import { expect, test } from 'vitest';
import { newFilterExpression } from '../../query/state/newFilterExpression';
import type { FilterExpression } from '../../types';
import { combinedFilters } from './combinedFilters';

/**
 * `logicalEvaluation` joins a row to the one before it, so that of the first row has no effect.
 */
const filter = (
  attributeName: string,
  logicalEvaluation: 'AND' | 'OR' = 'AND',
  fields: Partial<FilterExpression> = {},
) => newFilterExpression({ attributeName, attributeValue: '1', logicalEvaluation, ...fields });

// Key rows stay out of the grouping and come first. Undefined is expected where there is only one
// alternative, where each has a single filter, or where brackets are set.
test.each<[string | undefined, FilterExpression[]]>([
  ['a = 1 OR (b = 1 AND c = 1)', [filter('a'), filter('b', 'OR'), filter('c')]],
  ['(a = 1 AND b Exists) OR c = 1', [filter('a', 'OR'), filter('b', 'AND', { operator: 'Exists' }), filter('c', 'OR')]],
  [
    'a Between 1 and 5 OR (b = 1 AND c = 1)',
    [filter('a', 'AND', { operator: 'Between', attributeValueTo: '5' }), filter('b', 'OR'), filter('c')],
  ],
  [
    'k = 1 AND (a = 1 OR (b = 1 AND c = 1))',
    [filter('k', 'AND', { queryIndexName: 'table' }), filter('a'), filter('b', 'OR'), filter('c')],
  ],
  [undefined, [filter('a'), filter('b', 'OR'), filter('c', 'OR')]],
  [undefined, [filter('a'), filter('b'), filter('')]],
  [undefined, [filter('a', 'AND', { groupStart: true }), filter('b', 'OR', { groupEnd: true }), filter('c')]],
])('filters without brackets are read as %s', (text, rows) => {
  expect(combinedFilters(rows)).toBe(text);
});

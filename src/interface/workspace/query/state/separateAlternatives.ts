import type { FilterExpression } from '../../types';
import { isKeyRow } from '../keyFilters';
import { checkFilterGroups } from '../request/filterExpression';

/** Tells the user why filters cannot be separated. */
export const TOO_MANY_GROUPS =
  'These filters would need a group around their groups. Use fewer "(" and ")" markers first.';

/**
 * The same condition in a form that every further row joins as a whole, and that no index is needed for:
 * rows of the key come first, and alternatives stand in one group behind them. Nothing when groups that are there stand in the way.
 */
export function separateAlternatives(rows: readonly FilterExpression[]): FilterExpression[] | undefined {
  const others = rows.filter(row => !isKeyRow(row) && row.attributeName !== '');
  if (!hasAlternatives(others)) {
    // The first one may say "OR" where the user did not see it.
    return rows.map(row => (row === others[0] ? { ...row, logicalEvaluation: 'AND' } : row));
  }
  // Groups without an "OR" say nothing, as "AND" joins first: the new group takes their place.
  if (!checkFilterGroups(others).balanced || groupDepthsOfAlternatives(others).some(depth => depth > 0))
    return undefined;
  const grouped = others.map((row, position) => ({
    ...row,
    logicalEvaluation: position === 0 ? ('AND' as const) : row.logicalEvaluation,
    groupStart: position === 0,
    groupEnd: position === others.length - 1,
  }));
  const separated = [...rows.filter(isKeyRow), ...grouped, ...rows.filter(row => row.attributeName === '')];
  // Rows stand in the order of their creation.
  return separated.map((row, position) => ({ ...row, createdAt: rows[position]!.createdAt }));
}

/** Whether an "OR" outside all groups joins some of the rows. */
export function hasAlternatives(rows: readonly FilterExpression[]): boolean {
  return groupDepthsOfAlternatives(rows).includes(0);
}

/** In how many groups each "OR" stands. */
function groupDepthsOfAlternatives(rows: readonly FilterExpression[]): number[] {
  let depth = 0;
  return rows.flatMap(({ logicalEvaluation, groupStart, groupEnd }, position) => {
    const outside = depth;
    depth += Number(groupStart ?? false) - Number(groupEnd ?? false);
    return position > 0 && logicalEvaluation === 'OR' ? [outside] : [];
  });
}

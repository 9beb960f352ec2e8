import {
  type AccessPattern,
  cellOf,
  cellText,
  type DesignerIndex,
  type DesignerQuery,
  type DesignerRow,
  rowMatchesAllFilters,
  sortKeyCondition,
  sortRowsBy,
} from '../model';

interface ShownRows {
  data: readonly DesignerRow[];
  /** The selected one, whatever index the query names. */
  index: DesignerIndex;
  /** Nothing outside query mode. */
  query?: DesignerQuery | undefined;
  /** Marked among all rows, unless the query selects some. */
  highlighted?: AccessPattern | undefined;
}

/** The items that the grid shows, sorted by partition. */
export function visibleDesignerRows({ data, index, query, highlighted }: ShownRows): readonly DesignerRow[] {
  const { hash } = index;
  if (query && query.pkValue !== '') return sortRowsBy(data.filter(matcher(index, query)), hash);
  const rows = sortRowsBy(
    data.filter(row => hasKey(row, hash)),
    hash,
  );
  if (!highlighted) return rows;
  const matches = matcher(index, highlighted);
  return rows.map(row => {
    const isPartition = cellText(cellOf(row, hash)) === highlighted.pkValue;
    return isPartition ? { ...row, __highlightedPk: 'yes', ...(matches(row) && { __highlighted: 'yes' }) } : row;
  });
}

/** An item without the key of an index is not in that index. Zero and false are keys like any other. */
function hasKey(row: DesignerRow, hash: string): boolean {
  const cell = cellOf(row, hash);
  return cell !== undefined && (Boolean(cell.template) || cellText(cell) !== '');
}

function matcher({ hash, sort }: DesignerIndex, query: DesignerQuery): (row: DesignerRow) => boolean {
  const conditions = [...(sort ? [sortKeyCondition(sort, query)] : []), ...query.filterExpressions];
  return row => {
    const cell = cellOf(row, hash);
    return cell !== undefined && cellText(cell) === query.pkValue && rowMatchesAllFilters(row, conditions);
  };
}

import { useMemo, useState } from 'react';
import { type Item, ownMember } from '../../../../shared/values';
import type { GridSort } from '../../../ui';
import { compareCellValues } from './compareCellValues';

export type ItemComparison = (a: Item, b: Item) => number;

/** The order that the user wants the rows in. Without one there is no comparison. */
export function useColumnSorting() {
  const [sortingOrder, setSortingOrder] = useState<GridSort>();
  const sorting = useMemo(() => sortingOrder && comparisonOf(sortingOrder), [sortingOrder]);
  return { sortingOrder, setSortingOrder, sorting };
}

/** Items that lack the value stand last in both directions. */
export function comparisonOf({ columnKey, direction }: GridSort): ItemComparison {
  const sign = direction === 'DESC' ? -1 : 1;
  return (a, b) => {
    const valueA = ownMember(a, columnKey) ?? null;
    const valueB = ownMember(b, columnKey) ?? null;
    if (valueA === null || valueB === null) return Number(valueA === null) - Number(valueB === null);
    return sign * compareCellValues(valueA, valueB);
  };
}

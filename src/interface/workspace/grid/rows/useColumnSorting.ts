import { useMemo, useState } from 'react';
import { ownMember } from '../../../../shared/values';
import type { ItemList } from '../../../state/tabs';
import type { GridSort } from '../../../ui';
import { compareCellValues } from './compareCellValues';
import { type ItemComparison, RowSorter, type SortedTab, type WaitingChanges } from './RowSorter';

/**
 * The items in the order that the user wants, and that order. Without one they stay as they are. With the tab that
 * holds them, those that are written keep their places.
 */
export function useColumnSorting(items: ItemList, tab?: SortedTab, waiting?: WaitingChanges) {
  const [sorter] = useState(() => new RowSorter());
  const [sortingOrder, setSortingOrder] = useState<GridSort>();
  const sorting = useMemo(() => sortingOrder && comparisonOf(sortingOrder), [sortingOrder]);
  return { sorted: sorter.sort(items, sorting, tab, waiting), sortingOrder, setSortingOrder };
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

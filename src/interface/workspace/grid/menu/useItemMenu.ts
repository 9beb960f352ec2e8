import { type MouseEvent, useState } from 'react';
import { displayValue, type Item, valueAtPath } from '../../../../shared/values';
import { notifyError, notifySuccess } from '../../../state/Notifications';
import type { GridHit, MenuEntry } from '../../../ui';
import { copyText } from '../../editor/copyText';
import { plainItemOf } from '../../paths/plainItemOf';
import { operatorsForType } from '../../query/operators';
import type { ItemColumn } from '../columns/ItemColumn';
import { filterTypeOf } from '../filter/filterRowFor';
import type { ValueFilters } from '../filter/useValueFilters';
import type { RowSelection } from '../rows/useRowSelection';
import { type ItemMenuActions, itemMenu } from './itemMenu';

/** The row that the menu was opened on, whatever takes its place since, and perhaps the cell. */
export interface MenuTarget {
  row: Item;
  column?: ItemColumn | undefined;
}

interface ItemMenuOptions {
  columns: readonly ItemColumn[];
  filters: ValueFilters;
  selection: RowSelection;
  actionsFor: (target: Item) => ItemMenuActions;
}

/** The menu of a row. */
export function useItemMenu({ columns, filters, selection, actionsFor }: ItemMenuOptions) {
  const [target, setTarget] = useState<MenuTarget>();

  function openAt(hit: GridHit<Item> | undefined, event: MouseEvent): void {
    setTarget(hit && { row: hit.row, column: columns[hit.columnIndex ?? -1] });
    // Headings have no menu, not even the browser's.
    if (!hit) event.preventDefault();
    else if (!selection.selectedRows.includes(hit.rowIndex)) selection.setSelectedRows([hit.rowIndex]);
  }

  function entriesFor({ row, column }: MenuTarget): MenuEntry[] {
    const value = column && valueAtPath(plainItemOf(row), column.path);
    const type = filterTypeOf(value);
    return itemMenu(
      { ...actionsFor(row), ...(column && cellActions(column, value)) },
      {
        cell: column && { columnName: column.name, text: displayValue(value).slice(0, 40) },
        operators: type && column?.isAttribute ? operatorsForType(type) : [],
        canCompare: selection.selectedRows.length === 2,
        isModified: row.__sorvanta__operationId !== undefined,
        isMac: /Mac/.test(navigator.platform),
      },
    );
  }

  function cellActions(column: ItemColumn, value: ReturnType<typeof valueAtPath>): ItemMenuActions {
    const { path } = column;
    const stage = (exclude: boolean) => () =>
      run(() => {
        filters.addFilterFromValue(path, value, exclude);
        notifySuccess('Filter added. Press Run to fetch matching items.');
      });
    return {
      filterByValue: stage(false),
      excludeValue: stage(true),
      filterWith: operator => run(() => filters.filterAtOnce({ path, value, operator })),
      copyValue: () => void copyText(value === undefined ? '' : JSON.stringify(value, null, 2)),
    };
  }

  return {
    openAt,
    onOpenChange: (isOpen: boolean) => !isOpen && setTarget(undefined),
    entries: target ? entriesFor(target) : [],
  };
}

function run(action: () => void): void {
  try {
    action();
  } catch (error) {
    notifyError(error);
  }
}

/*
 * Keeps what the menu was opened on and works out its entries at each render while it is open.
 * openAt stores the row, the chosen rows and the list they came from; once the grid has another
 * list, current looks the same items up in it. Actions then get the rows as they read now, while
 * the cell's value comes from the row as it was on opening. Closing clears the target, and with it
 * the entries.
 */
import { type MouseEvent, useMemo, useState } from 'react';
import { displayValue, type Item, type LosslessValue, valueAtPath } from '../../../../shared/values';
import { copyText } from '../../../state/copyText';
import { notifyError, notifySuccess } from '../../../state/Notifications';
import type { GridHit, MenuEntry } from '../../../ui';
import type { ShownRows } from '../../pending/rows/ShownRows';
import { operatorsForType } from '../../query/operators';
import type { ItemColumn } from '../columns/ItemColumn';
import { filterTypeOf } from '../filter/filterRowFor';
import type { ValueFilters } from '../filter/useValueFilters';
import { rowsInOrder } from '../rows/rowsInOrder';
import type { RowIdentities } from '../rows/useRowIdentities';
import type { RowSelection } from '../rows/useRowSelection';
import { type ItemMenuActions, itemMenu } from './itemMenu';
import { readAgain } from './readAgain';

/** What the menu was opened on, whatever takes its place since. */
export interface MenuTarget {
  row: Item;
  /** The row, with all others that are selected like it. */
  chosenRows: readonly Item[];
  /** The same as the user saw them: they are read again while the menu stands open. */
  seenRows: readonly Item[];
  column?: ItemColumn | undefined;
}

interface OpenedMenu extends MenuTarget {
  /** All rows at that time. */
  rows: ShownRows;
}

interface ItemMenuOptions {
  rows: ShownRows;
  identities: RowIdentities;
  columns: readonly ItemColumn[];
  filters: ValueFilters;
  selection: RowSelection;
  /**
   * Called while rendering, so it should only build the actions. Where cellActions sets the same
   * key, that one wins.
   */
  actionsFor: (target: MenuTarget) => ItemMenuActions;
}

/** The menu of a row. */
export function useItemMenu({ rows, identities, columns, filters, selection, actionsFor }: ItemMenuOptions) {
  const [target, setTarget] = useState<OpenedMenu>();

  function openAt(hit: GridHit<Item> | undefined, event: MouseEvent): void {
    if (!hit) {
      // Headings have no menu, not even the browser's.
      event.preventDefault();
      setTarget(undefined);
      return;
    }
    // Without a column the index is -1, which finds nothing in columns, so the entries for a cell
    // are left out.
    const { row, rowIndex, columnIndex = -1 } = hit;
    const isSelected = selection.selectedRows.includes(rowIndex);
    // With rows 2 and 5 selected, opening on 5 keeps both as chosen, while opening on 3 selects
    // and chooses 3 alone. The selection read here is still that of this render, hence the
    // separate [row] below.
    if (!isSelected) selection.setSelectedRows([rowIndex]);
    const chosenRows = isSelected ? rowsInOrder(rows, selection.selectedRows) : [row];
    setTarget({ row, chosenRows, seenRows: chosenRows, column: columns[columnIndex], rows });
  }

  // The rows may be read again while the menu stands open. A value counts as the user has seen it.
  const current = useMemo(() => {
    if (!target || target.rows === rows) return target;
    // The opened row goes first so that one search serves both. readAgain keeps length and order,
    // so the rest lines up with chosenRows. seenRows is left as it was.
    const [row = target.row, ...chosenRows] = readAgain([target.row, ...target.chosenRows], rows, identities);
    return { ...target, row, chosenRows };
  }, [target, rows, identities]);

  // The target holds the rows as they read now, seen is the opened row as the user saw it. Filters
  // and copying use the seen value, even if the item has changed since.
  function entriesFor(target: MenuTarget, seen: Item): MenuEntry[] {
    const { chosenRows, column } = target;
    const value = column && valueAtPath(seen, column.path);
    const type = filterTypeOf(value);
    // The text is cut to 40 characters for the label only; the filter gets the whole value.
    return itemMenu(
      { ...actionsFor(target), ...(column && cellActions(column, value)) },
      {
        cell: column && { columnName: column.name, text: displayValue(value).slice(0, 40) },
        operators: type && column?.isAttribute ? operatorsForType(type) : [],
        canCompare: chosenRows.length === 2,
        modifiedCount: chosenRows.filter(chosen => rows.changeOf(chosen) !== undefined).length,
      },
    );
  }

  function cellActions(column: ItemColumn, value: ReturnType<typeof valueAtPath>): ItemMenuActions {
    const { path } = column;
    // Gives a handler for either direction. If adding the filter throws, run reports the error and
    // the success notice is skipped.
    const stage = (exclude: boolean) => () =>
      run(() => {
        filters.addFilterFromValue(path, value, exclude);
        notifySuccess('Filter added. The rows follow it once you run the query.');
      });
    return {
      filterByValue: stage(false),
      excludeValue: stage(true),
      filterWith: operator => run(() => filters.filterAtOnce({ path, value, operator })),
      copyValue: value === undefined ? undefined : () => copyValue(value),
    };
  }

  return {
    openAt,
    // Opening is left to openAt, which knows the hit; only closing matters here.
    onOpenChange: (isOpen: boolean) => !isOpen && setTarget(undefined),
    entries: target && current ? entriesFor(current, target.row) : [],
  };
}

/**
 * Catches what the action throws while it runs. A promise started inside has to deal with its own
 * failure.
 */
function run(action: () => void): void {
  try {
    action();
  } catch (error) {
    notifyError(error);
  }
}

function copyValue(value: LosslessValue): void {
  // A string is also passed without JSON quotes: for the text abc, json has quotes around it and
  // the last argument is plain abc.
  const json = JSON.stringify(value, null, 2);
  void copyText(json, undefined, typeof value === 'string' ? value : json);
}

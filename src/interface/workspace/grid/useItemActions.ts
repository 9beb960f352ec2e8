import { displayValue, type Item, valueAtPath } from '../../../shared/values';
import { notifyError, notifyWarning } from '../../state/Notifications';
import { keyAttributeNames, type TabRecord } from '../../state/tabs';
import type { GridRows } from '../../ui';
import { copyText } from '../editor/copyText';
import { plainItemOf } from '../paths/plainItemOf';
import type { UpdatesManager } from '../types';
import type { ItemColumn } from './columns/ItemColumn';
import type { ItemMenuActions } from './menu/itemMenu';
import { newItemText } from './menu/newItemText';
import { rowsInOrder } from './rows/rowsInOrder';
import type { RowSelection } from './rows/useRowSelection';

interface ItemActionsOptions {
  tab: TabRecord;
  rows: GridRows<Item>;
  selection: RowSelection;
  /** Why nothing can be written to the rows. */
  readOnlyReason: string | undefined;
  updatesManager: UpdatesManager;
  /** Opens the item editor on JSON text. */
  onEdit: (item: string, isAdding?: boolean) => void;
  onEditInNewWindow: ((item: string) => void) | undefined;
}

/** What can be done with whole rows. */
export function useItemActions(options: ItemActionsOptions) {
  const { tab, rows, selection, readOnlyReason, updatesManager, onEdit, onEditInNewWindow } = options;
  const { selectedRows, setSelectedRows } = selection;

  /** The selected rows as they are shown, or else the one that is meant. */
  function chosenRows(target?: Item): Item[] {
    return selectedRows.length > 0 || !target ? rowsInOrder(rows, selectedRows) : [target];
  }

  function editAsText(row: Item, edit: (text: string) => void): void {
    try {
      edit(JSON.stringify(plainItemOf(row), null, 2));
    } catch (error) {
      notifyError(`This item cannot be edited: ${error instanceof Error ? error.message : error}`);
    }
  }
  const edit = (row: Item) => editAsText(row, onEdit);

  function copyRows(target?: Item): void {
    void copyText(JSON.stringify(chosenRows(target).map(plainItemOf), null, 2));
  }

  /** Copies the text of one cell as it reads, or all rows once several are selected. */
  function copy(row: Item, column: ItemColumn): void {
    if (selectedRows.length > 1) copyRows();
    else void copyText(displayValue(valueAtPath(plainItemOf(row), column.path)));
  }

  function deleteRows(target?: Item): void {
    const deleted = chosenRows(target);
    if (deleted.length === 0) return;
    if (readOnlyReason) notifyWarning(readOnlyReason);
    else if (updatesManager.deleteRows(tab.tablePath, deleted).some(Boolean)) setSelectedRows([]);
  }

  function menuActionsFor(row: Item): ItemMenuActions {
    return {
      editItem: () => edit(row),
      editInNewWindow: onEditInNewWindow && (() => editAsText(row, onEditInNewWindow)),
      addRow: () => onEdit(newItemText(keyAttributeNames(tab.schema)), true),
      copy: () => copyRows(row),
      deleteRows: () => deleteRows(row),
      discardChange: () => updatesManager.discardRow(tab.tablePath, row),
    };
  }

  return { chosenRows, edit, copy, deleteRows, menuActionsFor };
}

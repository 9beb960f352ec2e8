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
  /** Why the rows cannot be changed, if so. */
  whyReadOnly: (rows: readonly Item[]) => string | undefined;
  updatesManager: UpdatesManager;
  /** Opens the item editor on JSON text. */
  onEdit: (item: string, isAdding?: boolean) => void;
  onEditInNewWindow: ((item: string) => void) | undefined;
}

/** What can be done with whole rows. */
export function useItemActions(options: ItemActionsOptions) {
  const { tab, rows, selection, whyReadOnly, updatesManager, onEdit, onEditInNewWindow } = options;
  const { selectedRows, setSelectedRows } = selection;

  function editAsText(row: Item, edit: (text: string) => void): void {
    try {
      edit(JSON.stringify(plainItemOf(row), null, 2));
    } catch (error) {
      notifyError(`This item cannot be edited: ${error instanceof Error ? error.message : error}`);
    }
  }
  const edit = (row: Item) => editAsText(row, onEdit);

  function copyRows(copied: readonly Item[]): void {
    void copyText(JSON.stringify(copied.map(plainItemOf), null, 2));
  }

  /** Copies the text of one cell as it reads, or all rows once several are selected. */
  function copy(row: Item, column: ItemColumn): void {
    if (selectedRows.length > 1) copyRows(rowsInOrder(rows, selectedRows));
    else void copyText(displayValue(valueAtPath(plainItemOf(row), column.path)));
  }

  function deleteRows(deleted: readonly Item[]): void {
    if (deleted.length === 0) return;
    const problem = whyReadOnly(deleted);
    if (problem) notifyWarning(problem);
    else if (updatesManager.deleteRows(tab.tablePath, deleted).some(Boolean)) setSelectedRows([]);
  }

  function menuActionsFor(row: Item, chosenRows: readonly Item[]): ItemMenuActions {
    return {
      editItem: () => edit(row),
      editInNewWindow: onEditInNewWindow && (() => editAsText(row, onEditInNewWindow)),
      addRow: () => onEdit(newItemText(keyAttributeNames(tab.schema)), true),
      copy: () => copyRows(chosenRows),
      deleteRows: () => deleteRows(chosenRows),
      discardChange: () => updatesManager.discardRow(tab.tablePath, row),
    };
  }

  const deleteSelected = () => deleteRows(rowsInOrder(rows, selectedRows));

  return { edit, copy, deleteSelected, menuActionsFor };
}

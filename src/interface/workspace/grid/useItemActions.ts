/*
 * Offers editing, copying, deleting and discarding for whole rows, to the keyboard and the item
 * menu alike. Selected rows are looked up by index when an action runs, while the menu brings its
 * own rows. Both ways of deleting end in `deleteRows`, which holds the checks that can refuse it.
 */
import { displayValue, type Item, valueAtPath } from '../../../shared/values';
import { copyText } from '../../state/copyText';
import { notifyInfo, notifySuccess, notifyWarning } from '../../state/Notifications';
import type { TabRecord } from '../../state/tabs';
import type { EditItem } from '../data/useEditedItem';
import { openRow } from '../pending/openRow';
import type { ShownRows } from '../pending/rows/ShownRows';
import { rowSourceOf } from '../rowSource';
import type { UpdatesManager } from '../types';
import type { ItemColumn } from './columns/ItemColumn';
import type { ItemMenuActions } from './menu/itemMenu';
import type { MenuTarget } from './menu/useItemMenu';
import { rowsInOrder } from './rows/rowsInOrder';
import type { RowSelection } from './rows/useRowSelection';
import { isAwaitingOtherRows } from './rows/wantedRowsOf';

const OTHER_ROWS =
  'Nothing was deleted: the rows were still those of the query before. Choose again among those of the new one.';

interface ItemActionsOptions {
  tab: TabRecord;
  rows: ShownRows;
  selection: RowSelection;
  /** Absent when the rows can be changed. */
  whyReadOnly: string | undefined;
  /** The rows are the output of the terminal. */
  isTerminalVisible?: boolean;
  updatesManager: UpdatesManager;
  onEdit: EditItem;
  onEditInNewWindow: EditItem | undefined;
}

/** What can be done with whole rows. */
export function useItemActions(options: ItemActionsOptions) {
  const { tab, rows, selection, whyReadOnly, updatesManager, onEdit, onEditInNewWindow } = options;
  const { selectedRows, setSelectedRows } = selection;

  // The editor gets the row that `openRow` gives back, which need not be the shown one. When it
  // gives nothing, no editor opens.
  function edit(shown: Item, open = onEdit): void {
    const start = openRow(tab, rows, shown);
    if (start) open(JSON.stringify(start.row, null, 2), start.opened);
  }

  function copyRows(copied: readonly Item[]): void {
    // Terminal output is not read from the tab's row source, so the note about missing attributes
    // would not apply to it.
    const isPartial = !options.isTerminalVisible && !rowSourceOf(tab).complete;
    const note = isPartial ? ' These rows hold only some attributes of their items.' : '';
    void copyText(JSON.stringify(copied, null, 2), () => notifySuccess(`Copied to clipboard!${note}`));
  }

  /** Copies the text of one cell as it reads, or all rows once several are selected. */
  function copy(row: Item, column: ItemColumn): void {
    if (selectedRows.length > 1) {
      // Rows selected as 4, then 1, are copied as 1, 4, as they stand in the grid.
      copyRows(rowsInOrder(rows, selectedRows));
      return;
    }
    const value = valueAtPath(row, column.path);
    // Only a missing value ends here; a stored null goes on and is copied as its display text.
    if (value === undefined) {
      notifyInfo('Nothing was copied: this cell shows no value.');
      return;
    }
    void copyText(displayValue(value));
  }

  // An empty list returns before the checks, so pressing the key with nothing selected warns of
  // nothing. Being read-only is reported ahead of rows that are still awaited. The selection is
  // cleared once at least one row was accepted, and stays when none was.
  function deleteRows(deleted: readonly Item[]): void {
    if (deleted.length === 0) return;
    if (whyReadOnly) notifyWarning(whyReadOnly);
    else if (isAwaitingOtherRows(tab)) notifyWarning(OTHER_ROWS);
    else if (updatesManager.deleteRows(tab.tablePath, deleted).some(Boolean)) setSelectedRows([]);
  }

  // Copying and discarding take `chosenRows`, but deleting takes `seenRows`: the two lists must
  // not be swapped.
  function menuActionsFor({ row, chosenRows, seenRows }: MenuTarget): ItemMenuActions {
    const { partialAttributes } = rowSourceOf(tab);
    return {
      editItem: () => edit(row),
      // That window would write to the tab's own table, and to attributes of which it has only a part.
      editInNewWindow:
        whyReadOnly || partialAttributes.length > 0 || !onEditInNewWindow
          ? undefined
          : () => edit(row, onEditInNewWindow),
      copy: () => copyRows(chosenRows),
      deleteRows: () => deleteRows(seenRows),
      discardChanges: () => {
        // Filtered before the loop, because each call is told whether several rows are discarded
        // together. Of three chosen rows with one changed, a single call is made, with `false`.
        const changed = chosenRows.filter(chosen => rows.changeOf(chosen) !== undefined);
        for (const chosen of changed) updatesManager.discardRow(tab.tablePath, chosen, changed.length > 1);
      },
    };
  }

  const deleteSelected = () => deleteRows(rowsInOrder(rows, selectedRows));

  return { edit, copy, deleteSelected, menuActionsFor };
}

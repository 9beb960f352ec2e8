/*
 * Offers the rows of a tab for saving, by menu entries, by the menu of a row and by two commands.
 * Every way ends in a function of useSaveResults, which gets the items and a note on what the file
 * lacks. The note is put together from up to three sentences, depending on partial rows, unsaved
 * changes and items that were not loaded.
 */
import type { Item } from '../../../shared/values';
import { platform } from '../../platform';
import { notifyInfo } from '../../state/Notifications';
import { type TabRecord, TabsContext } from '../../state/tabs';
import { useSaveResults } from '../../state/useSaveResults';
import type { MenuEntry } from '../../ui';
import { useStoreSelector } from '../../utils/createReducerContext';
import { useCommand } from '../../utils/useCommand';
import type { ItemMenuActions } from '../grid/menu/itemMenu';
import { rowsInOrder } from '../grid/rows/rowsInOrder';
import type { ShownRows } from '../pending/rows/ShownRows';
import { takeRemainingRows } from '../pending/rows/takeRemainingRows';
import { rowSourceOf } from '../rowSource';
import { useHasMoreRows } from './useHasMoreRows';

type SaveItems = (items: readonly Item[], note?: string) => Promise<void>;

const PARTIAL_ROWS = 'These rows hold only some attributes of their items, and so does the file.';
const UNSAVED = 'The file has changes that were not saved yet.';
const MORE_ITEMS = 'There may be more items in the table, which were not loaded.';

interface RowExportsOptions {
  tab: TabRecord;
  rows: ShownRows;
  selectedRows: readonly number[];
  /** The rows are no items of the table, but what a script made of them. */
  isOutput: boolean;
}

interface RowExports {
  /** For the menu under the items. */
  entries: MenuEntry[];
  /** For the menu of a row. */
  actionsFor: (chosenRows: readonly Item[]) => ItemMenuActions;
}

/** Saves rows to files as the table will hold them once everything is saved. */
export function useRowExports({ tab, rows, selectedRows, isOutput }: RowExportsOptions): RowExports {
  // The commands do nothing unless this tab is selected, so a tab in the background does not save
  // its rows as well.
  const isSelected = useStoreSelector(TabsContext, state => state.selectedTabKey === tab.key);
  const save = useSaveResults(platform.channelClient);

  const hasMore = useHasMoreRows(tab);
  // The output of a script gets neither of these two notes, as its rows are no items of the table.
  const noteOfRows = !isOutput && !rowSourceOf(tab).complete ? PARTIAL_ROWS : '';
  // Only saving everything warns of items that were not loaded; chosen rows are complete as a
  // choice.
  const noteOfAll = !isOutput && hasMore ? `${noteOfRows} ${MORE_ITEMS}`.trimStart() : noteOfRows;

  // One changed row among those chosen is enough for the sentence about unsaved changes.
  const withChanges = (chosenRows: Iterable<Item>, note: string) =>
    Array.from(chosenRows).some(row => rows.changeOf(row)) ? `${UNSAVED} ${note}`.trimEnd() : note;
  // The note is worked out from the chosen rows, while the file gets the items that
  // takeRemainingRows hands over.
  const saveRows = (chosenRows: readonly Item[], saveItems: SaveItems) =>
    takeRemainingRows(rows, chosenRows, items => void saveItems(items, withChanges(chosenRows, noteOfRows)));
  const saveSelected = (saveItems: SaveItems) => saveRows(rowsInOrder(rows, selectedRows), saveItems);
  const saveAll = (saveItems: SaveItems) => void saveItems(rows.remainingOf(rows), withChanges(rows, noteOfAll));
  // For the commands a selection comes first, and without one they save all rows.
  const saveSelectedOrAll = selectedRows.length > 0 ? saveSelected : saveAll;

  useCommand('UI/SAVE_AS/CSV', () => isSelected && saveSelectedOrAll(save.saveAsCSV));
  useCommand('UI/SAVE_AS/JSON', () => isSelected && saveSelectedOrAll(save.saveAsJSON));

  return {
    entries: [
      {
        label: 'Selection to file',
        onSelect: () =>
          selectedRows.length > 0 ? saveSelected(save.saveAsCSVorJSON) : notifyInfo('Please select records first'),
      },
      { label: 'Current Results to file', onSelect: () => saveAll(save.saveAsCSVorJSON) },
    ],
    actionsFor: chosenRows => ({
      exportAsCSV: () => saveRows(chosenRows, save.saveAsCSV),
      exportAsJSON: () => saveRows(chosenRows, save.saveAsJSON),
    }),
  };
}

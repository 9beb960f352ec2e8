import type { Item } from '../../../shared/values';
import { platform } from '../../platform';
import { notifyInfo } from '../../state/Notifications';
import { type TabRecord, TabsContext } from '../../state/tabs';
import { useSaveResults } from '../../state/useSaveResults';
import type { GridRows, MenuEntry } from '../../ui';
import { useStoreSelector } from '../../utils/createReducerContext';
import { useCommand } from '../../utils/useCommand';
import type { ItemMenuActions } from '../grid/menu/itemMenu';
import { rowsInOrder } from '../grid/rows/rowsInOrder';
import { hasMoreItems } from './hasMoreItems';

interface RowExports {
  /** For the menu under the items. */
  entries: MenuEntry[];
  /** For the menu of a row. */
  actionsFor: (chosenRows: readonly Item[]) => ItemMenuActions;
}

/** Saves rows to files as they are shown, unsaved changes included. */
export function useRowExports(tab: TabRecord, rows: GridRows<Item>, selectedRows: readonly number[]): RowExports {
  const isSelected = useStoreSelector(TabsContext, state => state.selectedTabKey === tab.key);
  const save = useSaveResults(platform.channelClient);

  const chosenItems = () => rowsInOrder(rows, selectedRows);
  const allItems = () => Array.from({ length: rows.length }, (_, index) => rows.at(index)!);
  const hasMore = tab.isStreaming || hasMoreItems(tab);
  const noteOfAll = hasMore ? 'There are more items in the table, which were not loaded.' : undefined;
  const chosenOrAll = () =>
    selectedRows.length > 0 ? ([chosenItems(), undefined] as const) : ([allItems(), noteOfAll] as const);

  useCommand('UI/SAVE_AS/CSV', () => isSelected && void save.saveAsCSV(...chosenOrAll()));
  useCommand('UI/SAVE_AS/JSON', () => isSelected && void save.saveAsJSON(...chosenOrAll()));

  return {
    entries: [
      {
        label: 'Selection to file',
        onSelect: () =>
          selectedRows.length > 0
            ? void save.saveAsCSVorJSON(chosenItems())
            : notifyInfo('Please select records first'),
      },
      { label: 'Current Results to file', onSelect: () => void save.saveAsCSVorJSON(allItems(), noteOfAll) },
    ],
    actionsFor: chosenRows => ({
      exportAsCSV: () => void save.saveAsCSV(chosenRows),
      exportAsJSON: () => void save.saveAsJSON(chosenRows),
    }),
  };
}

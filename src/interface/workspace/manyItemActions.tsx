import type { Item } from '../../shared/values';
import { openDialog } from '../state/dialogs';
import type { TabRecord } from '../state/tabs';
import { BulkEditModal } from './bulk/BulkEditModal';
import { CopyToTableModal } from './copy/CopyToTableModal';
import type { ItemMenuActions } from './grid/menu/itemMenu';
import type { ShownRows } from './pending/rows/ShownRows';
import { takeRemainingRows } from './pending/rows/takeRemainingRows';

/** What the menu of a row offers for many items at once. */
export function manyItemActions(tab: TabRecord, shown: ShownRows, chosenRows: readonly Item[]): ItemMenuActions {
  return {
    copyToTable: () =>
      takeRemainingRows(shown, chosenRows, items =>
        openDialog(control => (
          <CopyToTableModal {...control} tab={tab} rows={items} changed={items.filter(row => shown.changeOf(row))} />
        )),
      ),
    editSelected: () =>
      takeRemainingRows(shown, chosenRows, items =>
        openDialog(control => <BulkEditModal {...control} tab={tab} scope="selected" items={items} />),
      ),
    // Until the first rows of a request come, those of the one before are shown: nobody could see what matches.
    ...(!tab.isDataLoading && {
      editAllMatching: () =>
        openDialog(control => <BulkEditModal {...control} tab={tab} scope="matching" items={[]} />),
    }),
  };
}

import type { Item } from '../../shared/values';
import { openDialog } from '../state/dialogs';
import type { TabRecord } from '../state/tabs';
import { BulkEditModal } from './bulk/BulkEditModal';
import { CopyToTableModal } from './copy/CopyToTableModal';
import type { ItemMenuActions } from './grid/menu/itemMenu';

/** What the menu of a row offers for many items at once. */
export function manyItemActions(tab: TabRecord, chosenRows: readonly Item[]): ItemMenuActions {
  return {
    copyToTable: () => openDialog(control => <CopyToTableModal {...control} tab={tab} items={chosenRows} />),
    editSelected: () =>
      openDialog(control => <BulkEditModal {...control} tab={tab} scope="selected" items={chosenRows} />),
    editAllMatching: () => openDialog(control => <BulkEditModal {...control} tab={tab} scope="matching" items={[]} />),
  };
}

/*
 * Builds two menu entries for exporting a whole table: one opens a dialog with the table's path
 * and size, the other moves to the section for S3.
 */
import { useContext } from 'react';
import { openDialog } from '../../state/dialogs';
import { type TabRecord, TabsContext } from '../../state/tabs';
import type { MenuEntry } from '../../ui';
import { ExportTableModal } from '../screens';

/** Ways to export all items of the tab's table, whatever the tab shows of them. */
export function useTableExports({ tablePath, schema }: TabRecord): MenuEntry[] {
  const { dispatch } = useContext(TabsContext.storeContext);
  // Before the schema is loaded the count is 0, while the bytes stay undefined.
  const { TableSizeBytes: bytes, ItemCount: itemsCount = 0 } = schema ?? {};
  return [
    {
      label: 'Whole Table to file',
      onSelect: () =>
        openDialog(control => (
          <ExportTableModal {...control} tablePath={tablePath} bytes={bytes} itemsCount={itemsCount} />
        )),
    },
    {
      label: 'Whole Table to S3',
      // Names no table: it only changes the section of the current tab.
      onSelect: () => dispatch({ type: 'CHANGE_CURRENT_TAB_SECTION', section: 'IMPORTEXPORT' }),
    },
  ];
}

/*
 * Offers two ways to import into a tab's table. The way from a file looks up the tab, asks for a
 * file and opens the wizard with both; the way from S3 only changes the section. The file import
 * is also handed out by itself, for callers that need no menu.
 */
import { useContext, useMemo } from 'react';
import { platform } from '../../platform';
import { openDialog } from '../../state/dialogs';
import { notifyError, notifyInfo } from '../../state/Notifications';
import { getSelectedTab, type TabRecord, TabsContext } from '../../state/tabs';
import type { MenuEntry } from '../../ui';
import { newRequestId } from '../../utils/newRequestId';
import type { TableImports } from '../../workspace';
import { ImportWizard } from '../screens';

/** Ways to fill the tab's table from elsewhere: the same ones for as long as the tab is there. */
export function useTableImports({ key }: TabRecord): TableImports {
  const store = useContext(TabsContext.storeContext);
  // Depends on the key and not on the record, so the result stays the same object while the tab's
  // data changes.
  return useMemo(() => {
    function fromFile(): void {
      // Looked up at the click, as the record from the time of drawing may be outdated. A tab
      // closed since then opens nothing.
      const tab = getSelectedTab(store.getState(), key);
      if (tab) void openImportFile(tab);
    }
    const fromS3 = () => store.dispatch({ type: 'CHANGE_CURRENT_TAB_SECTION', section: 'IMPORT_TABLE' });
    const entries: MenuEntry[] = [
      { label: 'Import from file', onSelect: fromFile },
      { label: 'Import from S3', onSelect: fromS3 },
    ];
    return { fromFile, entries };
  }, [store, key]);
}

async function openImportFile(tab: TabRecord): Promise<void> {
  try {
    const { filePaths } = await platform.dialog.showOpenDialog({
      properties: ['openFile'],
      filters: [{ name: 'Data Files', extensions: ['csv', 'json'] }],
    });
    // An empty list gives undefined here, which ends in the notice and opens no wizard.
    const [filePath] = filePaths;
    if (!filePath) return notifyInfo('Import aborted');
    const file = { filePath, tablePath: tab.tablePath, requestId: newRequestId('local-import') };
    openDialog(control => <ImportWizard {...control} {...file} tab={tab} />);
  } catch (error) {
    // The caller does not wait for the promise, so a failure has to be reported here.
    notifyError(error, 'Unable to open import file');
  }
}

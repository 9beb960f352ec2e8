/*
 * Supplies the handlers behind the table menu. Some dispatch to the tabs store, one copies text,
 * one clears a stored query, and the rest open the dialogs registered in `tableDialogs`. Each
 * handler gets only a table path and parses from it the profile or table name it needs.
 */
import { useContext } from 'react';
import { parseTablePath } from '../../../../shared/text/tablePath';
import { copyText } from '../../../state/copyText';
import { openDialog } from '../../../state/dialogs';
import { notifyInfo } from '../../../state/Notifications';
import { TabsContext } from '../../../state/tabs';
import { pageStorage } from '../../../utils/pageStorage';
import type { TableMenuHandlers } from './tableContextMenuItems';
import { tableDialogs } from './tableDialogs';

/** What the menu of a table does. */
export function useTableMenu(): TableMenuHandlers {
  const { dispatch } = useContext(TabsContext.storeContext);
  function openTab(tablePath: string, showSchema: boolean): void {
    dispatch({ type: 'NEW_TAB', tablePath, profileName: parseTablePath(tablePath).profileName, showSchema });
  }
  // The dialog handlers are spread first, so a handler written out here would win over a dialog of
  // the same action.
  return {
    ...dialogHandlers(),
    'open-in-new-tab': tablePath => openTab(tablePath, false),
    'open-schema': tablePath => openTab(tablePath, true),
    'copy-table-name': tablePath =>
      void copyText(parseTablePath(tablePath).tableName, () => notifyInfo('Table name copied to clipboard')),
    'reset-default-query': tablePath => pageStorage.defaultQuery.of(tablePath).remove(),
  };
}

function dialogHandlers(): TableMenuHandlers {
  return Object.fromEntries(
    Object.entries(tableDialogs).map(([action, Dialog]) => {
      // The path arrives when the entry is chosen, so one handler serves all tables.
      const open = (tablePath: string) => {
        const { tableName } = parseTablePath(tablePath);
        openDialog(control => <Dialog {...control} tableName={tableName} tablePath={tablePath} />);
      };
      return [action, open];
    }),
  );
}

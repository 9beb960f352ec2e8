import { type ReactNode, useContext, useState } from 'react';
import { copyToClipboard } from '../../../platform/safeErrors';
import { notifyError, notifyInfo } from '../../../state/Notifications';
import { parseTablePath, TabsContext } from '../../../state/tabs';
import type { TableAction, TableMenuHandlers } from './tableContextMenuItems';
import { tableDialogs } from './tableDialogs';

/** What the menu of a table does, and the dialogs that it opens. */
export function useTableMenu(): { handlers: TableMenuHandlers; dialogs: ReactNode } {
  const { dispatch } = useContext(TabsContext.storeContext);
  const [dialog, setDialog] = useState<{ action?: TableAction; tablePath: string }>({ tablePath: '' });
  const actions = Object.keys(tableDialogs) as TableAction[];

  function openTab(tablePath: string, showSchema: boolean): void {
    dispatch({ type: 'NEW_TAB', tablePath, profileName: parseTablePath(tablePath).profileName, showSchema });
  }
  const handlers: TableMenuHandlers = {
    ...Object.fromEntries(actions.map(action => [action, (tablePath: string) => setDialog({ action, tablePath })])),
    'open-in-new-tab': tablePath => openTab(tablePath, false),
    'open-schema': tablePath => openTab(tablePath, true),
    'copy-table-name': tablePath => void copyTableName(tablePath),
    'reset-default-query': tablePath => localStorage.removeItem(`DEFAULT_${tablePath}`),
  };

  const { tablePath } = dialog;
  const dialogs = actions.map(action => {
    const Dialog = tableDialogs[action];
    return (
      Dialog && (
        <Dialog
          key={action}
          tableName={parseTablePath(tablePath).tableName}
          tablePath={tablePath}
          isVisible={dialog.action === action}
          onClose={() => setDialog({ tablePath })}
        />
      )
    );
  });
  return { handlers, dialogs };
}

async function copyTableName(tablePath: string): Promise<void> {
  try {
    await copyToClipboard(parseTablePath(tablePath).tableName);
    notifyInfo('Table name copied to clipboard');
  } catch (error) {
    notifyError(error, 'The table name was not copied');
  }
}

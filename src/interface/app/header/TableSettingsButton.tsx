/*
 * Opens the settings dialog for the table of the selected tab, and draws nothing without a table
 * or a tab.
 */
import Settings2 from 'lucide-react/icons/settings-2';
import { openDialog } from '../../state/dialogs';
import { getSelectedProfile, getSelectedTab, TabsContext } from '../../state/tabs';
import { IconButton } from '../../ui';
import { useStoreSelector } from '../../utils/createReducerContext';
import { TableSettingsModal } from '../screens';

export function TableSettingsButton() {
  const tablePath = useStoreSelector(TabsContext, state => getSelectedTab(state)?.tablePath);
  const tabKey = useStoreSelector(TabsContext, state => state.selectedTabKey);
  const isSso = useStoreSelector(TabsContext, state => getSelectedProfile(state)?.sso);
  if (!tablePath || !tabKey) return null;
  // The dialog gets these values as they were when the button was drawn, so it stays with its
  // table even if another tab is selected meanwhile. Without a profile, sso counts as false.
  const table = { tablePath, tabKey, canAuthenticateWithSso: isSso ?? false };
  return (
    <IconButton
      icon={Settings2}
      label="Open table settings"
      tooltip="Table settings"
      tooltipPlacement="bottom"
      size="xs"
      aria-haspopup="dialog"
      onClick={() => openDialog(control => <TableSettingsModal {...control} {...table} />)}
    />
  );
}

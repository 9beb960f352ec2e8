import Settings2 from 'lucide-react/icons/settings-2';
import { openDialog } from '../../state/dialogs';
import { getSelectedProfile, getSelectedTab, TabsContext } from '../../state/tabs';
import { IconButton } from '../../ui';
import { useStoreSelector } from '../../utils/createReducerContext';
import { TableSettingsModal } from '../screens';

export function TableSettingsButton() {
  const tab = useStoreSelector(TabsContext, state => getSelectedTab(state));
  const isSso = useStoreSelector(TabsContext, state => getSelectedProfile(state)?.sso);
  if (!tab?.tablePath) return null;
  const table = { tablePath: tab.tablePath, tabKey: tab.key, canAuthenticateWithSso: isSso ?? false };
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

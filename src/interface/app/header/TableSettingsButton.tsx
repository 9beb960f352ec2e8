import Settings2 from 'lucide-react/icons/settings-2';
import { useState } from 'react';
import { getSelectedTab, TabsContext } from '../../state/tabs';
import { IconButton } from '../../ui';
import { useStoreSelector } from '../../utils/createReducerContext';
import { TableSettingsModal } from '../screens';

export function TableSettingsButton() {
  const tab = useStoreSelector(TabsContext, state => getSelectedTab(state));
  const isSso = useStoreSelector(
    TabsContext,
    state => state.profiles.find(({ name }) => name === getSelectedTab(state)?.profileName)?.sso,
  );
  const [isOpen, setOpen] = useState(false);
  if (!TableSettingsModal || !tab?.tablePath) return null;
  return (
    <>
      <IconButton
        icon={Settings2}
        label="Open table settings"
        tooltip="Table settings"
        tooltipPlacement="bottom"
        size="xs"
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        onClick={() => setOpen(true)}
      />
      <TableSettingsModal
        isVisible={isOpen}
        tablePath={tab.tablePath}
        tabKey={tab.key}
        canAuthenticateWithSso={isSso ?? false}
        onClose={() => setOpen(false)}
      />
    </>
  );
}

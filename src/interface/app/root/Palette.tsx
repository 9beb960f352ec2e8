import { useState } from 'react';
import { isDialogOpen } from '../../utils/isDialogOpen';
import { useIpcListener } from '../../utils/useIpcListener';
import { CommandPalette } from '../screens';

/** Opens and closes the command palette. It stays away from an open dialog, whose tab it could change. */
export function Palette() {
  const [isVisible, setVisible] = useState(false);
  useIpcListener('UI/COMMANDER', () => setVisible(!isVisible && !isDialogOpen()));
  return <CommandPalette isVisible={isVisible} close={() => setVisible(false)} />;
}

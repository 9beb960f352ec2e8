import { keysOfCommand, type UiCommand } from '../../shared/protocol/commands';
import { acceleratorLabel } from '../../shared/text/accelerators';
import { platform } from '../platform';

const isMac = () => /Mac|iPhone|iPad|iPod/.test(navigator.platform);

/** How this system writes keys such as "CmdOrCtrl+Enter" or "Alt+Click". */
export function formatShortcut(accelerator: string): string {
  return acceleratorLabel(accelerator, isMac());
}

/** The keys of a command as this system writes them; nothing when it has none here. */
export function commandShortcut(command: UiCommand): string | undefined {
  const [first] = keysOfCommand(command, { isMac: isMac(), isInTab: platform.kind === 'browser' });
  return first && formatShortcut(first);
}

import { UI_COMMANDS, type UiCommand } from '../../shared/protocol/commands';
import { acceleratorLabel } from '../../shared/text/accelerators';
import { platform } from '../platform';

/** How this system writes keys such as "CmdOrCtrl+Enter" or "Alt+Click". */
export function formatShortcut(accelerator: string): string {
  return acceleratorLabel(accelerator, /Mac|iPhone|iPad|iPod/.test(navigator.platform));
}

/** The keys of a command as this system writes them; nothing when it has none here. */
export function commandShortcut(command: UiCommand): string | undefined {
  const { keys = [], hasKeysInBrowser } = UI_COMMANDS[command];
  const [first] = platform.kind === 'desktop' || hasKeysInBrowser ? keys : [];
  return first && formatShortcut(first);
}

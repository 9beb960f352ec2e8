import { formatShortcut } from '../../utils/shortcuts';

/** The keys that run the text of an editor. */
export function executeShortcutLabel(): string {
  return formatShortcut('CmdOrCtrl+Enter');
}

import type { UiCommand } from './channels';

/** Commands whose screens are not built yet: neither menu nor palette shows them, and their keys do nothing. */
const COMING: ReadonlySet<UiCommand> = new Set<UiCommand>([
  'UI/NEW_TABLE',
  'UI/BOOKMARKS',
  'UI/HISTORY',
  'UI/DESIGNER',
  'UI/SETTINGS',
  'UI/OPEN_BOOKMARK',
]);

export function isCommandAvailable(command: UiCommand): boolean {
  return !COMING.has(command);
}

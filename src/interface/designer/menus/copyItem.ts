/*
 * Offers a menu entry that puts one item on the clipboard as indented JSON. The entry starts the
 * copying without waiting for it, so a failure is reported as a notification.
 */
import Copy from 'lucide-react/icons/copy';
import { copyToClipboard } from '../../platform/safeErrors';
import { notifyError } from '../../state/Notifications';
import type { MenuEntry } from '../../ui';
import { cellsOf, type DesignerRow } from '../model';

export function copyItemEntry(row: DesignerRow): MenuEntry {
  return { id: 'copy', label: 'Copy Item', icon: Copy, onSelect: () => void copyItemToClipboard(row) };
}

/** Copies the plain values of an item; a template gives its text. */
async function copyItemToClipboard(row: DesignerRow): Promise<void> {
  // Types and templates are dropped. A cell whose value is undefined is missing from the text, as
  // JSON.stringify leaves such members out.
  const item = Object.fromEntries(cellsOf(row).map(([name, { value }]) => [name, value]));
  try {
    await copyToClipboard(JSON.stringify(item, null, 2));
  } catch (failure) {
    notifyError(failure, 'The item was not copied');
  }
}

import type { ReactNode } from 'react';
import type { Icon } from '../icons';

/** One row of a menu, or with `type` "separator" a line between rows. */
export interface MenuEntry {
  type?: 'separator' | undefined;
  /** Needed where two labels of one list could be equal. */
  id?: string | undefined;
  label?: ReactNode;
  icon?: Icon | undefined;
  shortcut?: string | undefined;
  isDisabled?: boolean | undefined;
  /** Marks an entry that destroys something. */
  danger?: boolean | undefined;
  testId?: string | undefined;
  className?: string | undefined;
  /** Entries of a submenu; an empty list makes a plain row. */
  items?: MenuEntry[] | undefined;
  onSelect?: (() => void) | undefined;
}

export function menuEntryKey(entry: MenuEntry, index: number): string {
  if (entry.id !== undefined) return entry.id;
  if (entry.type === 'separator' || typeof entry.label !== 'string') return `menu-entry-${index}`;
  return entry.label;
}

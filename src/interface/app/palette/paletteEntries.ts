import type { UiCommand } from '../../../shared/protocol/commands';
import type { Icon } from '../../ui';

export interface PaletteEntry {
  label: string;
  subtext?: string | undefined;
  icon: Icon;
  shortcut?: string | undefined;
  /** The table was remembered, not asked for. */
  cached?: boolean | undefined;
  /** The table's region has not been listed yet. */
  pending?: boolean | undefined;
  action: PaletteAction;
}

/** What an entry does when it is chosen. */
export type PaletteAction =
  { type: 'command'; command: UiCommand } | { type: 'table'; tablePath: string } | { type: 'link'; address: string };

/** The entries whose texts contain the query. */
export function filterPaletteEntries(query: string, entries: readonly PaletteEntry[]): PaletteEntry[] {
  const sought = query.trim().toLowerCase();
  return entries.filter(({ label, subtext = '' }) =>
    [label, subtext].some(text => text.toLowerCase().includes(sought)),
  );
}

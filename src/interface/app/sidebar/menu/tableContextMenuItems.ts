/*
 * Builds the context menu of a table from two fixed lists of entries and the handlers it is given.
 * The handlers decide which entries appear, and each one shown is bound to the path of the table.
 * The order comes from the lists, not from the handlers.
 */
import Code from 'lucide-react/icons/code';
import Copy from 'lucide-react/icons/copy';
import Database from 'lucide-react/icons/database';
import Eraser from 'lucide-react/icons/eraser';
import FileSearch from 'lucide-react/icons/file-search';
import PanelsTopLeft from 'lucide-react/icons/panels-top-left';
import RotateCcw from 'lucide-react/icons/rotate-ccw';
import Trash2 from 'lucide-react/icons/trash-2';
import type { MenuEntry } from '../../../ui';

/** Everything that can be done with a whole table. */
export type TableAction =
  | 'open-in-new-tab'
  | 'open-schema'
  | 'generate-infra-code'
  | 'copy-table-name'
  | 'reset-default-query'
  | 'import-model'
  | 'backups'
  | 'truncate'
  | 'delete';

/**
 * The narrowed id lets an entry look up its own handler by key.
 */
type TableEntry = MenuEntry & { id: TableAction };

const gentleEntries: TableEntry[] = [
  { id: 'open-in-new-tab', label: 'Open in new tab', icon: PanelsTopLeft },
  { id: 'open-schema', label: 'Open schema', icon: Database },
  { id: 'generate-infra-code', label: 'Generate infrastructure code...', icon: Code },
  { id: 'copy-table-name', label: 'Copy table name', icon: Copy },
  { id: 'reset-default-query', label: 'Reset default query', icon: RotateCcw },
];

/**
 * These stand below the separator, apart from the entries above.
 */
const weightyEntries: TableEntry[] = [
  { id: 'import-model', label: 'Infer table model', icon: FileSearch },
  { id: 'backups', label: 'Backups...' },
  { id: 'truncate', label: 'Truncate', icon: Eraser, danger: true },
  { id: 'delete', label: 'Delete', icon: Trash2, danger: true },
];

/** Each is given the path of the table. An action without a handler has no entry in the menu. */
export type TableMenuHandlers = Partial<Record<TableAction, (tablePath: string) => void>>;

/** The menu of one table. Without a table there is none. */
export function tableContextMenuItems(handlers: TableMenuHandlers, tablePath: string): MenuEntry[] {
  if (!tablePath) return [];
  const entriesOf = (entries: TableEntry[]): MenuEntry[] =>
    entries.flatMap(entry => {
      const run = handlers[entry.id];
      // The entry is copied, because the lists are shared by all menus and must not keep the path
      // of one table.
      return run ? [{ ...entry, onSelect: () => run(tablePath) }] : [];
    });
  const [gentle, weighty] = [entriesOf(gentleEntries), entriesOf(weightyEntries)];
  // Handlers for just `copy-table-name` and `delete` give Copy table name, a separator and Delete;
  // without `delete` the separator goes as well.
  return weighty.length > 0 ? [...gentle, { type: 'separator' }, ...weighty] : gentle;
}

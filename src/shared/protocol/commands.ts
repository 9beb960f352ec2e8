/** What there is to know of a command beside what it does. */
export interface Command {
  /** Its name in the application menu. Without one it is not there. */
  menu?: string;
  /** Its name in the command palette, which lists the commands in the order of this table. */
  palette?: string;
  /**
   * Such as "CmdOrCtrl+Shift+[", where CmdOrCtrl is the Command key on macOS and the Control key elsewhere; keys with
   * "Ctrl" are those of Windows and Linux alone. All of them work, and the first one is shown.
   */
  keys?: readonly string[];
}

/** Every command of the menu, the keyboard and the command palette, by the channel that it is heard on. */
const table = {
  'UI/NEW_TAB': { menu: 'New Tab', palette: 'Open a new tab', keys: ['CmdOrCtrl+T'] },
  'UI/CLOSE_TAB': { menu: 'Close Tab', palette: 'Close tab', keys: ['CmdOrCtrl+W'] },
  'UI/PREV_TAB': { menu: 'Previous Tab', palette: 'Previous tab', keys: ['CmdOrCtrl+Shift+[', 'Ctrl+PageUp'] },
  'UI/NEXT_TAB': { menu: 'Next Tab', palette: 'Next tab', keys: ['CmdOrCtrl+Shift+]', 'Ctrl+PageDown'] },
  'UI/NEW_TABLE': {
    menu: 'New Table',
    palette: 'Create table',
    keys: ['CmdOrCtrl+N'],
  },
  'UI/TABLES': { menu: 'Open Tables Selector', palette: 'Open table selector', keys: ['CmdOrCtrl+B'] },
  'UI/FILTER_TABLES': { menu: 'Filter Tables', palette: 'Filter tables', keys: ['CmdOrCtrl+Shift+F'] },
  'UI/QUERY': { menu: 'Re-Execute scan/query', palette: 'Run scan or query again', keys: ['CmdOrCtrl+R'] },
  'UI/BOOKMARKS': {
    menu: 'Open Favorites',
    palette: 'Favorites',
  },
  'UI/OPEN_BOOKMARK': {
    menu: 'Bookmark/Favourite query',
    palette: 'Bookmark current query',
    keys: ['CmdOrCtrl+D'],
  },
  'UI/HISTORY': {
    menu: 'Open History',
    palette: 'History',
    keys: ['CmdOrCtrl+Y'],
  },
  'UI/SETTINGS': {
    menu: 'Settings',
    palette: 'Settings',
    keys: ['CmdOrCtrl+,'],
  },
  'UI/DESIGNER': {
    menu: 'Single-Table Designer',
    palette: 'Single-table designer',
    keys: ['CmdOrCtrl+Shift+D'],
  },
  'UI/TOGGLE_DARK_MODE': { menu: 'Toggle Dark Mode', palette: 'Toggle dark mode' },
  'UI/RUN_TUTORIAL': { menu: 'Run Tutorial', palette: 'Run tutorial' },
  'UI/OPEN_TABLE_IN_AWS': { menu: 'Open table in AWS Console', palette: 'Open current table in AWS Console' },
  'UI/SAVE_CHANGES': { menu: 'Save changes', palette: 'Save changes', keys: ['CmdOrCtrl+S'] },
  'UI/RELOAD_PROFILE': { menu: 'Reload Active Profile', palette: 'Reload active profile' },
  'UI/SAVE_AS/JSON': { menu: 'As JSON', palette: 'Export as JSON' },
  'UI/SAVE_AS/CSV': { menu: 'As CSV', palette: 'Export as CSV' },
  'UI/COMMANDER': { menu: 'Command Palette…', keys: ['CmdOrCtrl+K'] },
  'UI/PAUSE': { menu: 'Pause scan/query' },
  'UI/DISCARD_CHANGES': { menu: 'Discard changes' },
  'UI/RESET_ALL_SETTINGS': { menu: 'Reset all settings' },
  'UI/ERROR': { menu: 'Throw Error' },
  'UI/RELOAD_PROFILES': {},
} as const satisfies Record<`UI/${string}`, Command>;

export type UiCommand = keyof typeof table;
export type PaletteCommand = {
  [Name in UiCommand]: (typeof table)[Name] extends { palette: string } ? Name : never;
}[UiCommand];

export const UI_COMMANDS: Readonly<Record<UiCommand, Command>> = table;

/** With these a browser opens and closes its own windows and tabs, or changes between them, and asks no page. */
const KEYS_OF_BROWSERS: readonly string[] = [
  'CmdOrCtrl+T',
  'CmdOrCtrl+W',
  'CmdOrCtrl+N',
  'Ctrl+PageUp',
  'Ctrl+PageDown',
];
const KEYS_OF_MAC_BROWSERS: readonly string[] = [...KEYS_OF_BROWSERS, 'CmdOrCtrl+Shift+[', 'CmdOrCtrl+Shift+]'];

/** The keys that run a command, in a window of the program or in a tab of the user's own browser. */
export function keysOfCommand(
  command: UiCommand,
  { isMac, isInTab = false }: { isMac: boolean; isInTab?: boolean },
): readonly string[] {
  const { keys = [] } = UI_COMMANDS[command];
  const taken = isMac ? KEYS_OF_MAC_BROWSERS : KEYS_OF_BROWSERS;
  return keys.filter(text => !(isMac && text.startsWith('Ctrl+')) && !(isInTab && taken.includes(text)));
}

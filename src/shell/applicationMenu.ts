import type { ProductLinks } from '../shared/productLinks';
import { isCommandAvailable } from '../shared/protocol/availableCommands';
import type { UiCommand } from '../shared/protocol/channels';
import type { MenuCommand, MenuItem, Submenu } from './desktop/menu/types';

export const MENU_ACCELERATORS = {
  NEW_TAB: 'CmdOrCtrl+T',
  CLOSE_TAB: 'CmdOrCtrl+W',
  PREV_TAB: 'CmdOrCtrl+Shift+[',
  NEXT_TAB: 'CmdOrCtrl+Shift+]',
  PREV_TAB_ALT: 'Ctrl+PageUp',
  NEXT_TAB_ALT: 'Ctrl+PageDown',
  COMMAND_PALETTE: 'CmdOrCtrl+K',
  NEW_TABLE: 'CmdOrCtrl+N',
  TABLES: 'CmdOrCtrl+B',
  HISTORY: 'CmdOrCtrl+Y',
  FILTER_TABLES: 'CmdOrCtrl+Shift+F',
  SETTINGS: 'CmdOrCtrl+,',
  DESIGNER: 'CmdOrCtrl+Shift+D',
  QUERY: 'CmdOrCtrl+R',
  BOOKMARK: 'CmdOrCtrl+D',
  SAVE_CHANGES: 'CmdOrCtrl+S',
  MINIMIZE: 'CmdOrCtrl+M',
} as const;

export interface MenuContext {
  version: string;
  platform: NodeJS.Platform;
  isDevelopment: boolean;
  links: Partial<ProductLinks>;
  /** Sends a command to the main window's page. */
  command(name: UiCommand): void;
  openLink(address: string): void;
  openLogsDirectory(): void;
  openDevTools(): void;
  resetSettings(): void;
  quit(): void;
}

const separator: MenuItem = { type: 'separator' };

export function applicationMenu(context: MenuContext): Submenu[] {
  const menus: Submenu[] = [
    { label: 'Sorvanta', submenu: programItems(context) },
    {
      label: 'Edit',
      submenu: [
        { role: 'cut', label: 'Cut', accelerator: 'CmdOrCtrl+X' },
        { role: 'copy', label: 'Copy', accelerator: 'CmdOrCtrl+C' },
        { role: 'paste', label: 'Paste', accelerator: 'CmdOrCtrl+V' },
        { role: 'selectAll', label: 'Select All', accelerator: 'CmdOrCtrl+A' },
      ],
    },
    { label: 'Table', submenu: tableItems(context) },
    { label: 'View', submenu: viewItems(context) },
    { label: 'Help', submenu: helpItems(context) },
  ];
  return menus.map(menu => ({ ...menu, submenu: withoutStraySeparators(menu.submenu) }));
}

function programItems(context: MenuContext): MenuItem[] {
  const { links } = context;
  return [
    { label: `Version ${context.version}`, isDisabled: true, click: () => {} },
    separator,
    ...link(context, 'Website', links.website),
    ...link(context, 'Changelog', links.changelog),
    separator,
    { label: 'Dev Tools', click: context.openDevTools },
    { label: 'Reset all settings', click: context.resetSettings },
    ...(context.isDevelopment
      ? command(context, 'Throw Error', 'UI/ERROR')
      : link(context, 'Send Feedback', links.feedback && `mailto:${links.feedback}`)),
    ...command(context, 'Reload Active Profile', 'UI/RELOAD_PROFILE'),
    separator,
    { label: 'Quit Sorvanta', accelerator: 'CmdOrCtrl+Q', click: context.quit },
  ];
}

function tableItems(context: MenuContext): MenuItem[] {
  return [
    ...command(context, 'Re-Execute scan/query', 'UI/QUERY', MENU_ACCELERATORS.QUERY),
    ...command(context, 'Pause scan/query', 'UI/PAUSE'),
    ...command(context, 'Bookmark/Favourite query', 'UI/OPEN_BOOKMARK', MENU_ACCELERATORS.BOOKMARK),
    separator,
    {
      label: 'Export',
      submenu: [...command(context, 'As JSON', 'UI/SAVE_AS/JSON'), ...command(context, 'As CSV', 'UI/SAVE_AS/CSV')],
    },
    separator,
    ...command(context, 'Save changes', 'UI/SAVE_CHANGES', MENU_ACCELERATORS.SAVE_CHANGES),
    ...command(context, 'Discard changes', 'UI/DISCARD_CHANGES'),
  ];
}

function viewItems(context: MenuContext): MenuItem[] {
  const isMac = context.platform === 'darwin';
  return [
    ...command(context, 'New Tab', 'UI/NEW_TAB', MENU_ACCELERATORS.NEW_TAB),
    ...command(context, 'Command Palette…', 'UI/COMMANDER', MENU_ACCELERATORS.COMMAND_PALETTE),
    ...command(context, 'Previous Tab', 'UI/PREV_TAB', MENU_ACCELERATORS.PREV_TAB),
    ...command(context, 'Next Tab', 'UI/NEXT_TAB', MENU_ACCELERATORS.NEXT_TAB),
    ...(isMac
      ? []
      : [
          ...hidden(command(context, 'Previous Tab', 'UI/PREV_TAB', MENU_ACCELERATORS.PREV_TAB_ALT)),
          ...hidden(command(context, 'Next Tab', 'UI/NEXT_TAB', MENU_ACCELERATORS.NEXT_TAB_ALT)),
        ]),
    ...command(context, 'Close Tab', 'UI/CLOSE_TAB', MENU_ACCELERATORS.CLOSE_TAB),
    separator,
    ...command(context, 'New Table', 'UI/NEW_TABLE', MENU_ACCELERATORS.NEW_TABLE),
    ...command(context, 'Open Tables Selector', 'UI/TABLES', MENU_ACCELERATORS.TABLES),
    ...command(context, 'Open Favorites', 'UI/BOOKMARKS'),
    ...command(context, 'Open History', 'UI/HISTORY', MENU_ACCELERATORS.HISTORY),
    ...command(context, 'Filter Tables', 'UI/FILTER_TABLES', MENU_ACCELERATORS.FILTER_TABLES),
    ...command(context, 'Single-Table Designer', 'UI/DESIGNER', MENU_ACCELERATORS.DESIGNER),
    ...command(context, 'Settings', 'UI/SETTINGS', MENU_ACCELERATORS.SETTINGS),
    separator,
    { role: 'zoomIn' },
    { role: 'zoomIn', accelerator: 'CommandOrControl+=', isHidden: true },
    { role: 'zoomOut' },
    ...command(context, 'Toggle Dark Mode', 'UI/TOGGLE_DARK_MODE'),
    separator,
    ...command(context, 'Open table in AWS Console', 'UI/OPEN_TABLE_IN_AWS'),
    isMac ? { role: 'hide' } : { role: 'minimize', label: 'Minimize', accelerator: MENU_ACCELERATORS.MINIMIZE },
  ];
}

function helpItems(context: MenuContext): MenuItem[] {
  const { links } = context;
  return [
    ...link(context, 'Support', links.support),
    { label: 'Open Logs Directory', click: context.openLogsDirectory },
    ...link(context, 'Report Issue', links.issues),
    separator,
    ...command(context, 'Run Tutorial', 'UI/RUN_TUTORIAL'),
    ...link(context, 'DynamoDB Resources', links.resources),
    ...link(context, 'Keyboard Shortcuts', links.shortcuts),
    ...link(context, 'DynamoDB Offline Guide', links.offlineGuide),
    ...link(context, 'Follow Sorvanta on Twitter', links.social),
    separator,
    ...link(context, 'Privacy Policy', links.privacyPolicy),
    ...link(context, 'EULA', links.licence),
  ];
}

function command(context: MenuContext, label: string, name: UiCommand, accelerator?: string): MenuCommand[] {
  if (!isCommandAvailable(name)) return [];
  return [{ label, click: () => context.command(name), ...(accelerator && { accelerator }) }];
}

function hidden(items: MenuCommand[]): MenuItem[] {
  return items.map(item => ({ ...item, isHidden: true }));
}

function link(context: MenuContext, label: string, address: string | undefined): MenuItem[] {
  return address ? [{ label, click: () => context.openLink(address) }] : [];
}

/** Left-out entries must not leave two lines in a row, or one at an end. */
function withoutStraySeparators(items: MenuItem[]): MenuItem[] {
  return items.filter((item, index) => {
    if (item !== separator) return true;
    return index > 0 && items[index - 1] !== separator && items.slice(index).some(later => later !== separator);
  });
}

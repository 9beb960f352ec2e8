/*
 * Turns a context of settings and callbacks into the five menus of the desktop program, as plain
 * data. Each menu is a list put together from fixed entries, commands and links, where a command
 * without a menu label or a link without an address adds nothing. Because lists can shrink that
 * way, separators are tidied at the very end. Clicks go back out through the callbacks of the
 * context, so nothing here touches a window itself.
 */
import type { ProductLinks } from '../shared/productLinks';
import { keysOfCommand, UI_COMMANDS, type UiCommand } from '../shared/protocol/commands';
import type { MenuCommand, MenuItem, Submenu } from './desktop/menu/types';

export interface MenuContext {
  version: string;
  platform: NodeJS.Platform;
  isDevelopment: boolean;
  /**
   * An address that is absent removes its entry from the menu.
   */
  links: Partial<ProductLinks>;
  /** Sends a command to the main window's page. */
  command(name: UiCommand): void;
  openLink(address: string): void;
  openInBrowser(): void;
  openLogsDirectory(): void;
  openDevTools(): void;
  quit(): void;
}

/**
 * One shared object, because `withoutStraySeparators` recognises it by identity. A second literal
 * of the same shape would count as an ordinary entry and stay.
 */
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
  // This tidies the direct entries of each menu and does not go down into nested submenus such as
  // Export.
  return menus.map(menu => ({ ...menu, submenu: withoutStraySeparators(menu.submenu) }));
}

function programItems(context: MenuContext): MenuItem[] {
  const { links } = context;
  // Callbacks given directly as `click` lose their tie to the context, so they must not rely on
  // `this`. The feedback address gets its `mailto:` prefix only when there is one; otherwise the
  // prefix alone would look like an address and keep the entry.
  return [
    { label: `Version ${context.version}`, isDisabled: true, click: () => {} },
    { label: 'Open in browser', click: context.openInBrowser },
    separator,
    ...link(context, 'Website', links.website),
    ...link(context, 'Changelog', links.changelog),
    separator,
    { label: 'Dev Tools', click: context.openDevTools },
    ...command(context, 'UI/RESET_ALL_SETTINGS'),
    ...(context.isDevelopment
      ? command(context, 'UI/ERROR')
      : link(context, 'Send Feedback', links.feedback && `mailto:${links.feedback}`)),
    ...command(context, 'UI/RELOAD_PROFILE'),
    separator,
    { label: 'Quit Sorvanta', accelerator: 'CmdOrCtrl+Q', click: context.quit },
  ];
}

function tableItems(context: MenuContext): MenuItem[] {
  return [
    ...command(context, 'UI/QUERY'),
    ...command(context, 'UI/PAUSE'),
    ...command(context, 'UI/OPEN_BOOKMARK'),
    separator,
    {
      label: 'Export',
      submenu: [...command(context, 'UI/SAVE_AS/JSON'), ...command(context, 'UI/SAVE_AS/CSV')],
    },
    separator,
    ...command(context, 'UI/SAVE_CHANGES'),
    ...command(context, 'UI/DISCARD_CHANGES'),
  ];
}

function viewItems(context: MenuContext): MenuItem[] {
  // macOS hides the program through a role, while other platforms minimize the window.
  const isMac = context.platform === 'darwin';
  return [
    ...command(context, 'UI/NEW_TAB'),
    ...command(context, 'UI/COMMANDER'),
    ...command(context, 'UI/PREV_TAB'),
    ...command(context, 'UI/NEXT_TAB'),
    ...command(context, 'UI/CLOSE_TAB'),
    separator,
    ...command(context, 'UI/NEW_TABLE'),
    ...command(context, 'UI/TABLES'),
    ...command(context, 'UI/BOOKMARKS'),
    ...command(context, 'UI/HISTORY'),
    ...command(context, 'UI/FILTER_TABLES'),
    ...command(context, 'UI/DESIGNER'),
    ...command(context, 'UI/SETTINGS'),
    separator,
    { role: 'zoomIn' },
    { role: 'zoomIn', accelerator: 'CommandOrControl+=', isHidden: true },
    { role: 'zoomOut' },
    ...command(context, 'UI/TOGGLE_DARK_MODE'),
    separator,
    ...command(context, 'UI/OPEN_TABLE_IN_AWS'),
    isMac ? { role: 'hide' } : { role: 'minimize', label: 'Minimize', accelerator: 'CmdOrCtrl+M' },
  ];
}

function helpItems(context: MenuContext): MenuItem[] {
  const { links } = context;
  return [
    ...link(context, 'Support', links.support),
    { label: 'Open Logs Directory', click: context.openLogsDirectory },
    ...link(context, 'Report Issue', links.issues),
    separator,
    ...command(context, 'UI/RUN_TUTORIAL'),
    ...link(context, 'DynamoDB Resources', links.resources),
    ...link(context, 'Keyboard Shortcuts', links.shortcuts),
    ...link(context, 'DynamoDB Offline Guide', links.offlineGuide),
    ...link(context, 'Follow Sorvanta on Twitter', links.social),
    separator,
    ...link(context, 'Privacy Policy', links.privacyPolicy),
    ...link(context, 'EULA', links.licence),
  ];
}

/** The command, and hidden ones that only carry its further keys. */
function command(context: MenuContext, name: UiCommand): MenuCommand[] {
  // The label comes from the shared table of commands; one without a label there has no place in
  // the menu.
  const { menu: label } = UI_COMMANDS[name];
  if (!label) return [];
  const entry = { label, event: name, click: () => context.command(name) };
  // An entry holds a single accelerator, so the first key goes to the visible entry and the others
  // to hidden copies with the same click. Two keys give two entries, one of them hidden. With no
  // key there is one entry, without the `accelerator` property.
  const [accelerator, ...others] = keysOfCommand(name, { isMac: context.platform === 'darwin' });
  return [
    { ...entry, ...(accelerator && { accelerator }) },
    ...others.map(other => ({ ...entry, accelerator: other, isHidden: true })),
  ];
}

function link(context: MenuContext, label: string, address: string | undefined): MenuItem[] {
  // Returns a list so that callers can spread it, and a missing address leaves no gap.
  return address ? [{ label, click: () => context.openLink(address) }] : [];
}

/** Left-out entries must not leave two lines in a row, or one at an end. */
function withoutStraySeparators(items: MenuItem[]): MenuItem[] {
  // Looks at the list as it was before filtering. In [A, line, line, B] the first line stays and
  // the second goes, since a line precedes it. In [line, A] the line goes for being first, and in
  // [A, line] because no entry follows.
  return items.filter((item, index) => {
    if (item !== separator) return true;
    return index > 0 && items[index - 1] !== separator && items.slice(index).some(later => later !== separator);
  });
}

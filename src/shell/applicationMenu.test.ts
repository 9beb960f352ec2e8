/*
 * Builds the menu from a sample context and checks the entries as plain data, without a desktop.
 * One helper flattens the nested menus and another reduces them to names. The tests change the
 * platform or the development flag, or click an entry and look at which mock was called.
 */
import { expect, test, vi } from 'vitest';
import { applicationMenu, type MenuContext } from './applicationMenu';
import type { MenuItem } from './desktop/menu/types';

/**
 * Only two addresses are given, so entries for the other links have to be missing.
 */
const context = {
  version: '3.0.9',
  platform: 'linux',
  isDevelopment: false,
  links: { feedback: 'us@sorvanta.test', website: 'https://sorvanta.test' },
  command: vi.fn(),
  openLink: vi.fn(),
  openInBrowser: vi.fn(),
  openLogsDirectory: vi.fn(),
  openDevTools: vi.fn(),
  quit: vi.fn(),
} satisfies MenuContext;

/** Every entry with a label or a role, those of submenus too. */
function entriesOf(changes: Partial<MenuContext>): Exclude<MenuItem, { type: 'separator' }>[] {
  // Separators carry a `type` and drop out. A submenu stays as an entry itself, with its children
  // right after it.
  const flatten = (items: readonly MenuItem[]): ReturnType<typeof entriesOf> =>
    items.flatMap(item => ('type' in item ? [] : [item, ...('submenu' in item ? flatten(item.submenu) : [])]));
  return flatten(applicationMenu({ ...context, ...changes }));
}

/**
 * An entry with a role alone, such as `zoomIn`, goes by that role.
 */
const namesOf = (changes: Partial<MenuContext>) =>
  entriesOf(changes).map(entry => entry.label ?? ('role' in entry && entry.role));

test.each<{ isDevelopment: boolean; has: string; lacks: string }>([
  { isDevelopment: true, has: 'Throw Error', lacks: 'Send Feedback' },
  { isDevelopment: false, has: 'Send Feedback', lacks: 'Throw Error' },
])('in development ($isDevelopment) the menu has "$has"', ({ isDevelopment, has, lacks }) => {
  const names = namesOf({ isDevelopment });
  expect(names).toEqual(expect.arrayContaining([has, 'Dev Tools', 'Reset all settings']));
  expect(names).not.toContain(lacks);
});

test.each<{ platform: NodeJS.Platform; hiddenKeys: string[]; last: string }>([
  { platform: 'linux', hiddenKeys: ['Ctrl+PageUp', 'Ctrl+PageDown', 'CommandOrControl+='], last: 'Minimize' },
  { platform: 'darwin', hiddenKeys: ['CommandOrControl+='], last: 'hide' },
])('$platform has its own keys and its own way to put the window away', ({ platform, hiddenKeys, last }) => {
  const entries = entriesOf({ platform });
  // The order follows the View menu, where the tab commands come before the hidden zoom key.
  const hidden = entries.flatMap(entry => ('isHidden' in entry && entry.isHidden ? [entry.accelerator] : []));
  expect(hidden).toEqual(hiddenKeys);
  expect(namesOf({ platform })).toContain(last);
});

test('a command goes to the page, a link outside, and a page without an address is not offered', () => {
  const choose = (label: string) => {
    // An unknown label clicks nothing, so the expected calls below would fail.
    const entry = entriesOf({}).find(candidate => candidate.label === label);
    if (entry && 'click' in entry) entry.click();
  };
  choose('Save changes');
  choose('Send Feedback');
  expect(context.command).toHaveBeenCalledWith('UI/SAVE_CHANGES');
  expect(context.openLink).toHaveBeenCalledWith('mailto:us@sorvanta.test');
  expect(namesOf({})).not.toContain('Changelog');
});

/*
 * Compiles small menus and compares the results: the entries to draw, the keys to listen for and
 * the list of choices. The first test runs one template through three platforms, the second
 * follows the ids when entries are hidden, disabled or nested.
 */
import { expect, test } from 'vitest';
import { compileMenu } from './compileMenu';
import type { MenuItem } from './types';

const click = () => {};

test.each<{ platform: NodeJS.Platform; keys: string[]; modifier: 'control' | 'meta' }>([
  { platform: 'linux', keys: ['Ctrl+Shift+[', 'Ctrl+,', 'Ctrl++'], modifier: 'control' },
  { platform: 'win32', keys: ['Ctrl+Shift+[', 'Ctrl+,', 'Ctrl++'], modifier: 'control' },
  { platform: 'darwin', keys: ['⇧⌘[', '⌘,', '⌘+'], modifier: 'meta' },
])('accelerators are shown and heard as $platform has them', ({ platform, keys, modifier }) => {
  const template: MenuItem[] = [
    { label: 'Previous', accelerator: 'CmdOrCtrl+Shift+[', click },
    { label: 'Settings', accelerator: 'CmdOrCtrl+,', click },
    { role: 'zoomIn' },
  ];
  const { shown, accelerators } = compileMenu(template, platform);
  // An entry without keys would give false here and fail the comparison.
  expect(shown.entries.map(entry => 'keys' in entry && entry.keys)).toEqual(keys);
  expect(shown.hasMenuKeys).toBe(platform !== 'darwin');
  // Three entries are shown with keys, but only two accelerators are expected, as zoomIn is left
  // out.
  const none = { control: false, meta: false, shift: false, alt: false };
  // The browser zooms by itself.
  expect(accelerators).toEqual([
    { id: '0', key: 'BracketLeft', ...none, [modifier]: true, shift: true },
    { id: '1', key: 'Comma', ...none, [modifier]: true },
  ]);
});

test('a hidden command is heard but not shown, a disabled one shown but not heard', () => {
  const { shown, accelerators, choices } = compileMenu(
    [
      { label: 'Next', accelerator: 'Ctrl+PageDown', isHidden: true, click },
      { label: 'Version', accelerator: 'Ctrl+V', isDisabled: true, click },
      { label: 'More', submenu: [{ role: 'minimize', label: 'Down' }] },
    ],
    'linux',
  );
  // Ids start at 1 because the hidden command took 0. The submenu itself takes none, so its entry
  // gets 2, with its own label but the role's usual keys.
  expect(shown.entries).toEqual([
    { type: 'command', id: 1, label: 'Version', keys: 'Ctrl+V', isDisabled: true },
    { type: 'submenu', label: 'More', entries: [{ type: 'command', id: 2, label: 'Down', keys: 'Ctrl+M' }] },
  ]);
  // Leads each id back to its choice, which shows that the numbering survives the gap left by the
  // disabled command.
  expect(accelerators.map(({ id, key }) => [choices[Number(id)], key])).toEqual([
    [choices[0], 'pagedown'],
    [{ role: 'minimize', label: 'Down' }, 'm'],
  ]);
});

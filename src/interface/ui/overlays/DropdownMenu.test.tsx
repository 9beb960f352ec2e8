/*
 * These tests pin down which key a menu entry gets and that choosing a row runs that entry's own
 * callback. The second one works a rendered DropdownMenu with user events, submenu included.
 */
import { cleanup, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { afterEach, expect, test, vi } from 'vitest';
import { Button } from '../actions/Button';
import { DropdownMenu } from './DropdownMenu';
import { type MenuEntry, menuEntryKey } from './menuEntries';

afterEach(cleanup);

// An id wins, then a text label; an element label, or a separator without an id, falls back to the
// index, even if the separator has a text label.
test.each<{ entry: MenuEntry; key: string }>([
  { entry: { id: 'copy', label: 'Copy' }, key: 'copy' },
  { entry: { label: 'Copy' }, key: 'Copy' },
  { entry: { label: <b>Copy</b> }, key: 'menu-entry-3' },
  { entry: { type: 'separator', label: 'Copy' }, key: 'menu-entry-3' },
])('the key of the entry at index 3 is $key', ({ entry, key }) => {
  expect(menuEntryKey(entry, 3)).toBe(key);
});

test('a choice runs the entry of its own list, whatever its label and neighbours', async () => {
  const chosen = vi.fn();
  // The inner entry repeats the id "json", so a lookup that mixed the lists would run the wrong
  // callback. The separator takes index 0, which gives "Without text" the key menu-entry-2.
  const items: MenuEntry[] = [
    { type: 'separator' },
    { id: 'json', label: 'JSON', onSelect: () => chosen('json') },
    { label: <b>Without text</b>, testId: 'element', onSelect: () => chosen('element') },
    { label: 'Empty list', items: [], onSelect: () => chosen('empty list') },
    { label: 'More', items: [{ id: 'json', label: 'JSON, inner', onSelect: () => chosen('inner json') }] },
  ];
  render(
    <DropdownMenu items={items}>
      <Button>Export</Button>
    </DropdownMenu>,
  );
  const choose = async (...names: string[]) => {
    await userEvent.click(screen.getByRole('button', { name: 'Export' }));
    // A submenu's rows appear only once its parent row was clicked, so each name is awaited in
    // turn.
    for (const name of names) await userEvent.click(await screen.findByRole('menuitem', { name }));
  };
  await choose('JSON');
  await choose('Without text');
  await choose('Empty list');
  await choose('More', 'JSON, inner');
  // Comparing the whole sequence also catches a callback that ran twice.
  expect(chosen.mock.calls.flat()).toEqual(['json', 'element', 'empty list', 'inner json']);
});

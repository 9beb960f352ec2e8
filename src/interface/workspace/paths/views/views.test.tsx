/*
 * Tests both dialogs as a user meets them, through roles, names and visible text. The first test
 * follows the actions on a path and their messages, the second what a comparison lists as its
 * items, search and switch change.
 */
import { fireEvent, render, screen, within } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import { ItemDiffModal } from './ItemDiffModal';
import { JsonPathInspectorModal } from './JsonPathInspectorModal';

/**
 * Skips the header row and reads the first child of each first cell, which is the path alone: a
 * diff row has its badge after it in the same cell.
 */
const pathsIn = (table: string) =>
  within(screen.getByRole('table', { name: table }))
    .getAllByRole('row')
    .slice(1)
    .map(row => within(row).getAllByRole('cell')[0]!.firstChild!.textContent);

test('a value becomes a filter from its menu and from a right click, and a refusal is shown', async () => {
  const user = userEvent.setup();
  const onFilter = vi.fn();
  // Throws the way a refusing caller does, to reach the failure branch of the inspector.
  const onAddColumn = () => {
    throw new Error('Remove a saved JSON column first.');
  };
  const item = { id: 'a', lines: [{ sku: 'A-1' }] };
  render(<JsonPathInspectorModal item={item} onFilter={onFilter} onAddColumn={onAddColumn} onClose={() => {}} />);

  await user.click(screen.getByRole('button', { name: 'Actions for lines[0].sku' }));
  await user.click(screen.getByRole('menuitem', { name: 'Exclude this' }));
  expect(onFilter).toHaveBeenLastCalledWith(['lines', 0, 'sku'], 'A-1', true);
  expect(screen.getByRole('status').textContent).toBe(
    'Exclusion added for lines[0].sku. Close this inspector and run the query.',
  );

  // The cell of the whole list is clicked, so the menu belongs to `lines`. A list cannot be
  // filtered by, but it can become a column.
  fireEvent.contextMenu(screen.getByRole('cell', { name: '[{"sku":"A-1"}]' }));
  const menu = screen.getByRole('menu', { name: 'Actions for lines' });
  expect(within(menu).getByRole('menuitem', { name: 'Filter by this' }).getAttribute('aria-disabled')).toBe('true');
  await user.click(within(menu).getByRole('menuitem', { name: 'Add as column' }));
  expect(screen.getByRole('alert').textContent).toBe('Remove a saved JSON column first.');
  // The message of the earlier exclusion is still there beside the refusal.
  expect(screen.getByRole('status')).toBeTruthy();

  // Capital letters find the path in small ones, and `lines` itself drops out.
  await user.type(screen.getByRole('textbox', { name: 'Find JSON path' }), 'SKU');
  expect(pathsIn('JSON paths')).toEqual(['lines[0].sku']);
});

test('a diff lists what changed, and the rest when asked', async () => {
  const user = userEvent.setup();
  const before = { id: 'a', total: 1, address: { city: 'Utrecht' } };
  const { rerender } = render(<ItemDiffModal before={before} after={{ ...before, total: 2 }} onClose={() => {}} />);
  expect(pathsIn('Item differences')).toEqual(['total']);
  const search = screen.getByRole('textbox', { name: 'Find attribute in diff' });
  await user.type(search, 'city');
  // The city is equal on both sides, so the search matches a row that is hidden. `getByText` fails
  // by itself when the hint is absent.
  screen.getByText(/^Only unchanged attributes match/);
  await user.clear(search);

  // The copy is another object with the same values, so this also shows that items are compared by
  // content.
  rerender(<ItemDiffModal before={before} after={{ ...before }} onClose={() => {}} />);
  expect(screen.getByText('These items are identical')).toBeTruthy();
  expect(screen.queryByRole('table')).toBeNull();
  await user.click(screen.getByRole('switch', { name: 'Show unchanged' }));
  // Paths come in alphabetical order, not in that of the item, and the map `address` has no row of
  // its own.
  expect(pathsIn('Item differences')).toEqual(['address.city', 'id', 'total']);
  await user.type(search, 'city');
  expect(pathsIn('Item differences')).toEqual(['address.city']);
});

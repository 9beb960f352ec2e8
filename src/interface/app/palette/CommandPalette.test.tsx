/*
 * Drives the command palette by keyboard and pointer against the real tabs store and a fake
 * platform, and checks what it lists, highlights, dispatches and sends. A new fake platform is set
 * before each test; openPalette then renders the palette beside a button, fills the store with
 * profiles and opens it. The helpers read results back from the page by role, or from the store,
 * which the rendered component hands out through a shared variable. So openPalette must run before
 * a test touches the store.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useContext, useState } from 'react';
import { beforeEach, expect, test } from 'vitest';
import { createFakePlatform, type FakePlatform } from '../../../../test/support/fakePlatform';
import { setPlatform } from '../../platform';
import {
  getSelectedTab,
  type ProfileRecord,
  type RegionRecord,
  type TabsAction,
  TabsContext,
  TabsProvider,
  type TabsState,
} from '../../state/tabs';
import { ToastContainer } from '../../ui';
import type { Store } from '../../utils/createStore';
import { CommandPalette } from './CommandPalette';

let fake: FakePlatform;
let store: Store<TabsState, TabsAction>;
beforeEach(() => {
  fake = createFakePlatform();
  setPlatform(fake);
  // Moving the highlight calls scrollIntoView on the option. A simulated DOM may lack that method,
  // so an empty one is put in where there is none.
  Element.prototype.scrollIntoView ??= () => {};
});

function Window() {
  store = useContext(TabsContext.storeContext);
  const [isVisible, setVisible] = useState(false);
  return (
    <>
      <button type="button" onClick={() => setVisible(true)}>
        Open
      </button>
      <CommandPalette isVisible={isVisible} close={() => setVisible(false)} />
      <ToastContainer />
    </>
  );
}

/**
 * Each profile is a tuple of its name followed by its regions. Without arguments the profile list
 * is empty, which is enough for a test of commands alone.
 */
function openPalette(...profiles: [name: string, ...regions: RegionRecord[]][]) {
  render(
    <TabsProvider>
      <Window />
    </TabsProvider>,
  );
  const payload = profiles.map(([name, ...regions]): ProfileRecord => {
    return { name, regions, sso: false, authenticationRequired: false, localEndpoint: false };
  });
  act(() => store.dispatch({ type: 'PROFILES_RESULT', payload }));
  // fireEvent.click does not move the focus, so the button is focused by hand. The Escape test
  // relies on it: the focus has to come back to this button.
  act(() => screen.getByRole('button', { name: 'Open' }).focus());
  fireEvent.click(screen.getByRole('button', { name: 'Open' }));
  return userEvent.setup();
}

const region = (name: string, ...tables: string[]): RegionRecord => ({
  name,
  tables: tables.map(tableName => ({ tableName })),
});
const field = () => screen.getByRole('combobox', { name: 'Search tables and actions' });
/**
 * Text content is joined without spaces: the title, then the label and subtext of each entry.
 * Profile dev with table orders in r1 reads devordersr1.
 */
const sections = () => screen.getAllByRole('group').map(group => group.textContent);
/**
 * With nothing highlighted the field has no aria-activedescendant, no element is found, and the
 * result is undefined.
 */
const highlighted = () => document.getElementById(field().getAttribute('aria-activedescendant') ?? '')?.textContent;
const tab = () => getSelectedTab(store.getState());

test('one search finds actions, tables and links; a filter for tables leaves tables only', async () => {
  const user = openPalette(['dev', region('r1', 'orders')], ['prod', region('r2', 'orders', 'users')]);
  await user.keyboard('dark');
  expect(sections()).toEqual(['ActionsToggle dark mode']);
  await user.clear(field());
  await user.keyboard('@');
  expect(sections()).toEqual(['devordersr1', 'prodordersr2usersr2']);
  await user.keyboard('pro use');
  expect(sections()).toEqual(['produsersr2']);
  await user.clear(field());
  await user.keyboard('nothing at all');
  expect(screen.getByRole('status').textContent).toMatch(/^Nothing matches/);
});

test('a table opens in the tab, which changes its profile, or in a new one', async () => {
  const user = openPalette(['dev', region('r1', 'orders')], ['prod', { ...region('r2', 'users'), pending: true }]);
  // No arrow key was pressed, so Enter takes the first entry. Its region is pending, hence the
  // loading message expected below.
  await user.keyboard('users{Enter}');
  expect(tab()).toMatchObject({ profileName: 'prod', tablePath: 'prod#r2#users' });
  expect(await screen.findByText('Loading region r2…')).toBeDefined();
  expect(screen.queryByRole('dialog')).toBeNull();

  await user.click(screen.getByRole('button', { name: 'Open' }));
  await user.keyboard('orders{Control>}{Enter}{/Control}');
  expect(store.getState().tabs.map(({ tablePath }) => tablePath)).toEqual(['prod#r2#users', 'dev#r1#orders']);
});

test('the arrow keys go around the ends, and a new search begins anew', async () => {
  const user = openPalette(['dev', region('r1', 'tab-a', 'tab-b')]);
  // Up from no highlight goes to the last of the two entries, index 1. Down from there gives (1 +
  // 1 + 2) % 2 = 0, the first.
  await user.keyboard('@dev{ArrowUp}');
  expect(highlighted()).toBe('tab-br1');
  await user.keyboard('{ArrowDown}');
  expect(highlighted()).toBe('tab-ar1');
  await user.keyboard(' b');
  expect(highlighted()).toBeUndefined();
  await user.keyboard('{Escape}');
  expect(document.activeElement?.textContent).toBe('Open');
});

test('a command leaves as from the menu, once the palette is gone', async () => {
  const user = openPalette();
  let wasOpen: boolean | undefined;
  // The handler runs while the command is being sent and notes whether the dialog is still there.
  // A look afterwards could not tell which came first.
  fake.onSend('UI', () => {
    wasOpen = screen.queryByRole('dialog') !== null;
  });
  await user.keyboard('filter tables');
  await user.click(screen.getByRole('option'));
  expect(fake.sent.at(-1)).toEqual({ channel: 'UI', payload: 'UI/FILTER_TABLES' });
  expect(wasOpen).toBe(false);
});

test('a command that would do nothing cannot be chosen until it does something', async () => {
  const user = openPalette(['dev', region('r1', 'orders')]);
  await user.keyboard('close tab{Enter}');
  expect(screen.getByRole('option').getAttribute('aria-disabled')).toBe('true');
  expect(fake.sentOn('UI')).toEqual([]);
  act(() => store.dispatch({ type: 'NEW_TAB' }));
  // The refused Enter left the palette open with its query, so Enter alone tries the same entry
  // again.
  await user.keyboard('{Enter}');
  expect(fake.sentOn('UI')).toEqual(['UI/CLOSE_TAB']);
});

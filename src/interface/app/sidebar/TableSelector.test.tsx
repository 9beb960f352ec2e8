/*
 * Drives the table sidebar through the DOM as a user would, and checks the visible rows, the
 * requests sent to the platform and the state of the tabs. Each test builds profiles from small
 * records and hands them to `open`, which mounts the sidebar and then puts them into the store.
 * From there a test clicks or types, or plays the reply of a region with `answer`. The store is
 * caught while `Window` renders, so nothing can be dispatched or read from it before `open`.
 * Settings and opened regions come from local storage, so a test that needs them writes them
 * before `open`.
 */
import { act, fireEvent, render, screen, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useContext } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createFakePlatform, type FakePlatform } from '../../../../test/support/fakePlatform';
import { setPlatform } from '../../platform';
import { DialogHost, type TableDialogProps } from '../../state/dialogs';
import { ItemOperationsProvider } from '../../state/operations';
import {
  getSelectedTab,
  type ProfileRecord,
  type RegionRecord,
  type TabsAction,
  TabsContext,
  TabsProvider,
  type TabsState,
} from '../../state/tabs';
import type { Store } from '../../utils/createStore';
import { getSetting } from '../../utils/SettingsProvider';
import { tableDialogs } from './menu/tableDialogs';
import { TableSelector } from './TableSelector';

let fake: FakePlatform;
/**
 * Set by `Window` while it renders. Before `open` it is unset, or still the store of the test
 * before.
 */
let store: Store<TabsState, TabsAction>;

beforeEach(() => {
  // Opened regions and settings outlive a render here, and would otherwise decide which rows the
  // next test sees.
  localStorage.clear();
  fake = createFakePlatform();
  setPlatform(fake);
  // The tree draws what has room, and jsdom gives room to nothing.
  vi.spyOn(HTMLElement.prototype, 'clientHeight', 'get').mockReturnValue(800);
  // Filled in only where the DOM lacks it. It is no mock, so `restoreAllMocks` leaves it in place.
  Element.prototype.scrollIntoView ??= () => {};
});
afterEach(() => {
  vi.restoreAllMocks();
  // One test stops the clock. The later ones use `userEvent`, which waits on real timers between
  // its steps and would hang.
  vi.useRealTimers();
});

/**
 * Takes table names separated by spaces: 'orders users' gives two tables. Splitting an empty
 * string gives one empty name, which `flatMap` drops, so '' means a region without tables. The
 * facts come last and override the rest.
 */
const region = (name: string, tables: string, facts: Partial<RegionRecord> = {}): RegionRecord => ({
  name,
  tables: tables.split(' ').flatMap(tableName => (tableName ? { tableName } : [])),
  ...facts,
});
/**
 * A region whose tables are not known yet, unlike `region(name, '')`, which is loaded and empty.
 */
const unlisted = (name: string) => region(name, '', { pending: true });
/**
 * A profile that needs no sign-in, unless the facts say otherwise.
 */
const profile = (name: string, regions: RegionRecord[], facts: Partial<ProfileRecord> = {}): ProfileRecord => ({
  name,
  regions,
  sso: false,
  authenticationRequired: false,
  localEndpoint: false,
  ...facts,
});

/** The part of the window that the sidebar depends on. */
function Window() {
  // Kept outside the component so that tests can dispatch and read without a hook.
  store = useContext(TabsContext.storeContext);
  const { state, dispatch } = useContext(TabsContext);
  // There may be no selected tab before the profiles arrive. Empty strings then stand for no tab,
  // table and profile.
  const { key = '', tablePath = '', profileName = '' } = getSelectedTab(state) ?? {};
  return (
    <TableSelector
      tabKey={key}
      selectedTableKey={tablePath}
      selectedProfile={profileName}
      setCurrentlySelectedTable={tableKey => dispatch({ type: 'CHANGE_ACTIVE_TABLE_KEY', tableKey })}
    />
  );
}

/**
 * The first profile given is the one whose tree the tests expect to see.
 */
function open(...profiles: ProfileRecord[]): void {
  render(
    <TabsProvider>
      <ItemOperationsProvider>
        <Window />
        <DialogHost />
      </ItemOperationsProvider>
    </TabsProvider>,
  );
  // Has to follow the render, which is what sets `store`.
  dispatch({ type: 'PROFILES_RESULT', payload: profiles });
}

/**
 * `act` lets React finish its updates, so that an assertion on the next line sees the new rows.
 */
const dispatch = (action: TabsAction) => act(() => store.dispatch(action));
/**
 * Plays the reply to a region's request by putting the record straight into the store. It replaces
 * what the profile knew of that region.
 */
const answer = (profileName: string, result: RegionRecord) =>
  dispatch({ type: 'REGION_RESULT', payload: { profileName, region: result } });
/**
 * Regions and the tables of open regions in one flat list, from top to bottom. The attribute is
 * the fallback for a DOM that has no `ariaLabel` property.
 */
const rows = () => screen.queryAllByRole('treeitem').map(row => row.ariaLabel ?? row.getAttribute('aria-label') ?? '');
const row = (name: string) => screen.getByRole('treeitem', { name });
const filter = () => screen.getByRole('textbox', { name: 'Filter tables' });
/**
 * The path joins profile, region and table, as in 'dev#a#orders'.
 */
const shownTable = () => getSelectedTab(store.getState())?.tablePath;

test('a region lists its tables when it is first opened, and is open the next time', () => {
  open(profile('dev', [unlisted('eu-west-1')]));
  fireEvent.click(row('eu-west-1'));
  // Opening asks without force, while the refresh button below asks with it.
  expect(fake.sentOn('REGION_TABLES_REQUEST')).toEqual([{ profileName: 'dev', region: 'eu-west-1', force: false }]);
  expect(fake.sentOn('OPENED_REGIONS_CHANGED')).toEqual([{ profileKey: 'dev', regions: ['eu-west-1'] }]);
  expect(screen.getByText('Loading tables…')).toBeDefined();

  answer('dev', region('eu-west-1', 'orders users'));
  expect(rows()).toEqual(['eu-west-1', 'orders', 'users']);
  fireEvent.click(screen.getByRole('button', { name: 'Refresh tables of eu-west-1' }));
  expect(fake.sentOn('REGION_TABLES_REQUEST').at(-1)).toMatchObject({ force: true });
  // The opened regions are stored under the name of the profile, apart from the message to the
  // platform above.
  expect(JSON.parse(localStorage.getItem('OPENED_TABLES_dev')!)).toEqual(['eu-west-1']);
});

test('the first tables are in sight until the user closes their region', () => {
  const regions = [unlisted('a'), region('b', 'orders'), region('c', 'users')];
  open(profile('dev', regions), profile('prod', regions));
  // Region a is not loaded, so b is the first with tables and opens by itself. Region c has tables
  // too but stays closed.
  expect(rows()).toEqual(['a', 'b', 'orders', 'c']);
  // Closing b counts for dev alone: prod still opens its own b. Back in dev, b stays closed and c
  // does not open in its place.
  fireEvent.click(row('b'));
  dispatch({ type: 'CHANGE_CURRENT_PROFILE_V2', profileName: 'prod' });
  expect(rows()).toEqual(['a', 'b', 'orders', 'c']);
  dispatch({ type: 'CHANGE_CURRENT_PROFILE_V2', profileName: 'dev' });
  expect(rows()).toEqual(['a', 'b', 'c']);
});

test('rows keep their places while regions load and while the pointer is among them', () => {
  open(profile('dev', [unlisted('a'), unlisted('b'), region('c', 'orders')]));
  fireEvent.click(screen.getByRole('button', { name: 'Load all regions (2 not loaded)' }));
  // Region a turns out to be empty and would leave the tree, but b is still loading, so its row
  // stays.
  answer('dev', region('a', ''));
  expect(rows()).toEqual(['a', 'b', 'c', 'orders']);

  const tree = screen.getByRole('tree');
  // With the pointer inside, the rows hold still even after the last region has answered.
  // Otherwise a click could land on a row that has just moved up.
  fireEvent.pointerEnter(tree);
  answer('dev', region('b', '', { error: timeoutError }));
  expect(rows()).toEqual(['a', 'b', 'c', 'orders']);
  fireEvent.pointerLeave(tree);
  // Both changes held back take effect at once: the empty a and the failed b go, and b is named in
  // an alert instead.
  expect(rows()).toEqual(['c', 'orders']);
  expect(screen.getByRole('alert').textContent).toContain('b could not be loaded');
});

/**
 * Has to stand above the `test.each` table, which reads it while the module loads. The test before
 * this one reads it only when it runs. Being retryable, it gives its panel a Retry button instead
 * of one that reloads the profiles.
 */
const timeoutError = {
  kind: 'SorvantaProfileLoadError',
  version: 1,
  category: 'network',
  code: 'AWS_CONNECT_TIMEOUT',
  retryable: true,
  message: 'No answer.',
  profile: 'dev',
  operation: 'load-region',
  timestamp: '2026-01-01T00:00:00.000Z',
  cause: { name: 'TimeoutError', message: 'No answer.' },
} as const;

test('all regions load four at a time, and another profile ends the waiting', () => {
  // Comes before `open`, so that timers started by the sidebar are fake ones as well.
  vi.useFakeTimers();
  open(profile('dev', ['r1', 'r2', 'r3', 'r4', 'r5', 'r6'].map(unlisted)), profile('prod', [unlisted('r1')]));
  // The regions asked for so far in one string, which shows their order and a request made twice.
  const asked = () =>
    fake
      .sentOn('REGION_TABLES_REQUEST')
      .map(request => request.region)
      .join('');
  fireEvent.click(screen.getByRole('button', { name: /Load all regions/ }));
  expect(asked()).toBe('r1r2r3r4');
  // The answer for r2 frees one of the four places, and r5 takes it.
  answer('dev', region('r2', 'orders'));
  expect(asked()).toBe('r1r2r3r4r5');

  // The four still unanswered, r1, r3, r4 and r5, run out of time together. They share one cause
  // and so one alert, and r6 gets a free place.
  act(() => vi.advanceTimersByTime(30_000));
  expect(screen.getByRole('alert').textContent).toContain('4 regions could not be loaded');
  expect(asked()).toBe('r1r2r3r4r5r6');
  dispatch({ type: 'CHANGE_CURRENT_PROFILE_V2', profileName: 'prod' });
  act(() => vi.advanceTimersByTime(60_000));
  // `profiles[0]` is dev. After twice the waiting time r6 is still loading and not failed, because
  // the change of profile ended the wait for it.
  expect(store.getState().profiles[0]?.regions.at(-1)).toMatchObject({ name: 'r6', loading: true });
});

test('excluded regions appear nowhere, and more can be excluded', () => {
  localStorage.setItem('SORVANTA_SETTINGS', '{"excludedRegions":["x"]}');
  const disabled = { disabled: true };
  open(profile('dev', [region('a', 'orders'), unlisted('x'), region('c', '', disabled), region('b', '', disabled)]));
  expect(rows()).toEqual(['a', 'orders']);
  // Region x is the only one not loaded, and as it is excluded there is nothing left to offer.
  expect(screen.queryByRole('button', { name: /Load all regions/ })).toBeNull();
  // The records came as c, then b; the names are sorted for display.
  expect(screen.getByText('2 regions not enabled in this account (hidden)').title).toBe('Not enabled: b, c');
  fireEvent.click(screen.getByRole('button', { name: 'Exclude these regions' }));
  // The message carries only the change, while the setting below holds the whole list, with the
  // earlier x in front.
  expect(fake.sentOn('CHANGE_EXCLUDED_REGIONS')).toEqual([{ added: ['b', 'c'], removed: [] }]);
  expect(getSetting('excludedRegions')).toEqual(['x', 'b', 'c']);
  expect(store.getState().isProfilesLoading).toBe(true);
});

test('a region that the account does not use is not offered to be excluded when another profile does', () => {
  // In prod, b is the default region although it is empty, and c has tables. Either is enough to
  // keep a region off the offer, which leaves a and d.
  const disabled = ['a', 'b', 'c', 'd'].map(name => region(name, '', { disabled: true }));
  open(
    profile('dev', [region('home', 'orders'), ...disabled]),
    profile('prod', [region('b', ''), region('c', 'orders')], { defaultRegion: 'b' }),
  );
  fireEvent.click(screen.getByRole('button', { name: 'Exclude these regions' }));
  expect(fake.sentOn('CHANGE_EXCLUDED_REGIONS')).toMatchObject([{ added: ['a', 'd'] }]);
});

test('only what the user excluded is left out, of the tree and the search alike', async () => {
  // Stored together, these do not hide af-south-1, while eu-west-1, added to them, is hidden.
  const inherited = ['eu-south-1', 'af-south-1', 'ap-east-1', 'me-south-1', 'us-gov-west-1', 'us-gov-east-1'];
  localStorage.setItem('SORVANTA_SETTINGS', JSON.stringify({ excludedRegions: [...inherited, 'eu-west-1'] }));
  open(
    profile('dev', [region('af-south-1', 'orders'), region('eu-west-1', 'orders')], { defaultRegion: 'af-south-1' }),
  );
  expect(rows()).toEqual(['af-south-1', 'orders']);
  // An @ with a profile name starts a search, so the results are options and no longer tree items.
  await userEvent.type(filter(), '@dev');
  expect(screen.getAllByRole('option').map(({ title }) => title)).toEqual(['dev / af-south-1 / orders']);
  // The new list replaces the old one. Named alone, af-south-1 is now left out although it is the
  // home region, and eu-west-1 comes back.
  dispatch({ type: 'CHANGE_EXCLUDED_REGIONS', excludedRegions: ['af-south-1'] });
  expect(screen.getAllByRole('option').map(({ title }) => title)).toEqual(['dev / eu-west-1 / orders']);
});

// The facts are laid over a profile whose one region is loaded and empty. In the third row the
// sign-in under way wins over the need to sign in.
test.each([
  [{}, 'This profile has no DynamoDB tables'],
  [{ connecting: true }, 'Connecting to dev…'],
  [{ authenticationRequired: true, isSigningIn: true }, 'Connecting to dev…'],
  [{ error: timeoutError }, 'The tables of dev appear here when it can be loaded.'],
  [{ authenticationRequired: true, mfaSerial: 'arn' }, 'Sign in to see the tables of dev.'],
])('a profile without tables says why: %j', (facts, text) => {
  open(profile('dev', [region('a', '')], facts));
  expect(screen.getByText(text)).toBeDefined();
});

test('a profile whose tables may lie in excluded regions is not said to have none', () => {
  localStorage.setItem('SORVANTA_SETTINGS', '{"excludedRegions":["us-gov-west-1","eu-west-1"]}');
  open(profile('dev', [region('us-east-1', '')]));
  // Of the two excluded regions the text names only eu-west-1.
  expect(screen.getByText('You excluded eu-west-1.')).toBeDefined();
  expect(screen.queryByText('This profile has no DynamoDB tables')).toBeNull();
});

test('the home region stays in the tree when the account has not enabled it', () => {
  const disabled = { disabled: true };
  open(
    profile('dev', [region('af-south-1', '', disabled), region('b', '', disabled)], { defaultRegion: 'af-south-1' }),
  );
  // As the default region, af-south-1 keeps its row and is left out of the count below, which
  // speaks of b alone.
  expect(row('af-south-1').textContent).toContain('not enabled');
  expect(screen.getByText('1 region not enabled in this account (hidden)').title).toBe('Not enabled: b');
});

test('the home region says that it is empty as long as others are not loaded', () => {
  open(profile('dev', [region('eu-west-1', ''), unlisted('eu-west-2')], { defaultRegion: 'eu-west-1' }));
  expect(rows()).toEqual(['eu-west-1', 'eu-west-2']);
  // Now every region is known to be empty, and the home region loses its row too.
  answer('dev', region('eu-west-2', ''));
  expect(rows()).toEqual([]);
});

test('the home region stays in the tree when it fails, with the reason above it, and can be tried again', () => {
  // Failures are grouped by code and message. The differing messages keep these two apart, so
  // there are two alerts.
  const failed = (name: string, message: string) => region(name, '', { error: { ...timeoutError, message } });
  const regions = [failed('eu-west-1', 'No answer.'), region('eu-west-2', 'orders'), failed('eu-west-3', 'Denied.')];
  open(profile('dev', regions, { defaultRegion: 'eu-west-1' }));
  expect(rows()).toEqual(['eu-west-1', 'eu-west-2', 'orders']);
  expect(row('eu-west-1').textContent).toContain('failed');
  const [reason, others] = screen.getAllByRole('alert');
  expect(reason?.textContent).toContain('eu-west-1 could not be loaded');
  // The value says that the tree comes after the alert in the document.
  expect(reason?.compareDocumentPosition(screen.getByRole('tree'))).toBe(Node.DOCUMENT_POSITION_FOLLOWING);
  expect(others?.textContent).toContain('eu-west-3 could not be loaded');

  // Both panels have a Retry button, so the search is confined to the first.
  fireEvent.click(within(reason!).getByRole('button', { name: 'Retry' }));
  answer('dev', region('eu-west-1', 'users'));
  // Loading again does not open the region; its tables show after the click below.
  expect(rows()).toEqual(['eu-west-1', 'eu-west-2', 'orders']);
  fireEvent.click(row('eu-west-1'));
  expect(rows()).toEqual(['eu-west-1', 'users', 'eu-west-2', 'orders']);
  // The lengths must match too, so the retry was the only request: opening a loaded region asks
  // for nothing.
  expect(fake.sentOn('REGION_TABLES_REQUEST')).toMatchObject([{ region: 'eu-west-1' }]);
});

test('the keyboard walks the tree', async () => {
  const user = userEvent.setup();
  open(profile('dev', [region('a', 'carts orders order-events users'), region('b', 'logs')]));
  act(() => row('a').focus());
  const focused = () => document.activeElement?.getAttribute('aria-label');
  const press = async (keys: string) => {
    await user.keyboard(keys);
    return focused();
  };
  // Left closes the open region and Right opens it again; the focus stays on a.
  expect(await press('{ArrowLeft}{ArrowRight}')).toBe('a');
  // Right on an open region steps to its first table, carts, and Down goes on to orders.
  expect(await press('{ArrowRight}{ArrowDown}')).toBe('orders');
  expect(await press('{End}')).toBe('b');
  expect(await press('{Home}ord')).toBe('orders');
  // The letters add up with those typed before: 'order-' no longer fits orders, but fits
  // order-events.
  expect(await press('er-')).toBe('order-events');
  await user.keyboard('{Enter}');
  expect(shownTable()).toBe('dev#a#order-events');
  await user.keyboard('{ArrowUp}{Control>}{Enter}{/Control}');
  // Control and Enter put orders into a new tab, and the first tab keeps its table.
  expect(store.getState().tabs.map(({ tablePath }) => tablePath)).toEqual(['dev#a#order-events', 'dev#a#orders']);
  // Left on a table leads to its region, and the next Left closes that region.
  expect(await press('{ArrowLeft}')).toBe('a');
  await user.keyboard('{ArrowLeft}');
  expect(rows()).toEqual(['a', 'b']);
});

test('a search leads to the tables of other profiles', async () => {
  const user = userEvent.setup();
  open(profile('dev', [region('a', 'preorders')]), profile('prod', [region('a', 'orders'), unlisted('b')]));
  await user.type(filter(), 'orders');
  const results = () => screen.getAllByRole('option').map(({ title }) => title);
  // The text may match inside a name. The shown profile comes first, even though prod has the
  // exact name.
  expect(results()).toEqual(['dev / a / preorders', 'prod / a / orders']);
  // The tree is still mounted behind the results, but hidden, and queries by role pass over hidden
  // elements.
  expect(screen.queryByRole('tree')).toBeNull();
  expect(screen.getByText('1 region in 1 profile not loaded yet; their tables do not appear here.')).toBeDefined();

  // The first Down leads from the filter into the list, the second to the result of prod.
  await user.keyboard('{ArrowDown}{ArrowDown}{Enter}');
  expect(getSelectedTab(store.getState())).toMatchObject({ profileName: 'prod', tablePath: 'prod#a#orders' });

  // With the switch off, the text left in the filter only narrows the tree again, now that of
  // prod.
  await user.click(screen.getByRole('button', { name: 'All profiles' }));
  expect(screen.getByRole('tree', { name: 'Tables of prod' })).toBeDefined();
  await user.clear(filter());
  // The @ searches other profiles even while the switch is off.
  await user.type(filter(), '@dev');
  expect(results()).toEqual(['dev / a / preorders']);
  await user.type(filter(), ' nothing');
  expect(screen.getByText('No tables match in the regions loaded so far.')).toBeDefined();
});

test('the menu of a table found elsewhere works on that table', async () => {
  const user = userEvent.setup();
  open(profile('dev', []), profile('prod', [region('a', 'orders.archive')]));
  await user.type(filter(), 'archive');
  // The table lies in prod while dev is selected, so the menu has to take its target from the row
  // and not from the tab.
  const openMenu = () => fireEvent.contextMenu(screen.getByRole('option'));
  openMenu();
  await user.click(screen.getByRole('menuitem', { name: 'Copy table name' }));
  expect(await fake.clipboard.readText()).toBe('orders.archive');
  openMenu();
  await user.click(screen.getByRole('menuitem', { name: 'Open schema' }));
  expect(getSelectedTab(store.getState())).toMatchObject({
    profileName: 'prod',
    tablePath: 'prod#a#orders.archive',
    showData: false,
  });
});

test('a dialog of the menu is about the table that was clicked last', async () => {
  const user = userEvent.setup();
  const dialogNamed = (name: string) => (props: TableDialogProps) =>
    props.isVisible && (
      <button type="button" onClick={props.onClose}>
        {name} {props.tableName}
      </button>
    );
  Object.assign(tableDialogs, { truncate: dialogNamed('Empty'), delete: dialogNamed('Remove') });
  // Region a starts open, so both tables have rows to click.
  localStorage.setItem('OPENED_TABLES_dev', '["a"]');
  open(profile('dev', [region('a', 'orders users')]));
  fireEvent.contextMenu(row('orders'));
  await user.click(screen.getByRole('menuitem', { name: 'Truncate' }));
  // Closes the first dialog, since the click calls its `onClose`.
  await user.click(screen.getByRole('button', { name: 'Empty orders' }));
  fireEvent.contextMenu(row('users'));
  await user.click(screen.getByRole('menuitem', { name: 'Delete' }));
  expect(screen.getByRole('button', { name: 'Remove users' })).toBeDefined();
  expect(screen.queryByRole('button', { name: /Empty/ })).toBeNull();
});

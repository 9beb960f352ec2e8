/*
 * Drives the data section through its rendered grid and checks what lands in the queue of unsaved
 * changes, in the notices and in the requests to a fake platform. openNotes mounts the section,
 * answers the request for the schema and delivers three items; receive and refetch then play the
 * backend by dispatching results built from the last fetch request. Rendering sets dispatch and
 * manager, so a test can use them only after openNotes. The functions for notices are mocked, and
 * tests read their texts from the recorded calls.
 */
import { act, fireEvent, render, screen, within } from '@testing-library/react';
import userEvent, { type UserEvent } from '@testing-library/user-event';
import { useContext } from 'react';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { createFakePlatform, type FakePlatform } from '../../../../test/support/fakePlatform';
import { pretendGridSize } from '../../../../test/support/gridLayout';
import type { FetchDataResult, ItemOperation, ReadParams } from '../../../shared/protocol/tables';
import type { Item } from '../../../shared/values';
import { setPlatform } from '../../platform';
import { ScriptRunner } from '../../scripts';
import { DialogHost } from '../../state/dialogs';
import {
  notifyError,
  notifyInfo,
  notifySuccess,
  notifyWarning,
  withdrawNotice,
  withdrawNoticeWhen,
} from '../../state/Notifications';
import { ItemOperationsProvider } from '../../state/operations';
import { getSelectedTab, type TabsAction, TabsContext, TabsProvider } from '../../state/tabs';
import { dismissToast, ToastContainer } from '../../ui';
import { useUpdatesManager } from '../pending/useUpdatesManager';
import { rememberParameters } from '../query/parameters/rememberedParameters';
import { QueryStateProvider } from '../query/state/QueryStateContext';
import type { UpdatesManager } from '../types';
import { DataSection } from './DataSection';

// Vitest hoists these calls above the imports, so the section and the tests get the same mocked
// functions.
vi.mock('../../state/Notifications');
vi.mock('../../ui/editor/CodeEditor');

/**
 * Profile, region and table joined by "#"; the first part has to agree with the profileName that
 * openNotes passes.
 */
const NOTES = 'dev#eu-west-1#notes';
/**
 * The first item has a set, the second the attribute that openNotes declares as the time to live,
 * the third neither. They arrive by id; sorted by text the order is 2, 3, 1, which several tests
 * rely on.
 */
const ITEMS: Item[] = [
  { id: 1, text: 'Ring twice', tags: { $set: ['a'] } },
  { id: 2, text: 'Call first', until: 1_700_000_000 },
  { id: 3, text: 'Gift wrap' },
];

let fake: FakePlatform;
let user: UserEvent;
/**
 * This and the manager are assigned while Section renders. Before openNotes they are unset or
 * still belong to the test before.
 */
let dispatch: (action: TabsAction) => void;
let manager: UpdatesManager;

beforeEach(() => {
  // One test stores columns here, which would otherwise show up in the tests after it.
  localStorage.clear();
  vi.clearAllMocks();
  fake = createFakePlatform();
  setPlatform(fake);
  user = userEvent.setup({ delay: null });
  pretendGridSize(2000, 600);
});

// An offer such as "Keep it" that is still open at the end of a test must not be found by the next
// one.
afterEach(() => dismissToast());

/**
 * Takes the place of the section's parent and hands the tests the dispatch function and the
 * manager of pending changes. It renders nothing until the tab has a schema, that is, until
 * openNotes has dispatched the table details.
 */
function Section() {
  const tabs = useContext(TabsContext);
  dispatch = tabs.dispatch;
  manager = useUpdatesManager(fake.channelClient);
  const tab = getSelectedTab(tabs.state);
  return tab?.schema ? (
    <DataSection tab={tab} isShown updatesManager={manager} isFilteringUIVisible details="Its schema" />
  ) : null;
}

/** Opens the table and lets its items arrive. */
function openNotes(): void {
  render(
    <TabsProvider>
      <ItemOperationsProvider>
        <QueryStateProvider>
          <Section />
        </QueryStateProvider>
      </ItemOperationsProvider>
    </TabsProvider>,
  );
  act(() => dispatch({ type: 'NEW_TAB', profileName: 'dev', tablePath: NOTES }));
  // Opening the tab has sent this request, and the answer below has to carry the same key.
  const { key } = fake.sentOn('TABLE_DETAILS_REQUEST').at(-1)!;
  // The key is a number. That is why typed ids, filters on the id and the keys in expected writes
  // are numeric throughout.
  const Table = {
    TableName: 'notes',
    KeySchema: [{ AttributeName: 'id', KeyType: 'HASH' as const }],
    AttributeDefinitions: [{ AttributeName: 'id', AttributeType: 'N' as const }],
  };
  const TimeToLiveDescription = { AttributeName: 'until' };
  act(() => dispatch({ type: 'TABLE_DETAILS_RESULT', payload: { path: NOTES, key, Table, TimeToLiveDescription } }));
  receive(ITEMS);
}

/**
 * What a test may say about an answer that is not the whole result: that more parts follow, that
 * it continues earlier ones, or where the read stopped.
 */
type Part = Partial<Pick<FetchDataResult, 'isPaginatedData' | 'willStreamMore'>> & { LastEvaluatedKey?: Item };

/** Answers the last fetch, or a part of it. */
function receive(Items: Item[], params?: ReadParams, { LastEvaluatedKey, ...part }: Part = {}): void {
  // The result is built from the newest request, so a test must have caused the right one before
  // it calls this.
  const request = fake.sentOn('FETCH_DATA_REQUEST').at(-1)!;
  const data = { Items, Count: Items.length, ScannedCount: Items.length, LastEvaluatedKey };
  // A remaining key stands for a read that stopped early, so it comes with a reason; without it
  // the read counts as complete.
  const stopReason = LastEvaluatedKey ? ('item-limit' as const) : undefined;
  const stats = { miliseconds: 1, bytes: 1, consumedCapacity: 1, pages: 1, stopReason };
  // Later entries win: the fields of the request come first, then parameters that a test wants the
  // answer to have instead, then the two flags, which a given part may replace.
  const payload = {
    ...request,
    ...(params && { params }),
    path: NOTES,
    streamId: request.requestKey!,
    isPaginatedData: false,
    willStreamMore: false,
    ...part,
    data,
    stats: { ...stats, matchedItems: 0, scannedItems: 0, elapsedMilliseconds: 1 },
  };
  act(() => dispatch({ type: 'FETCH_DATA_RESULT', payload }));
}

const lastFetch = () => fake.sentOn('FETCH_DATA_REQUEST').at(-1)!;

/**
 * Plays a whole round: the last request is dispatched once more, and then the answer is delivered.
 * With items alone, the answer is complete and has the parameters of that request.
 */
function refetch(...answer: Parameters<typeof receive>): void {
  act(() => dispatch({ type: 'FETCH_DATA_REQUEST', params: fake.sentOn('FETCH_DATA_REQUEST').at(-1) }));
  receive(...answer);
}

/**
 * Searches inside grid cells only, since an editor, a menu or a notice may show the same text. It
 * throws when no element or more than one matches, so each use also checks that the text is there
 * once.
 */
const cell = (text: string) => screen.getByText(text, { selector: '[role=gridcell] *' });
/**
 * Looked up at each use, because the dialog closes and opens again within a test. It throws when
 * no editor is open, which makes it a check as well.
 */
const valueField = () =>
  within(screen.getByRole('dialog', { name: 'Edit Attribute' })).getByLabelText('Attribute value');
/**
 * What waits to be saved for the table, cut down to kind and parameters. An empty list means that
 * nothing is queued.
 */
const write = () => manager.getEnqueuedByTable(NOTES).map(({ operationType, params }) => ({ operationType, params }));
/**
 * Opens the menu on a cell and clicks the named entries in turn, so a submenu needs two names.
 * Without names the menu is left open for the test to go on with.
 */
const choose = async (text: string, ...entries: string[]) => {
  fireEvent.contextMenu(cell(text), { clientX: 5, clientY: 5 });
  for (const name of entries) await user.click(await screen.findByRole('menuitem', { name }));
};

test('rows that are not all stay so when the next query fails, and nothing leads on from them', () => {
  openNotes();
  // A remaining key is what makes the rows incomplete and brings the button for going on.
  refetch(ITEMS, undefined, { LastEvaluatedKey: { id: 3 } });
  screen.getByRole('button', { name: 'Resume fetching' });
  // The next query is sent and fails. The rows of the one before stay in view, so they must still
  // be called incomplete, but there must be no way to resume from them once another query has been
  // tried.
  act(() => dispatch({ type: 'FETCH_DATA_REQUEST', params: fake.sentOn('FETCH_DATA_REQUEST').at(-1) }));
  const request = fake.sentOn('FETCH_DATA_REQUEST').at(-1)!;
  const error = { kind: 'other', name: 'ValidationException', message: 'No' } as const;
  act(() => dispatch({ type: 'FETCH_DATA_ERROR', payload: { ...request, path: NOTES, error } }));
  screen.getByText('Incomplete,');
  expect(screen.queryByRole('button', { name: 'Resume fetching' })).toBeNull();
});

describe('a cell', () => {
  test('is edited where it is, and the change waits to be saved', async () => {
    openNotes();
    await user.click(cell('Call first'));
    await user.clear(valueField());
    await user.type(valueField(), 'No call{Enter}');
    expect(screen.queryByRole('dialog', { name: 'Edit Attribute' })).toBeNull();
    expect(cell('No call')).toBeTruthy();
    // Only the parts given here are compared, so the wording of the update expression stays free.
    // ":v0" is the placeholder of the first changed value.
    expect(write()).toMatchObject([
      { operationType: 'UPDATE', params: { Key: { id: 2 }, ExpressionAttributeValues: { ':v0': 'No call' } } },
    ]);
    // The focus has to return to the grid, or the keyboard could not go on from this cell.
    expect(document.activeElement?.getAttribute('role')).toBe('gridcell');
  });

  test('that was changed has its new place once the rows are sorted', async () => {
    openNotes();
    refetch([
      { id: 1, size: 5 },
      { id: 2, size: 7 },
    ]);
    await user.click(cell('5'));
    await user.clear(valueField());
    await user.type(valueField(), '9{Enter}');
    // Matches a single 5, 7 or 9, so the ids 1 and 2 are left out.
    const sizes = () => screen.getAllByText(/^[579]$/, { selector: '[role=gridcell] *' }).map(each => each.textContent);
    expect(sizes()).toEqual(['9', '7']);
    // Sorting has to use the changed value: 7 comes before 9, while the stored 5 would have kept
    // the first row on top.
    await user.click(screen.getByRole('button', { name: /^size/ }));
    expect(sizes()).toEqual(['7', '9']);
  });

  test('with a text of several lines keeps their ends', async () => {
    openNotes();
    refetch([...ITEMS, { id: 4, text: 'Ring\r\nagain' }]);
    // Testing Library collapses white space when it matches, so the space here finds the text with
    // a carriage return and a line feed.
    await user.click(cell('Ring again'));
    await user.type(valueField(), '!{Enter}');
    // The value of an HTML textarea has plain line feeds only. Adding one character must not bring
    // those into the stored text, which would change a line end that nobody touched.
    expect(write()).toMatchObject([{ params: { ExpressionAttributeValues: { ':v0': 'Ring\r\nagain!' } } }]);
  });

  test('among numbers takes a number also after a slip', async () => {
    openNotes();
    refetch([{ id: 1, size: 5 }, { id: 2, size: 7 }, { id: 3 }]);
    await user.click(cell('7'));
    // Closes the editor on 7, goes down to the row without a size and opens that cell.
    await user.keyboard('{Escape}{ArrowDown}{Enter}');
    // "q2" is no number. Two presses of Enter must neither queue it nor close the editor, since
    // the field is used again right after.
    await user.type(valueField(), 'q2{Enter}{Enter}');
    await user.clear(valueField());
    await user.type(valueField(), '12{Enter}');
    // The cell had no value of its own, yet 12 is queued as a number, like the other values of the
    // column.
    expect(write()).toMatchObject([{ params: { Key: { id: 3 }, ExpressionAttributeValues: { ':v0': 12 } } }]);
  });

  test('with true or false takes the other one also from the clipboard', async () => {
    openNotes();
    refetch([{ id: 1, paid: true }]);
    await user.click(cell('true'));
    valueField().focus();
    // This word is neither true nor false and must not count. The next one does, in spite of its
    // capitals and the spaces around it.
    await user.paste('dozens');
    await user.paste(' FALSE ');
    await user.keyboard('{Enter}');
    expect(write()).toMatchObject([{ params: { ExpressionAttributeValues: { ':v0': false } } }]);
  });

  test('that takes no number tells of those that are typed after it', async () => {
    openNotes();
    refetch([
      { id: 1, size: 5 },
      { id: 2, size: 7 },
    ]);
    await user.click(cell('5'));
    // "1,5" is not taken as a number, so the arrow cannot leave the cell. The 3 was meant for the
    // row below and must neither be added to the text here nor vanish without a word.
    await user.keyboard('{Control>}a{/Control}1,5{ArrowDown}3{ArrowDown}');
    expect(notifyWarning).toHaveBeenLastCalledWith(expect.stringContaining('"3" went nowhere'), 'stray text');
    // The second arrow was refused like the first, so the 4 is reported as well. Ctrl+S does not
    // get the refused text into the queue either.
    await user.keyboard('4{Control>}s{/Control}');
    expect(notifyWarning).toHaveBeenLastCalledWith(expect.stringContaining('"4" went nowhere'), 'stray text');
    expect(write()).toEqual([]);
    await user.keyboard('{Escape}');
  });

  test('has no value again when the text is taken back that was typed there', async () => {
    openNotes();
    refetch([{ id: 1, name: 'Ann' }, { id: 2 }]);
    await user.click(cell('Ann'));
    await user.keyboard('{Escape}{ArrowDown}{Enter}');
    await user.type(valueField(), 'Bob{Enter}');
    expect(write()).toHaveLength(1);
    // Emptied again, the cell goes back to having no value, not to an empty text. The row is then
    // as it was stored, and the change has to leave the queue.
    await user.keyboard('{Enter}');
    await user.clear(valueField());
    await user.type(valueField(), '{Enter}');
    expect(write()).toEqual([]);
  });

  test('of a key keeps its type and needs a value', async () => {
    openNotes();
    await user.click(cell('2'));
    // The table's schema fixes the type of a key attribute, so it cannot be chosen here.
    expect(screen.getByLabelText<HTMLSelectElement>('Attribute type').disabled).toBe(true);
    // JavaScript converts an empty string to 0. Saving now must be refused, or the item would
    // silently get the key 0.
    await user.clear(valueField());
    await user.click(screen.getByRole('button', { name: 'Save attribute value' }));
    expect(notifyWarning).toHaveBeenCalledWith('Enter a number before saving; an empty value is not 0.');
    expect(valueField()).toBeTruthy();
    await user.keyboard('{Escape}');
    expect(write()).toEqual([]);
  });

  test('with a set or the time to live does not open', async () => {
    openNotes();
    // Sets have no inline editor; a double click gives a notice and nothing else.
    await user.dblClick(cell('Set(1) ["a"]'));
    expect(notifyWarning).toHaveBeenCalledWith(expect.stringMatching(/^Inline editing of sets/));
    await user.hover(cell('1700000000'));
    // The button lies within the cell, but pressing it must not open the editor as a press on the
    // cell would.
    await user.click(screen.getByRole('button', { name: 'Show the time' }));
    expect(screen.queryByRole('dialog', { name: 'Edit Attribute' })).toBeNull();
    // The press still made this row the current one, so the delete keys act on item 2.
    await user.keyboard('{Control>}{Delete}{/Control}');
    expect(write()).toMatchObject([{ operationType: 'DELETE', params: { Key: { id: 2 } } }]);
  });

  test('keeps what is typed when its item moves, and overwrites nothing that has changed meanwhile', async () => {
    openNotes();
    await user.click(cell('Call first'));
    await user.type(valueField(), '!');
    // Item 2 moves from the second place to the first, and its stored text is no longer the one
    // that the editor was opened with.
    refetch([{ ...ITEMS[1], text: 'Changed' }, { id: 9 }]);
    // The field now holds "Call first!!". Enter has to be refused, as saving would overwrite
    // "Changed", which the user has not seen.
    await user.type(valueField(), '!{Enter}');
    expect(notifyWarning).toHaveBeenCalledWith(expect.stringContaining('"text" changed since you opened this item'));
    // The text from before is no longer that of the table either.
    await user.type(valueField(), '{Backspace}{Backspace}{Enter}');
    expect(notifyWarning).toHaveBeenCalledTimes(2);
    // The function handed over with the last notice tells when that notice may go. Nothing has
    // been settled here, so it has to say no.
    const [isOver] = vi.mocked(withdrawNoticeWhen).mock.lastCall!;
    expect(isOver()).toBe(false);
    await user.type(valueField(), '!!');
    // The stored text is again the one from the start, so the edit no longer rests on something
    // outdated. Two marks and then a third give "Call first!!!", which is queued.
    refetch([{ id: 9 }, { id: 8 }, ITEMS[1]!]);
    await user.type(valueField(), '!{Enter}');
    expect(write()).toMatchObject([
      { params: { Key: { id: 2 }, ExpressionAttributeValues: { ':v0': 'Call first!!!' } } },
    ]);
    expect(isOver(), 'something is queued').toBe(true);
  });

  test('that is refused says so also when other changes are saved meanwhile', async () => {
    openNotes();
    refetch([{ id: 1, size: 51 }]);
    // Another item's change, there so that executeAll has something to save while the cell is
    // still refused.
    act(() => void manager.enqueue(NOTES, 'PUT', { id: 3 }));
    await user.click(cell('51'));
    // "51x" is no number, so Enter is refused. A queue that moves for another reason must not
    // withdraw that notice, as the text is still wrong.
    await user.keyboard('x{Enter}');
    const [isOver] = vi.mocked(withdrawNoticeWhen).mock.lastCall!;
    act(() => manager.executeAll(NOTES));
    expect(isOver()).toBe(false);
  });

  test('lets the keys that delete a row alone in the list of its types', async () => {
    openNotes();
    await user.click(cell('Call first'));
    // With the focus on the list of types, Ctrl+Delete must not reach the grid, where it deletes
    // the current row.
    act(() => screen.getByLabelText('Attribute type').focus());
    await user.keyboard('{Control>}{Delete}{/Control}');
    expect(write()).toEqual([]);
  });

  test('closes its editor when its item is gone', async () => {
    openNotes();
    await user.click(cell('Call first'));
    // Nothing was typed, so nothing is lost when the editor closes, and a notice is enough. The
    // next test has typed text at this point, and there the editor stays.
    refetch([{ id: 9 }]);
    expect(screen.queryByRole('dialog')).toBeNull();
    expect(notifyWarning).toHaveBeenCalledWith(expect.stringMatching(/^This cell was closed/));
  });

  test('keeps its editor while somebody types, also when its item is gone', async () => {
    openNotes();
    await user.click(cell('Call first'));
    await user.type(valueField(), 'No');
    refetch([{ id: 9 }]);
    // Without skipClick, user.type would click the field first and could move the cursor away from
    // where the typing stopped.
    await user.type(valueField(), ' call{Enter}', { skipClick: true });
    expect(screen.queryByRole('dialog')).toBeNull();
    expect(vi.mocked(notifyInfo).mock.lastCall![0]).toContain('may be out of view');
    // Only the end is compared: whether "No" replaced the old text or was added to it does not
    // matter here.
    const change = { ':v0': expect.stringMatching(/No call$/) };
    expect(write()).toMatchObject([{ params: { Key: { id: 2 }, ExpressionAttributeValues: change } }]);
    // This notice is about a change that waits out of view. It has to stay while the change is
    // queued and may go once executeAll has taken it.
    const [isOver] = vi.mocked(withdrawNoticeWhen).mock.lastCall!;
    expect(isOver()).toBe(false);
    act(() => manager.executeAll(NOTES));
    expect(isOver(), 'it no longer waits').toBe(true);
  });

  test.each([
    { event: 'a press elsewhere', leave: () => user.click(cell('Gift wrap')) },
    {
      event: 'another table',
      // The whole table goes out of view here, not only the cell, and the offer has to come all
      // the same.
      leave: () => act(() => dispatch({ type: 'CHANGE_ACTIVE_TABLE_KEY', tableKey: 'dev#eu-west-1#x' })),
    },
  ])('that is left for $event offers to keep what was typed', async ({ leave }) => {
    // The offer is a toast, so its container has to be rendered besides the section.
    render(<ToastContainer />);
    openNotes();
    await user.click(cell('Call first'));
    await user.type(valueField(), '!');
    await leave();
    // Leaving a cell queues nothing by itself; only the button does, and it is gone once it was
    // used.
    expect(write()).toEqual([]);
    await user.click(screen.getByRole('button', { name: 'Keep it' }));
    expect(write()).toMatchObject([
      { params: { Key: { id: 2 }, ExpressionAttributeValues: { ':v0': 'Call first!' } } },
    ]);
    expect(screen.queryByRole('button', { name: 'Keep it' })).toBeNull();
  });

  test('keeps its offer when a new item with the same key is edited, and the keyboard when the space beside it is pressed', async () => {
    render(<ToastContainer />);
    openNotes();
    // Two rows now share the key 9: the queued new item "Mine" and the stored one "Theirs", which
    // arrives with the next answer.
    act(() => void manager.enqueue(NOTES, 'PUT', { id: 9, text: 'Mine' }));
    refetch([{ id: 9, text: 'Theirs' }]);
    // A click just after that might be meant for the row before.
    await new Promise(resolve => setTimeout(resolve, 500));
    await user.click(cell('Theirs'));
    await user.keyboard('One');
    // A press on the editor's own heading must leave the focus in the field, so that " two"
    // follows "One".
    await user.click(screen.getByText('Edit Attribute'));
    await user.keyboard(' two');
    // Leaving the stored row gives up "One two" with an offer to keep it. The edit that is saved
    // next belongs to the new item, and although its key is the same, it must not end that offer.
    await user.click(cell('Mine'));
    await user.keyboard('Three{Enter}');
    expect(write()).toMatchObject([{ params: { Item: { id: 9, text: 'Three' } } }]);
    screen.getByText(/without saving what you had typed: "One two"/);
  });

  test('that holds what its row shows is left without a word', async () => {
    render(<ToastContainer />);
    openNotes();
    await user.click(cell('Call first'));
    // Typed and taken back: the field equals the row again, so there is nothing that could be
    // kept.
    await user.type(valueField(), '!{Backspace}');
    await user.click(cell('Gift wrap'));
    expect(screen.queryByRole('button', { name: 'Keep it' })).toBeNull();
  });

  test('stays open over a save, with its text and cursor', async () => {
    openNotes();
    await user.click(cell('Ring twice'));
    // Four steps to the left put the cursor before "wice". The "t" typed after the save makes
    // "Ring twice" only if saving has left both the text and the cursor alone.
    await user.keyboard('Ring wice{ArrowLeft>4/}');
    act(() => fake.emit('UI/SAVE_CHANGES'));
    await user.keyboard('t');
    expect(valueField()).toHaveProperty('value', 'Ring twice');
    act(() => fake.emit('UI/SAVE_CHANGES'));
    await user.keyboard('{Control>}a{Delete}{/Control}Ring');
    act(() => fake.emit('UI/SAVE_CHANGES'));
    await user.keyboard('{Enter}');
    await user.click(cell('Call first'));
    await user.keyboard('No call');
    act(() => fake.emit('UI/SAVE_CHANGES'));
    // Both edited items are gone from the rows. The editor stays nevertheless, and " at all" joins
    // the text that the save had already queued for item 2, so one change for it is expected, not
    // two.
    refetch([{ id: 9 }]);
    await user.keyboard(' at all{Enter}');
    expect(write()).toMatchObject([
      { params: { Key: { id: 1 }, ExpressionAttributeValues: { ':v0': 'Ring' } } },
      { params: { Key: { id: 2 }, ExpressionAttributeValues: { ':v0': 'No call at all' } } },
    ]);
  });

  test('that was saved and is still open shows what has become of it', async () => {
    openNotes();
    await user.click(cell('Call first'));
    await user.keyboard('No call');
    act(() => fake.emit('UI/SAVE_CHANGES'));
    expect(valueField()).toHaveProperty('value', 'No call');
    // Nothing was typed since the save, so the editor has to follow its row: first back to the
    // stored text when the change is discarded, then on to the newer one that is read.
    act(() => manager.discardAll(NOTES));
    expect(valueField()).toHaveProperty('value', 'Call first');
    refetch([{ id: 2, text: 'Theirs' }]);
    expect(valueField()).toHaveProperty('value', 'Theirs');
    // Saving an editor that nobody has touched must queue nothing, even though it was opened on
    // another text.
    act(() => fake.emit('UI/SAVE_CHANGES'));
    expect(write()).toEqual([]);
    // What is typed now builds on "Theirs" and raises no conflict, since the editor has been
    // showing that text.
    await user.type(valueField(), '!{Enter}');
    expect(write()).toMatchObject([{ params: { ExpressionAttributeValues: { ':v0': 'Theirs!' } } }]);
  });

  test('that gets its text after all ends the offer to keep an earlier one', async () => {
    render(<ToastContainer />);
    openNotes();
    await user.click(cell('Call first'));
    await user.type(valueField(), '!');
    await user.click(cell('Gift wrap'));
    // Closes the editor that the press on "Gift wrap" opened. Closing another cell does not settle
    // the offer, so it has to be there still.
    await user.keyboard('{Escape}');
    expect(screen.getByRole('button', { name: 'Keep it' })).toBeTruthy();
    await user.click(cell('Call first'));
    // The cell now gets a text in the usual way. An offer left over from before would put the
    // older text over it.
    await user.type(valueField(), ' thing{Enter}');
    expect(screen.queryByRole('button', { name: 'Keep it' })).toBeNull();
  });

  test('of a row that has just come with another key is opened at once', async () => {
    openNotes();
    // Typing 0 after the 2 gives the key 20. The item then shows as a new row on top, and the rows
    // below move down by one.
    await user.click(screen.getAllByRole('button', { name: 'Edit id' })[1]!);
    await user.type(valueField(), '0{Enter}');
    const [inNewRow, inNext] = screen.getAllByRole('button', { name: 'Edit text' });
    // Item 1 stood on top a moment ago and has just moved. A double click there may have been
    // meant for what was in that place before, so it opens nothing.
    await user.dblClick(inNext!);
    expect(screen.queryByRole('dialog'), 'another row was there').toBeNull();
    // The new row comes from the user's own edit, so it needs no such delay.
    await user.dblClick(inNewRow!);
    expect(valueField()).toHaveProperty('value', 'Call first');
  });

  test('of an item that waits for another key changes the new row, as often as one likes', async () => {
    openNotes();
    await user.click(screen.getAllByRole('button', { name: 'Edit id' })[2]!);
    await user.type(valueField(), '0{Enter}');
    for (const text of [' A', ' B']) {
      // The rows are now 30, 1, 2 and the old 3, which stays in view while it waits to be removed.
      const [, , , struckOut] = screen.getAllByRole('button', { name: 'Edit text' });
      await user.click(struckOut!);
      await user.type(valueField(), `${text}{Enter}`);
    }
    const Item = { id: 30, text: 'Gift wrap A B' };
    // A new key means a put under the new key and a delete under the old one, in one transaction.
    // Both texts typed in the old row have to end up in the put: "Gift wrap", then " A", then "
    // B".
    expect(write()).toMatchObject([{ params: { TransactItems: [{ Put: { Item } }, { Delete: { Key: { id: 3 } } }] } }]);
  });

  test.each([{ typed: ' A' }, { typed: '' }])('follows its item that gets another key: "$typed"', async ({ typed }) => {
    openNotes();
    await user.click(screen.getAllByRole('button', { name: 'Edit id' })[2]!);
    await user.type(valueField(), '0{Enter}');
    // The fourth button is that of the old row 3, behind 30, 1 and 2.
    await user.click(screen.getAllByRole('button', { name: 'Edit text' })[3]!);
    await user.keyboard(`{End}${typed}`);
    // The move is sent while the editor is open, and what was typed in it is not part of that
    // request.
    act(() => manager.executeAll(NOTES));
    const [move] = fake.sentOn('ITEM_OPERATION_REQUESTS')[0]!;
    // One entry for each write of the transaction: the put replaced nothing, and the delete gives
    // back the former item.
    const result = { oldItems: [{}, { Item: ITEMS[2]! }] };
    act(() => fake.emit('ITEM_OPERATION_RESULT', { ...move!, endDate: '9', result }));
    expect(screen.queryByText(/^The item has left/)).toBeNull();
    // The old row has gone, but the editor has followed its item. The change is now an update
    // under key 30, with " A" from before the answer or without it.
    await user.type(valueField(), ' B{Enter}', { skipClick: true });
    expect(write()).toMatchObject([
      { params: { Key: { id: 30 }, ExpressionAttributeValues: { ':v0': `Gift wrap${typed} B` } } },
    ]);
    expect(notifyInfo).not.toHaveBeenCalledWith(expect.stringContaining('may be out of view'));
    expect(notifyWarning).not.toHaveBeenCalled();
  });

  test('stays at its item, whose new key a stored one has as well', async () => {
    openNotes();
    await user.click(screen.getAllByRole('button', { name: 'Edit id' })[2]!);
    await user.keyboard('2');
    // The item now waits for the key 2, which a stored item has as well. The key alone no longer
    // tells the two rows apart, so the place of the editor and the text of the focused row are
    // checked.
    act(() => fake.emit('UI/SAVE_CHANGES'));
    const inTopRow = '52px';
    expect(screen.getByRole('dialog').style.top).toBe(inTopRow);
    await user.keyboard('{Escape}');
    expect(document.activeElement?.closest('[role=row]')?.textContent).toContain('Gift wrap');
  });

  test('that was not loaded is not called empty', async () => {
    // Asks for a column that shows "x" within the attribute "more". It has to be stored before the
    // table opens.
    localStorage.setItem(`sorvanta.jsonColumns:${NOTES}`, '[["more","x"]]');
    openNotes();
    const hasColumn = () => screen.queryByRole('columnheader', { name: /more\.x/ }) !== null;
    // Opens the name of the second row, which has none, reads the type that is preselected and
    // closes the editor again.
    const typeOfEmpty = async () => {
      await user.click(screen.getAllByRole('button', { name: 'Edit name' })[1]!);
      const [shown] = screen.getByLabelText<HTMLSelectElement>('Attribute type').selectedOptions;
      await user.keyboard('{Escape}');
      return shown!.textContent;
    };
    const items = [{ id: 1, name: 'Ann' }, { id: 2 }];
    refetch(items);
    expect([await typeOfEmpty(), hasColumn()]).toEqual(['No value', true]);
    // The same rows, this time read with a projection. The missing name may exist in the table, so
    // the editor must not say "No value", and a column that was not asked for goes.
    refetch(items, { TableName: 'notes', ProjectionExpression: 'id' });
    expect([await typeOfEmpty(), hasColumn()]).toEqual(['As is', false]);
    // Here "more" was read in part only. That "y" came says nothing about "x", so its column stays
    // away.
    refetch([{ id: 1, more: { y: 1 } }], { TableName: 'notes', ProjectionExpression: 'id, more.y' });
    expect(hasColumn()).toBe(false);
  });

  test('of a copied item takes another key, and the keys of the row still mean the copy', async () => {
    openNotes();
    // A queued copy of item 3 under the same key. It comes on top as a row of its own beside the
    // stored one.
    act(() => void manager.enqueue(NOTES, 'PUT', ITEMS[2]!));
    // For a moment, the row that has come there opens nothing.
    const field = await vi.waitFor(async () => {
      await user.click(screen.getAllByRole('button', { name: 'Edit id' })[0]!);
      return valueField();
    });
    // The copy gets the key 30. The delete keys then have to take the copy out of the queue; a
    // deletion of the stored item 3 would show up there instead.
    await user.type(field, '0{Enter}{Control>}{Delete}{/Control}');
    expect(write()).toEqual([]);

    // The copy of the first row stands right above it.
    act(() => void manager.enqueue(NOTES, 'PUT', ITEMS[0]!));
    await user.click(screen.getAllByRole('button', { name: 'Edit id' })[0]!);
    // The first press drops the copy, and the row below moves up. The second one must not fall on
    // that stored item, which nobody has selected.
    for (let time = 0; time < 2; time++) await user.keyboard('{Control>}{Delete}{/Control}');
    expect(write()).toEqual([]);

    // Two copies this time. They are selected together by Ctrl and a click, and again the first
    // Delete removes both while the second must find nothing to act on.
    act(() => ITEMS.slice(1).forEach(item => void manager.enqueue(NOTES, 'PUT', item)));
    const [first, second] = screen.getAllByRole('button', { name: 'Edit text' });
    await user.click(first!);
    await user.keyboard('{Escape}{Control>}');
    await user.click(second!);
    await user.keyboard('{Delete}{Delete}{/Control}');
    expect(write()).toEqual([]);
  });

  test('leads on by Tab, one column after the other, past values that are too much for a cell', async () => {
    openNotes();
    refetch([{ id: 1, a: 'x', b: { $set: ['y'] }, c: 5 }, { id: 2 }]);
    await user.click(screen.getAllByRole('button', { name: 'Edit a' })[1]!);
    // "red" goes into "a" of the second row. The column "b" holds sets and takes no text here, so
    // "no place" must not slip into "c"; the next Tab leads there, and 7 is taken.
    await user.keyboard('red{Enter}{Tab}no place{Tab}7{Enter}');
    await user.click(screen.getByRole('button', { name: 'Edit b' }));
    expect(notifyWarning).toHaveBeenCalledWith(expect.stringMatching(/^Other items have sets/));
    // Both cells belong to one item, so they share one update with two values.
    expect(write()).toMatchObject([{ params: { ExpressionAttributeValues: { ':v0': 'red', ':v1': 7 } } }]);
  });

  test('leads on to the one below by an arrow, where Enter may be meant to open it', async () => {
    openNotes();
    await user.click(cell('Ring twice'));
    // There is no row above the first one, so the arrow closes the editor instead of leading on.
    await user.keyboard('one{ArrowUp}');
    expect(screen.queryByRole('dialog')).toBeNull();
    // After an arrow the editor below is already open. Enter before any typing may be meant to
    // open it, so it must not close it: "three" still has to reach the third row. The arrows down
    // and up in between pass cells without changing them.
    await user.keyboard('{Enter}one{ArrowDown}{ArrowDown}{ArrowUp}two{ArrowDown}{Enter}three{Enter}');
    const values = ['one', 'two', 'three'].map(text => ({ ':v0': text }));
    expect(write()).toMatchObject(values.map(ExpressionAttributeValues => ({ params: { ExpressionAttributeValues } })));
    await user.keyboard('{Control>}{Backspace}{/Control}');
    expect(valueField()).toHaveProperty('value', 'three');
    // From a text that was corrected, nobody can tell where the next one is meant to go.
    await user.keyboard('{End}!{ArrowDown}lost{Enter}');
    // The correction itself is kept. Only "lost" found no cell, and it is reported rather than put
    // into some row.
    expect(cell('three!')).toBeTruthy();
    expect(notifyWarning).toHaveBeenCalledWith(expect.stringMatching(/^This text went nowhere/));
  });

  test('that is too much for an editor is passed by the arrows, and what is typed there is told', async () => {
    openNotes();
    refetch([
      { id: 1, a: 1 },
      { id: 2, a: { $set: [2] } },
      { id: 3, a: 3 },
    ]);
    await user.click(screen.getAllByRole('button', { name: 'Edit a' })[0]!);
    // The second row holds a set, so the arrow has no editor to open there. 42 is reported as
    // lost, and the next arrow leads on to the third row, which takes 43.
    await user.keyboard('41{ArrowDown}42{ArrowDown}43{Enter}');
    expect(notifyWarning).toHaveBeenCalledWith(expect.stringMatching(/^This text went nowhere/));
    const values = [41, 43].map(number => ({ params: { ExpressionAttributeValues: { ':v0': number } } }));
    expect(write()).toMatchObject(values);
  });

  test('that cannot be left yet loses neither its text nor what is typed next without a word', async () => {
    openNotes();
    await user.click(screen.getAllByRole('button', { name: 'Edit id' })[1]!);
    await user.clear(valueField());
    // "2,5" is no number, so Tab cannot leave the cell. "late again" was meant for the next one;
    // the field must keep "2,5" unmixed, and the stray text is told.
    await user.keyboard('2,5{Tab}late again{Tab}');
    expect(notifyWarning).toHaveBeenCalledWith(expect.stringContaining('"2,5" is not a valid'));
    expect(notifyWarning).toHaveBeenLastCalledWith(expect.stringContaining('"late again" went nowhere'), 'stray text');
    expect(valueField()).toHaveProperty('value', '2,5');
    // Enter tries to save once more, and the notice has to name the reason again, since the one
    // about the stray text came last.
    await user.keyboard('{Enter}');
    expect(notifyWarning).toHaveBeenLastCalledWith(expect.stringContaining('"2,5" is not a valid'));
  });

  test('without a value stays so unless something is typed, which is a text', async () => {
    openNotes();
    // The first row holds a stored null, the second has no such attribute at all. Both count as
    // without a value here.
    refetch([{ id: 1, text: null }, { id: 2 }]);
    const emptyCell = () => screen.getAllByRole('button', { name: 'Edit text' })[1]!;
    await user.click(emptyCell());
    // Typed and removed again: no empty text may be queued for an attribute that does not exist.
    await user.type(valueField(), 'a{Backspace}{Enter}');
    expect(write()).toEqual([]);
    await user.click(emptyCell());
    // What looks like a boolean or a number stays a text in both cells; nothing is converted by
    // its looks.
    await user.type(valueField(), 'true{Enter}');
    await user.click(cell('NULL'));
    await user.type(valueField(), '5{Enter}');
    expect(write()).toMatchObject(
      ['true', '5'].map(text => ({ params: { ExpressionAttributeValues: { ':v0': text } } })),
    );
  });
});

describe('rows', () => {
  test('that are selected are deleted together', async () => {
    openNotes();
    await user.click(cell('Ring twice'));
    // Escape closes the editor, so that the next keys reach the grid. Shift with the arrow then
    // adds the second row to the selection.
    await user.keyboard('{Escape}{Shift>}{ArrowDown}{/Shift}{Control>}{Delete}{/Control}');
    expect(write()).toMatchObject([{ params: { Key: { id: 1 } } }, { params: { Key: { id: 2 } } }]);
    // Once the deletions are queued the selection is cleared, so a further press cannot act on the
    // same rows.
    expect(screen.queryAllByRole('row', { selected: true })).toEqual([]);
  });

  test('that were opened are those that the keyboard acts on', async () => {
    openNotes();
    await user.click(cell('Ring twice'));
    await user.keyboard('{Escape}{Alt>}');
    await user.click(cell('Gift wrap'));
    // The press with Alt opened the third row. When that is closed, the delete keys must act on
    // this row and not on the first, which was opened earlier.
    await user.keyboard('{/Alt}{Escape}{Control>}{Delete}{/Control}');
    expect(write()).toMatchObject([{ params: { Key: { id: 3 } } }]);
  });

  test('that are selected get their changes taken back together', async () => {
    openNotes();
    await user.click(cell('Call first'));
    await user.keyboard('{Escape}{Shift>}{ArrowDown}{/Shift}{Control>}{Delete}{/Control}');
    expect(write()).toHaveLength(2);
    await user.click(cell('Call first'));
    await user.keyboard('{Escape}{Shift>}{ArrowDown}{/Shift}');
    // The menu is opened on a row within the selection, so its entry counts for both rows and the
    // queue becomes empty.
    await choose('Call first', 'Discard these changes');
    expect(write()).toEqual([]);
  });

  test('that were selected before another query are not deleted out of sight', async () => {
    openNotes();
    await user.click(cell('Ring twice'));
    await user.keyboard('{Escape}');
    const params = { TableName: 'notes', FilterExpression: 'id < :three' };
    const request = { ...fake.sentOn('FETCH_DATA_REQUEST').at(-1)!, params };
    // The new query is on its way while the rows of the old one are still shown. Selecting and
    // deleting now would hit rows that may not be part of the coming answer.
    act(() => dispatch({ type: 'FETCH_DATA_REQUEST', params: request }));
    await user.keyboard('{Control>}a{Delete}{/Control}');
    expect(notifyWarning).toHaveBeenCalledWith(expect.stringContaining('those of the query before'));
    // The answer has the very items that were selected before, in reverse order. The earlier
    // selection must not carry over to them.
    receive(ITEMS.toReversed(), params);
    await user.keyboard('{Control>}{Delete}{/Control}');
    expect(write()).toEqual([]);
  });

  test('get no column from a change of an item that is not among them', async () => {
    openNotes();
    await user.click(cell('Call first'));
    await user.type(valueField(), '!{Enter}');
    // The query does not ask for "text", so only an unsaved change can bring that column.
    const sql = 'SELECT id, until FROM notes WHERE id = 1';
    const heading = () => screen.queryByRole('button', { name: 'text' });
    act(() => dispatch({ type: 'FETCH_DATA_REQUEST', params: { ...lastFetch(), sql } }));
    // The changed item 2 is not in this answer, so its change must not add a column.
    receive([{ id: 1 }]);
    expect(heading()).toBeNull();
    act(() => dispatch({ type: 'FETCH_DATA_REQUEST', params: { ...lastFetch(), sql } }));
    // Now item 2 is among the rows and its change brings the column. Item 3 has to say that its
    // text was not loaded, since the query tells nothing about it.
    receive([{ id: 2 }, { id: 3 }]);
    expect(heading()).not.toBeNull();
    expect(screen.getAllByRole('button', { name: 'Edit text' }).map(({ textContent }) => textContent)).toEqual([
      'Call first!',
      'not loaded',
    ]);
  });

  test('keep their places while they are read again, can be copied and deleted', async () => {
    openNotes();
    await user.click(screen.getByRole('button', { name: 'text' }));
    // Gives one word for each row. The heading holds none of the three, hence the undefined in
    // front.
    const shown = () => screen.getAllByRole('row').map(row => row.textContent?.match(/Call|Gift|Ring/)?.[0]);
    const order = [undefined, 'Call', 'Gift', 'Ring'];
    expect(shown()).toEqual(order);
    await user.click(cell('Gift wrap'));
    await user.keyboard('{Escape}{Shift>}{ArrowDown}{/Shift}');

    // The first part of a new read has item 1 alone, with more to come. The other rows must not
    // vanish or move in the meantime.
    refetch([{ ...ITEMS[0]!, text: 'Ring once' }], undefined, { willStreamMore: true });
    expect(shown()).toEqual(order);
    await user.keyboard('{Control>}c{Delete}{/Control}');
    // The copy follows the order on the screen, 3 before 1. Item 1 already has its new text, while
    // item 3 is still the one from the read before.
    expect(JSON.parse(await fake.clipboard.readText())).toEqual([ITEMS[2], { ...ITEMS[0], text: 'Ring once' }]);
    const deletions = [{ params: { Key: { id: 3 } } }, { params: { Key: { id: 1 } } }];
    expect(write()).toMatchObject(deletions);

    // The rest arrives as a continuation. Neither the order nor the queued deletions may change
    // with it.
    receive(ITEMS.slice(1), undefined, { isPaginatedData: true });
    expect(shown()).toEqual(order);
    expect(write()).toMatchObject(deletions);
  });

  test('of another table can be read only', async () => {
    openNotes();
    // The answer names another table than the one of the tab. The id 1 may mean another item here,
    // so neither an edit nor a deletion may be queued.
    refetch([{ id: 1, text: 'From elsewhere' }], { TableName: 'drafts' });
    expect(screen.getByText(/^These rows come from table drafts/)).toBeTruthy();
    await user.click(cell('From elsewhere'));
    await user.keyboard('{Control>}{Delete}{/Control}');
    expect(notifyWarning).toHaveBeenCalledWith(expect.stringMatching(/^These rows come from table drafts/));
    expect([write(), screen.queryByRole('dialog')]).toEqual([[], null]);
    refetch(ITEMS, { TableName: 'notes' });
    // The notice has lost its ground once the rows come from the table itself again. It is
    // withdrawn by its kind and its exact text.
    expect(withdrawNotice).toHaveBeenCalledWith('warning', vi.mocked(notifyWarning).mock.lastCall![0]);
  });

  test('are copied as they will be saved', async () => {
    openNotes();
    await user.click(cell('Gift wrap'));
    await user.clear(valueField());
    await user.type(valueField(), 'No wrap{Enter}');
    // The clipboard has to get the row with its waiting change, not the stored "Gift wrap".
    await choose('No wrap', 'Copy');
    expect(JSON.parse(await fake.clipboard.readText())).toEqual([{ id: 3, text: 'No wrap' }]);
  });
});

test('a filter on a key has the type of the key, and no note says otherwise', async () => {
  openNotes();
  await user.type(screen.getByPlaceholderText('Attribute name'), 'id{Tab}');
  // The field yields a text, but the key is a number. Taken as a text, the 3 would match nothing,
  // and a note would say that the attribute holds numbers.
  await user.type(screen.getByPlaceholderText('Attribute value'), '3{Enter}');
  receive(ITEMS.slice(2));
  expect(screen.queryByText(/holds numbers/)).toBeNull();
});

test('a refetch repeats the last query, not the filter that is being typed', async () => {
  openNotes();
  await user.type(screen.getByPlaceholderText('Attribute name'), 'text{Tab}');
  // Typed but not run, so it must not get into the repeated request.
  await user.type(screen.getByPlaceholderText('Attribute value'), 'Ri');
  const [first] = fake.sentOn('FETCH_DATA_REQUEST');
  await user.click(screen.getByRole('button', { name: 'Refetch table data' }));
  expect(fake.sentOn('FETCH_DATA_REQUEST').map(({ params }) => params)).toEqual([first?.params, first?.params]);
  expect(fake.sentOn('TABLE_DETAILS_REQUEST'), 'the table may have another key now').toHaveLength(2);
});

describe('the menu of a row', () => {
  test('selects the row that it is opened on, and is missing on headings', async () => {
    openNotes();
    await user.click(cell('Ring twice'));
    await user.keyboard('{Escape}');
    await choose('Gift wrap');
    // The option "hidden" also finds rows outside the accessibility tree, where an open menu may
    // put them. The selection has moved from the first row to the third.
    expect(screen.getAllByRole('row', { selected: true, hidden: true }).map(row => row.textContent)).toEqual([
      '3Gift wrap',
    ]);
    // One selected row has nothing to be compared with.
    expect(screen.getByRole('menuitem', { name: 'Compare selected items…' }).ariaDisabled).toBe('true');
    await user.keyboard('{Escape}');
    fireEvent.contextMenu(screen.getByRole('columnheader', { name: /text/ }));
    expect(screen.queryByRole('menu')).toBeNull();
  });

  test('acts on the rows that it was opened on, also when some of them are gone since', async () => {
    openNotes();
    await user.click(cell('Ring twice'));
    await user.keyboard('{Escape}{Shift>}{ArrowDown}{/Shift}');
    await choose('Ring twice');
    // Item 1 leaves the grid while the menu is open. Copying still gives both items as they were
    // when the menu was opened.
    refetch(ITEMS.slice(1));
    await user.click(screen.getByRole('menuitem', { name: 'Copy' }));
    expect(JSON.parse(await fake.clipboard.readText())).toEqual(ITEMS.slice(0, 2));
  });

  test('opens its row as it reads now', async () => {
    openNotes();
    await choose('Ring twice');
    // Editing differs from copying: it has to start from the text that was read last, or saving
    // could bring back the old one.
    refetch([{ id: 1, text: 'Ring once' }]);
    await user.click(screen.getByTitle('Edit Item'));
    expect(await screen.findByLabelText('Item JSON')).toHaveProperty('value', expect.stringContaining('Ring once'));
  });

  test('deletes no other item that has come to its place', async () => {
    openNotes();
    refetch([{ id: 1, pet: 'Rex', owner: 'Smith', work: 'surgery' }]);
    await choose('Rex');
    // The key is the same, but nothing else is. A deletion by key alone would remove an item that
    // the user has not chosen.
    refetch([{ id: 1, pet: 'Luna', owner: 'Jones', work: 'nails' }]);
    await user.click(screen.getByRole('menuitem', { name: /^Delete/ }));
    expect(write()).toEqual([]);
  });

  test('finds numbers by their number', async () => {
    openNotes();
    // The entry shows the id in quotes like a text. The value in the scan has to be the number 2,
    // or a numeric key would not match it.
    await choose('2', 'Filter with...', "id > '2'");
    const { operationType, params } = fake.sentOn('FETCH_DATA_REQUEST').at(-1)!;
    expect([operationType, Object.values(params?.ExpressionAttributeValues ?? {})]).toEqual(['SCAN', [2]]);
  });
});

test('what is saved to a file is what the grid shows', async () => {
  openNotes();
  // Prepares the answer of the next save dialog. The attempt without a selection must end before
  // that dialog, so the answer is still there for the export that follows.
  fake.saveDialogs.push({ canceled: false, filePath: '/notes.json' });
  await user.click(screen.getByRole('button', { name: 'text' }));
  await user.click(screen.getByRole('button', { name: 'Export' }));
  await user.click(await screen.findByRole('menuitem', { name: 'Selection to file' }));
  expect(notifyInfo).toHaveBeenCalledWith('Please select records first');
  await user.click(screen.getByRole('button', { name: 'Export' }));
  await user.click(await screen.findByRole('menuitem', { name: 'Current Results to file' }));
  // The request is sent only after the save dialog has answered, so it is waited for.
  await expect.poll(() => fake.sentOn('SAVE_RESULTS_REQUEST')).toHaveLength(1);
  const [saved] = fake.sentOn('SAVE_RESULTS_REQUEST');
  // The file follows the grid, which is sorted by text, not the order in which the items arrived.
  expect((saved as { items: Item[] }).items.map(({ id }) => id)).toEqual([2, 3, 1]);
});

test('a comparison says which of the items has changes that are not saved', async () => {
  openNotes();
  await user.click(cell('Call first'));
  await user.type(valueField(), '!{Enter}');
  await user.click(cell('Ring twice'));
  await user.keyboard('{Escape}{Shift>}{ArrowDown}{/Shift}');
  await choose('Ring twice', 'Compare selected items…');
  const names = within(screen.getByRole('dialog'))
    .getAllByRole('columnheader')
    .map(({ textContent }) => textContent);
  // The first heading belongs to no item and is left out. Only item 2 has a waiting change, and
  // only its column may say so.
  expect(names.slice(1)).toEqual(['Upper selected item', 'Lower selected item, with your unsaved changes']);
});

test('rows that lack attributes are not called identical', async () => {
  openNotes();
  // Only "text" was read, so the rows lack their keys. They agree in what was loaded, and the
  // comparison must claim no more than that.
  refetch([{ text: 'A' }, { text: 'A' }], { TableName: 'notes', ProjectionExpression: 'text' });
  const [first] = screen.getAllByText('A', { selector: '[role=gridcell] *' });
  await user.click(first!);
  await user.keyboard('{Shift>}{ArrowDown}{/Shift}');
  fireEvent.contextMenu(first!, { clientX: 5, clientY: 5 });
  await user.click(screen.getByRole('menuitem', { name: 'Compare selected items…' }));
  expect(screen.getByText('What was loaded of these items is identical')).toBeTruthy();
});

test('a query with parameters stays the one that ran when another tab gives them other values', async () => {
  openNotes();
  await user.type(screen.getByPlaceholderText('Attribute name'), 'text{Tab}');
  await user.click(screen.getByPlaceholderText('Attribute value'));
  // Pasted, because user-event reads braces in typed text as the names of keys.
  await user.paste('{{text}}');
  await user.click(document.getElementById('query-or-scan')!);
  const dialog = within(screen.getByRole('dialog'));
  await user.click(dialog.getByRole('textbox'));
  await user.paste('Gift wrap');
  await user.click(dialog.getByRole('button', { name: 'Run' }));
  receive([ITEMS[2]!]);
  // Changes the remembered value after the query has run with "Gift wrap", as another tab of this
  // table would do. The rows must still count as those of the query that ran.
  rememberParameters(NOTES, { text: 'Ring twice' });
  refetch([ITEMS[2]!]);
  expect(screen.queryByText(/is another one/)).toBeNull();
});

test('who takes rows out of the grid is told what they lack', async () => {
  openNotes();
  // Exports and returns the text of the last success notice. The count is taken first so that the
  // poll waits for this request and not for an earlier one, and the result repeats its requestId
  // and fileName to be matched with it.
  const save = async (entry: string) => {
    const { length: count } = fake.sentOn('SAVE_RESULTS_REQUEST');
    fake.saveDialogs.push({ canceled: false, filePath: '/notes.json' });
    await user.click(screen.getByRole('button', { name: 'Export' }));
    await user.click(await screen.findByRole('menuitem', { name: entry }));
    await expect.poll(() => fake.sentOn('SAVE_RESULTS_REQUEST')).toHaveLength(count + 1);
    const { requestId, fileName } = fake.sentOn('SAVE_RESULTS_REQUEST').at(-1)!;
    act(() => fake.emit('SAVE_RESULTS_RESULT', { requestId, fileName, status: 'OK' }));
    return vi.mocked(notifySuccess).mock.lastCall?.[0];
  };
  const saved = 'Saved 3 items to /notes.json.';
  const isIncomplete = expect.stringContaining('There may be more items in the table, which were not loaded.');
  // All rows stay in view while they are read again.
  refetch(ITEMS.slice(0, 1), undefined, { willStreamMore: true });
  expect(await save('Current Results to file')).toBe(saved);
  // One read that stopped early, then a new one of which only the first part has come. The rows in
  // view still stem from the incomplete read, and the notice has to say so.
  refetch(ITEMS, undefined, { LastEvaluatedKey: { id: 3 } });
  refetch(ITEMS.slice(0, 1), undefined, { willStreamMore: true });
  expect(await save('Current Results to file')).toEqual(isIncomplete);

  // Complete in number but not in attributes, so this needs another remark, both for the file and
  // for the clipboard.
  refetch(ITEMS, { TableName: 'notes', ProjectionExpression: 'id, text' });
  const isPartial = 'These rows hold only some attributes of their items';
  expect(await save('Current Results to file')).toBe(`${saved} ${isPartial}, and so does the file.`);
  await choose('Gift wrap', 'Copy');
  expect(notifySuccess).toHaveBeenLastCalledWith(`Copied to clipboard! ${isPartial}.`);

  refetch(ITEMS);
  // The row waits to be deleted but is still stored. The export leaves it out, so the notice has
  // to mention the unsaved changes.
  act(() => void manager.deleteRows(NOTES, [ITEMS[1]!]));
  expect(await save('Current Results to file')).toContain('The file has changes that were not saved yet.');
});

test('what leaves the grid is the table as it will be, without rows that wait to be deleted or moved', async () => {
  openNotes();
  await user.click(cell('1'));
  await user.clear(valueField());
  // Item 1 waits for the key 7, and item 2 is set to be deleted just below. The table as it will
  // be then holds 7 and 3, although the old rows 1 and 2 are still shown.
  await user.type(valueField(), '7{Enter}');
  act(() => void manager.deleteRows(NOTES, [ITEMS[1]!]));
  const files = ['/all.json', '/selected.json'];
  fake.saveDialogs.push(...files.map(filePath => ({ canceled: false, filePath })));
  await user.click(screen.getByRole('button', { name: 'Export' }));
  await user.click(await screen.findByRole('menuitem', { name: 'Current Results to file' }));
  // Rows that have just moved open nothing.
  await new Promise(resolve => setTimeout(resolve, 500));
  await user.click(cell('7'));
  await user.keyboard('{Escape}{Control>}a{/Control}');
  await user.click(screen.getByRole('button', { name: 'Export' }));
  await user.click(await screen.findByRole('menuitem', { name: 'Selection to file' }));
  await expect.poll(() => fake.sentOn('SAVE_RESULTS_REQUEST')).toHaveLength(2);
  const saved = fake.sentOn('SAVE_RESULTS_REQUEST').map(request => (request as { items: Item[] }).items);
  // Both files hold the same two items. Ctrl+A also selected the rows that wait to go, and the
  // export has to leave them out.
  expect(saved).toEqual(files.map(() => [{ ...ITEMS[0], id: 7 }, ITEMS[2]]));

  // The dialog for copying is shown by this host, which openNotes does not render. Its title
  // counts 2 items, again without the rows that wait to go.
  render(<DialogHost />);
  await choose('7', 'Copy to table...');
  const dialog = screen.getByRole('dialog', { name: 'Copy 2 items from notes to table...' });
  await user.click(within(dialog).getByRole('button', { name: 'Cancel' }));
  await user.click(cell('2'));
  // The only selected row waits to be deleted, so no item is left for an edit and a notice takes
  // the place of the dialog.
  await choose('2', 'Bulk edit selected...');
  expect(notifyInfo).toHaveBeenCalledWith('The selected rows were waiting to be deleted, or to get another key.');
});

test('rows that are not all stay so when another way of filtering is chosen', async () => {
  openNotes();
  refetch(ITEMS, undefined, { LastEvaluatedKey: { id: 3 } });
  expect(screen.getByRole('button', { name: 'Resume fetching' })).toBeTruthy();
  // The rows are still those of the read that stopped early, so they stay incomplete. Resuming
  // would no longer fit the kind of query that is now chosen, so the button goes.
  act(() => dispatch({ type: 'SET_FILTERING_TYPE', filteringType: 'SQL' }));
  expect(screen.getByText('Incomplete,')).toBeTruthy();
  expect(screen.queryByRole('button', { name: 'Resume fetching' })).toBeNull();
});

test('a script gets the stored items, and its output is what is saved to a file', async () => {
  openNotes();
  await user.click(cell('Call first'));
  await user.type(valueField(), '!{Enter}');
  const output = [{ total: 3 }, { total: 3 }];
  const run = vi.spyOn(ScriptRunner.prototype, 'run');
  // No script really runs. The mock returns two equal rows, which cannot be mistaken for the three
  // stored items.
  run.mockResolvedValue({ status: 'done', rows: output, wasPromise: false });
  await user.click(screen.getByRole('button', { name: 'Terminal' }));
  refetch(ITEMS, undefined, { LastEvaluatedKey: { id: 3 } });
  expect(screen.getByText('Scripts get the 3 loaded items only. There may be more.')).toBeTruthy();
  refetch(ITEMS);
  expect(screen.queryByText(/^Scripts get the 3/)).toBeNull();
  expect(screen.getByText('Scripts get the items without your unsaved changes.')).toBeTruthy();
  const save = async () => {
    fake.saveDialogs.push({ canceled: false, filePath: '/notes.json' });
    await user.click(screen.getByRole('button', { name: 'Export' }));
    await user.click(await screen.findByRole('menuitem', { name: 'Current Results to file' }));
  };
  // Exported before a run, the file holds the grid with the unsaved "Call first!". After the run
  // the same entry has to save the output of the script.
  await save();
  await user.click(screen.getByRole('button', { name: 'Run' }));
  await screen.findByRole('columnheader', { name: /total/ });
  // The script gets the items as they are stored, without the waiting mark behind "Call first".
  expect(run).toHaveBeenCalledWith(expect.objectContaining({ terminal: expect.objectContaining({ items: ITEMS }) }));
  expect(screen.getByText(/^The rows are what the last finished run returned/)).toBeTruthy();
  await save();
  await expect.poll(() => fake.sentOn('SAVE_RESULTS_REQUEST')).toHaveLength(2);
  const [before, after] = fake.sentOn('SAVE_RESULTS_REQUEST');
  expect(before).toMatchObject({ items: [ITEMS[0], { text: 'Call first!' }, ITEMS[2]] });
  expect(after).toMatchObject({ items: output });
  // A later read must not push the output out of the grid; the note then says that the items were
  // read again.
  refetch(ITEMS);
  expect(screen.getByText(/^The rows are what the last finished run returned. The items were read/)).toBeTruthy();

  const update = { requestId: 'edit', tablePath: NOTES, done: 0, total: 9, updated: 0, failed: 0, skipped: 0 };
  const tell = (phase: 'updating' | 'done') =>
    act(() => fake.emit('BULK_UPDATE_PROGRESS', { ...update, phase, cancelled: false, changes: [] }));
  // Clears the recorded calls only; the mocked result stays in place for the next runs.
  run.mockClear();
  // While a bulk update of this table is under way the loaded items may be outdated at any moment,
  // so Run has to refuse until its end is told.
  tell('updating');
  await user.click(screen.getByRole('button', { name: 'Run' }));
  await screen.findByText(/Changes of this table were being saved/);
  expect(run).not.toHaveBeenCalled();
  tell('done');
  await user.click(screen.getByRole('button', { name: 'Run' }));
  await expect.poll(() => run).toHaveBeenCalledOnce();

  run.mockClear();
  // The same rule holds for queued changes that are being saved: the write has been sent and no
  // answer has come, so the script must not start.
  act(() => manager.executeAll(NOTES));
  await user.click(screen.getByRole('button', { name: 'Run' }));
  await screen.findByText(/Changes of this table were being saved/);
  expect(run).not.toHaveBeenCalled();
});

test('beside a script no cell is said to open, and no item to be gone when it returns nothing', async () => {
  openNotes();
  vi.spyOn(ScriptRunner.prototype, 'run').mockResolvedValue({ status: 'done', rows: [], wasPromise: false });
  await user.click(screen.getByRole('button', { name: 'Terminal' }));
  // This press gives the one notice expected below. The text typed after it has no cell to go to,
  // but it must not cause a second notice.
  await user.click(cell('Call first'));
  await user.keyboard('later{Enter}');
  expect(notifyWarning).toHaveBeenCalledExactlyOnceWith(expect.stringMatching(/while the terminal is open\.$/));
  await user.click(screen.getByRole('button', { name: 'Run' }));
  await screen.findByText('The script returned no rows');
});

test('a new item starts from the key and waits like any other change', async () => {
  openNotes();
  await user.click(screen.getByRole('button', { name: 'Add item' }));
  const editor = await screen.findByLabelText<HTMLTextAreaElement>('Item JSON');
  // The key attribute is given with an empty text, whatever its type, so the user has to fill it
  // in.
  expect(editor.value).toBe('{"id": ""}');
  fireEvent.change(editor, { target: { value: '{"id": 7, "text": "New"}' } });
  await user.click(screen.getByRole('button', { name: 'Save new item' }));
  expect(cell('New')).toBeTruthy();
  // Checks that the put carries some condition, not how it is worded.
  expect(write()).toMatchObject([{ params: { Item: { id: 7 }, ConditionExpression: expect.any(String) } }]);
  expect(notifyError).not.toHaveBeenCalled();
});

test('an open editor finds its item that gets its former key back, and none opens on a row that has no future', async () => {
  openNotes();
  // Alt held during the press opens the whole item as JSON rather than the single cell.
  const openEditor = async (text: string) => {
    await user.keyboard('{Alt>}');
    await user.click(cell(text));
    await user.keyboard('{/Alt}');
  };
  act(() => {
    // Gives item 3 the key 30; its former state goes along, so that the move can remove the old
    // key. Both steps share one act, so the move is sent at once.
    manager.enqueue(NOTES, 'PUT', { ...ITEMS[2]!, id: 30 }, true, ITEMS[2]);
    manager.executeAll(NOTES);
  });
  const [move] = fake.sentOn('ITEM_OPERATION_REQUESTS')[0]!;
  // Confirms a write that moves an item: the first entry is for the put, the second returns the
  // item that stood under the key left behind.
  const answer = (write: ItemOperation | undefined, Item: Item) =>
    act(() => fake.emit('ITEM_OPERATION_RESULT', { ...write!, endDate: '9', result: { oldItems: [{}, { Item }] } }));
  answer(move, ITEMS[2]!);
  await user.click(screen.getByRole('button', { name: 'History' }));
  // Undoing sends a further move, from key 30 back to 3, which is answered only after the editor
  // has been opened and changed.
  await user.click(screen.getByRole('button', { name: /^Undo last/ }));
  await user.click(screen.getByRole('button', { name: 'Close' }));
  // For a moment, the row that has come back opens nothing.
  const text = await vi.waitFor(async () => {
    await openEditor('Gift wrap');
    return screen.getByLabelText('Item JSON');
  });
  // The text still names key 30. Before it is saved, the answer to the undo gives the item its key
  // 3 back. The save has to become a plain update under key 3, not another move.
  fireEvent.change(text, { target: { value: '{"id": 30, "text": "No wrap"}' } });
  answer(fake.sentOn('ITEM_OPERATION_REQUEST').at(-1), { ...ITEMS[2]!, id: 30 });
  await user.click(screen.getByRole('button', { name: /^Save item changes/i }));
  expect(write()).toMatchObject([{ operationType: 'UPDATE', params: { Key: { id: 3 } } }]);

  // This deletion has already been sent, so it can no longer be discarded and an edit would have
  // no item to go to.
  act(() => {
    manager.deleteRows(NOTES, [ITEMS[0]!]);
    manager.executeAll(NOTES);
  });
  await openEditor('Ring twice');
  expect(notifyWarning).toHaveBeenLastCalledWith('This row was just being deleted.');
  act(() => {
    // Item 2 first waits for the key 20 and is then set to be deleted. Nothing has been sent, so
    // the notice can tell the user to discard the deletion before editing.
    manager.enqueue(NOTES, 'PUT', { ...ITEMS[1]!, id: 20 }, true, ITEMS[1]);
    manager.deleteRows(NOTES, [ITEMS[1]!]);
  });
  await openEditor('Call first');
  expect(notifyWarning).toHaveBeenLastCalledWith(expect.stringContaining('Discard its deletion first'));
  expect(screen.queryByRole('dialog')).toBeNull();
});

test('what else there is to know of the table takes the place of its items', async () => {
  openNotes();
  await user.click(screen.getByRole('radio', { name: 'Schema' }));
  expect(screen.getByText('Its schema')).toBeDefined();
  // The grid is removed, not just covered, and the button for new items goes with it. Going back
  // to the data has to bring the grid again.
  expect(screen.queryByRole('grid')).toBeNull();
  expect(screen.queryByRole('button', { name: 'Add item' })).toBeNull();
  await user.click(screen.getByRole('radio', { name: 'Data' }));
  expect(screen.queryByText('Its schema')).toBeNull();
  expect(screen.getByRole('grid')).toBeDefined();
});

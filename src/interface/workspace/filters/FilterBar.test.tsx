/*
 * Drives the filter bar as a user would, inside the real tab and query state, and judges it mostly
 * by the requests that reach a fake platform. `openOrders` comes first in each test: it opens a
 * tab, answers the request for the table's details and then the first fetch, if there was one.
 * Later answers are given with `receivePage`, which replies to the newest fetch. `Bar` passes the
 * tabs' `dispatch` out to the tests, so they can deliver results and close or switch tabs.
 */
import { act, render, screen } from '@testing-library/react';
import userEvent, { type UserEvent } from '@testing-library/user-event';
import { useContext } from 'react';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { createFakePlatform, type FakePlatform } from '../../../../test/support/fakePlatform';
import { ORDERS_SCHEMA } from '../../../../test/support/ordersTab';
import type { FetchDataRequest } from '../../../shared/protocol/tables';
import type { Item } from '../../../shared/values';
import { setPlatform } from '../../platform';
import { notifyError, notifyWarning, withdrawNotice } from '../../state/Notifications';
import { type InitialFilters, type TabsAction, TabsContext, TabsProvider } from '../../state/tabs';
import { ToastContainer } from '../../ui';
import { typedTexts } from '../editor/useTypedText';
import { QueryStateProvider } from '../query/state/QueryStateContext';
import { FilterBar } from './FilterBar';

// Turns the notices into spies. Their calls are cleared before each test, so a test may count them
// exactly.
vi.mock('../../state/Notifications');
vi.mock('../../ui/editor/CodeEditor');

const ORDERS = 'work#eu-west-1#Orders';
/**
 * Fits the editor of either text mode, so the same lookup works after a switch between them.
 */
const EDITOR = { name: /^(?:Request parameters|PartiQL statement)$/ };

let fake: FakePlatform;
let user: UserEvent;
let dispatch: (action: TabsAction) => void;

beforeEach(() => {
  localStorage.clear();
  vi.clearAllMocks();
  fake = createFakePlatform();
  setPlatform(fake);
  // Without a delay, user-event does not wait on a timer between keystrokes.
  user = userEvent.setup({ delay: null });
});

/**
 * Renders nothing until the tab has its schema, so the filter bar mounts only after
 * `TABLE_DETAILS_RESULT`.
 */
function Bar() {
  const tabs = useContext(TabsContext);
  dispatch = tabs.dispatch;
  const tab = tabs.state.tabs.find(({ key }) => key === tabs.state.selectedTabKey);
  return tab?.schema ? <FilterBar tab={tab} isShown /> : null;
}

/** Opens the table and lets its first items arrive. */
function openOrders(initialFiltersValue?: InitialFilters): void {
  render(
    <TabsProvider>
      <QueryStateProvider>
        <Bar />
      </QueryStateProvider>
    </TabsProvider>,
  );
  act(() => dispatch({ type: 'NEW_TAB', profileName: 'work', tablePath: ORDERS, initialFiltersValue }));
  // The answer has to carry the key of the tab that asked, and that key is known only from the
  // request.
  const { key } = fake.sentOn('TABLE_DETAILS_REQUEST').at(-1)!;
  act(() => dispatch({ type: 'TABLE_DETAILS_RESULT', payload: { path: ORDERS, key, Table: ORDERS_SCHEMA } }));
  // Ends the fetch that opening the table started. While a fetch runs, the run button can be
  // disabled.
  receivePage();
}

/**
 * Answers the newest fetch, or does nothing if there was none. With `willStreamMore` the stream
 * stays open after this page, which a test needs in order to pause it.
 */
function receivePage({ willStreamMore = false, items = [] as Item[] } = {}): void {
  const request = lastFetch();
  if (!request) return;
  const stats = {
    miliseconds: 1,
    bytes: 1,
    consumedCapacity: 1,
    pages: 1,
    matchedItems: 0,
    scannedItems: 0,
    elapsedMilliseconds: 1,
  };
  // The request is spread in so that its keys match, and its `requestKey` doubles as the id of the
  // stream.
  const page = { ...request, path: ORDERS, streamId: request.requestKey, isPaginatedData: false, willStreamMore };
  act(() => dispatch({ type: 'FETCH_DATA_RESULT', payload: { ...page, data: { Items: items }, stats } }));
}

/**
 * Returns the same object until another fetch is sent. Tests rely on this when they compare with
 * `toBe` to learn whether something ran.
 */
function lastFetch(): FetchDataRequest | undefined {
  return fake.sentOn('FETCH_DATA_REQUEST').at(-1);
}

/** The new row shows its suggestions, which cover the rest. */
async function addFilter(): Promise<void> {
  await user.click(screen.getByText('Add filter'));
  await user.keyboard('{Escape}');
}

/**
 * Pastes instead of typing, because user-event reads braces in typed text as key names, and a
 * value such as "{{text}}" has to arrive unchanged. `position` counts the filter rows from 0.
 */
async function fillIn(position: number, name: string, value: string): Promise<void> {
  await user.click(screen.getAllByPlaceholderText('Attribute name')[position]!);
  await user.paste(name);
  await user.click(screen.getAllByPlaceholderText('Attribute value')[position]!);
  await user.paste(value);
}

test('what is typed into the filters is what Enter asks for', async () => {
  openOrders();
  const runButton = () => document.getElementById('query-or-scan')!;
  expect(runButton().textContent).toBe('Scan');
  await fillIn(0, 'customer', '12');
  expect(runButton().textContent).toBe('Query');
  await addFilter();
  await fillIn(1, 'info.size', '5');
  // `getByLabelText` fails on several matches, so this also shows that the row for `customer`
  // offers no choice of type.
  await user.selectOptions(screen.getByLabelText('Value type'), 'Number');
  await user.selectOptions(screen.getByLabelText('Operator'), '>=');
  await user.selectOptions(screen.getByLabelText('Sort order'), 'Desc');
  // The 0 goes behind the 5 that is already there, so Enter asks for 50.
  await user.type(screen.getAllByPlaceholderText('Attribute value')[1]!, '0{Enter}');

  const { params, operationType } = lastFetch()!;
  expect(operationType).toBe('QUERY');
  expect(params).toMatchObject({ IndexName: 'ByCustomer', ScanIndexForward: false });
  // The nested name is split at its dot into two placeholders, while `customer` stays one. Its 12
  // is sent as a number although no type was chosen for it.
  expect(Object.values(params!.ExpressionAttributeNames!)).toEqual(['customer', 'info', 'size']);
  expect(Object.values(params!.ExpressionAttributeValues!)).toEqual([12, 50]);
});

test('a value of several lines is searched as it was pasted', async () => {
  openOrders();
  // A single-line input would drop the line break on pasting, so the value field has to be one
  // that keeps it.
  await fillIn(0, 'note', 'ring twice\nask for Ann');
  await user.keyboard('{Enter}');
  expect(Object.values(lastFetch()!.params!.ExpressionAttributeValues!)).toEqual(['ring twice\nask for Ann']);
});

test('cells and lines that are pasted into a list become its members', async () => {
  openOrders();
  await user.selectOptions(screen.getByLabelText('Operator'), 'In');
  await user.click(screen.getByPlaceholderText(/^Comma-separated values/));
  // The tests' page lacks the command.
  document.execCommand = vi.fn(() => true);
  // Five texts are pasted but only three calls are expected. "a, b" and the JSON list are left to
  // the normal paste. In "a,b\nc" the line break separates the members, so the comma belongs to
  // the first one and both are quoted.
  for (const text of ['A-1\n', 'a\tb\r\nc\n', 'a,b\nc', 'a, b', '[\n  "a"\n]']) await user.paste(text);
  const lists = ['A-1', 'a, b, c', '"a,b", "c"'];
  expect(vi.mocked(document.execCommand).mock.calls).toEqual(lists.map(text => ['insertText', false, text]));
});

test('the value of a filter and its type outlive the types that the operator passes on the way to another', async () => {
  openOrders();
  await fillIn(0, 'note', '5');
  await user.selectOptions(screen.getByLabelText('Value type'), 'Number');
  const operator = screen.getByLabelText('Operator');
  await user.selectOptions(operator, 'Type Is');
  // The list of types starts at its own value, S, and must not take over the 5. That 5 has to be
  // there again once the operator is one that compares values.
  expect(screen.getByLabelText('DynamoDB attribute type')).toHaveProperty('value', 'S');
  await user.selectOptions(operator, '>=');
  expect(screen.getByPlaceholderText('Attribute value')).toHaveProperty('value', '5');
  expect(screen.getByLabelText('Value type')).toHaveProperty('value', 'Number');
});

test('a text that is typed at the button behind a filter does not remove it', async () => {
  openOrders();
  await user.type(screen.getByLabelText('Attribute name'), 'city{Escape}');
  // Focused without a click, since a click would remove the filter. Enter on a focused button
  // normally presses it, and here it must not, because it ends a typed text.
  act(() => screen.getByRole('button', { name: 'Remove filter' }).focus());
  await user.keyboard('IT{Enter}');
  expect(notifyWarning).toHaveBeenCalledWith(expect.stringContaining('"IT" went nowhere'), 'stray text');
  expect(screen.getByLabelText('Attribute name')).toHaveProperty('value', 'city');
});

test('a value that is typed right after a nested name goes past the lists between them', async () => {
  openOrders();
  await addFilter();
  await user.click(screen.getAllByPlaceholderText('Attribute name').at(-1)!);
  // Tab leads to the operator, where ">" is typed. The focus has to stay there, and the text that
  // follows must reach the value field whole, from its first 0 on, instead of picking entries in
  // the lists on the way.
  await user.keyboard('address.city{Tab}>');
  expect(document.activeElement).toBe(screen.getAllByLabelText('Operator').at(-1));
  await user.keyboard('04103 Leipzig');
  expect(screen.getAllByPlaceholderText('Attribute value').at(-1)).toHaveProperty('value', '04103 Leipzig');
  expect(notifyWarning).not.toHaveBeenCalled();
});

test('a search that finds nothing leaves the names of attributes and the focus for the next one', async () => {
  openOrders();
  await user.click(screen.getByRole('button', { name: 'Scan' }));
  // The only page with items, and so the only source for the name "weight". The later, empty page
  // must not wipe it out.
  receivePage({ items: [{ id: 'A-1', weight: 5 }] });
  await fillIn(0, 'customer', '12');
  await user.click(screen.getByRole('button', { name: 'Query' }));
  receivePage();
  // Pressing this button replaces it with its opposite. The focus has to move to the new one, or a
  // keyboard user would lose their place.
  act(() => screen.getByRole('button', { name: 'Use scan instead' }).focus());
  await user.keyboard('{Enter}');
  expect(document.activeElement?.textContent).toBe('Use Query on index "ByCustomer" instead');

  await user.click(screen.getByText('SQL'));
  await user.click(screen.getByText('Simple'));
  await addFilter();
  await user.type(screen.getAllByPlaceholderText('Attribute name')[1]!, 'wei');
  expect(screen.getByRole('option', { name: 'weight' })).toBeTruthy();
});

test('what is typed for a table waits there while the tab shows another one', async () => {
  openOrders();
  await fillIn(0, 'note', 'half a thought');
  // Goes to the other table and back. The text must be missing on the first round and present on
  // the second, which shows that it is kept for each table and not just for the tab.
  for (const path of ['work#eu-west-1#Customers', ORDERS]) {
    act(() => dispatch({ type: 'CHANGE_ACTIVE_TABLE_KEY', tableKey: path }));
    const { key } = fake.sentOn('TABLE_DETAILS_REQUEST').at(-1)!;
    act(() => dispatch({ type: 'TABLE_DETAILS_RESULT', payload: { path, key, Table: ORDERS_SCHEMA } }));
    expect(screen.queryByDisplayValue('half a thought') !== null).toBe(path === ORDERS);
  }
});

test('a Scan names the index that would avoid it, whoever has chosen the Scan', async () => {
  openOrders();
  await fillIn(0, 'id', 'A-1');
  // Two filters on the same attribute lead to a Scan that the user did not choose. The hint must
  // appear for this kind too, and taking it has to put the named index into the next request.
  for (const position of [1, 2]) {
    await addFilter();
    await fillIn(position, 'date', '2024');
  }
  expect(document.getElementById('query-or-scan')?.textContent).toBe('Scan');
  await user.click(screen.getByText('Use Query on index "ByTotal" instead'));
  await user.click(screen.getByRole('button', { name: 'Query' }));
  expect(lastFetch()?.params?.IndexName).toBe('ByTotal');
});

test('the user learns which items the chosen index lacks', async () => {
  openOrders();
  await fillIn(0, 'customer', '12');
  // `getByText` throws when nothing matches, so the call is itself the check. Once a filter asks
  // for a certain "total", items without it could not match anyway, and the warning goes.
  screen.getByText(/^Sorvanta will run a Query using index "ByCustomer". Items without "total" are not in it\./);
  await addFilter();
  await fillIn(1, 'total', '5');
  expect(screen.queryByText(/Items without/)).toBeNull();
});

test('filters with an open group do not run', async () => {
  openOrders();
  await fillIn(0, 'note', 'x');
  await addFilter();
  await user.click(screen.getAllByLabelText('Start group')[0]!);
  expect(screen.getByRole('alert').textContent).toContain('1 filter group is not closed. Fix the "(" and ")" markers');
  expect(screen.getByRole('button', { name: 'Scan' })).toHaveProperty('disabled', true);
  const before = lastFetch();
  // The command does not pass through the disabled button, so the run itself has to refuse as
  // well.
  act(() => fake.emit('UI/QUERY'));
  const text = '1 filter group is not closed.';
  // The last argument is the name under which the notice is withdrawn when the group is closed, so
  // it must equal the text given to `withdrawNotice` below.
  expect(notifyError).toHaveBeenCalledExactlyOnceWith(text, 'Cannot run filters', undefined, text);
  expect(lastFetch()).toBe(before);
  expect(withdrawNotice).not.toHaveBeenCalled();
  await user.click(screen.getAllByLabelText('End group')[0]!);
  expect(withdrawNotice).toHaveBeenCalledWith('error', text);
});

test('parameters are asked for, filled in for the run only, and offered again', async () => {
  openOrders();
  await fillIn(0, 'note', '{{text}}');
  await user.click(screen.getByRole('button', { name: 'Scan' }));
  await user.type(screen.getByRole('textbox', { name: 'Value for text' }), "it's{Enter}");
  expect(Object.values(lastFetch()!.params!.ExpressionAttributeValues!)).toEqual(["it's"]);
  // The filter still shows the placeholder: the answer went into the request alone. The next run
  // asks again and offers the last answer.
  screen.getByDisplayValue('{{text}}');
  act(() => fake.emit('UI/QUERY'));
  expect(screen.getByRole('textbox', { name: 'Value for text' })).toHaveProperty('value', "it's");
});

test('a parameter in a comment is neither announced nor asked for', () => {
  // The placeholder stands behind `--`. The statement goes out on opening, comment included,
  // without a question that would hold it up.
  const sqlQuery = 'SELECT * FROM Orders -- {{old}}';
  openOrders({ filteringType: 'SQL', sqlQuery });
  expect(lastFetch()?.sql).toBe(sqlQuery);
  expect(screen.queryByText(/^Parameters:/)).toBeNull();
});

test('a saved query runs once as soon as its table is known', () => {
  const filterExpressions = [{ id: 'a', attributeName: 'order-status', attributeValue: 'open', operator: '=' }];
  openOrders({ favoriteId: 'f', favoriteName: 'Open', filteringType: 'SIMPLE', filterExpressions });
  // Exactly one fetch: a plain Scan of the table must not go out ahead of the saved query.
  expect(fake.sentOn('FETCH_DATA_REQUEST')).toHaveLength(1);
  expect(lastFetch()?.params).toMatchObject({ IndexName: 'ByStatus', ExpressionAttributeValues: { ':pkey': 'open' } });
  screen.getByDisplayValue('order-status');
});

test('the other modes start from the filters or from an example, and run what stands in the editor', async () => {
  openOrders();
  await fillIn(0, 'id', 'A-1');
  await user.click(screen.getByRole('radio', { name: 'Query' }));
  // A function, since the editor is looked up anew after each switch of mode.
  const editor = () => screen.getByRole<HTMLTextAreaElement>('textbox', EDITOR);
  expect(JSON.parse(editor().value)).toMatchObject({ KeyConditionExpression: '#DDB_id = :pkey' });

  await user.click(screen.getByRole('radio', { name: 'SQL' }));
  expect(editor().value).toMatch(/^SELECT \*\n {2}FROM "Orders"\n/);
  await user.clear(editor());
  await user.type(editor(), "SELECT * FROM Orders WHERE id = 'A-1'");
  screen.getByText("Uses the table's key");
  await user.click(screen.getByRole('button', { name: 'Execute' }));
  expect(lastFetch()).toMatchObject({ sql: "SELECT * FROM Orders WHERE id = 'A-1'" });
  // Disabled while the answer is outstanding. `receivePage` then completes the fetch.
  expect(screen.getByRole('button', { name: 'Execute' })).toHaveProperty('disabled', true);
  receivePage();
});

test('a statement that never ran outlives its tab', async () => {
  openOrders();
  render(<ToastContainer />);
  const editor = () => screen.getByRole<HTMLTextAreaElement>('textbox', EDITOR);
  await user.click(screen.getByRole('radio', { name: 'SQL' }));
  await user.clear(editor());
  await user.click(editor());
  // The example was cleared and nothing typed yet, so there is no text to lose. The count is
  // polled after the paste because it may rise a little later.
  expect(typedTexts.getState()).toBe(0);
  await user.paste('SELECT id FROM Orders');
  // The next start would tell of it.
  await expect.poll(() => typedTexts.getState()).toBe(1);

  // The fetch carries the key of its tab. With the tab closed, the statement survives only in the
  // toast, whose button copies it to the clipboard.
  act(() => dispatch({ type: 'CLOSE_TAB', tabKey: lastFetch()!.key }));
  await user.click(await screen.findByRole('button', { name: 'Keep it' }));
  await expect.poll(() => fake.clipboard.readText()).toBe('SELECT id FROM Orders');
});

test('a filter that never ran does not go without a word', async () => {
  openOrders();
  render(<ToastContainer />);
  const isAsked = () => !window.dispatchEvent(new Event('beforeunload', { cancelable: true }));
  await fillIn(0, 'note', 'bring a lamp');
  expect(isAsked()).toBe(true);
  await user.keyboard('{Enter}');
  expect(isAsked()).toBe(false);
  // The value field still has the focus after Enter, so this extends text that has just run and
  // makes it unsaved again. Choosing a pattern then replaces the filter, and the offer must hold
  // the longer text.
  await user.keyboard(' and gloves');
  await user.click(screen.getByRole('button', { name: 'Query patterns' }));
  await user.click(screen.getByRole('menuitem', { name: /^Index: ByCustomer/ }));
  await user.click(await screen.findByRole('button', { name: 'Keep it' }));
  await expect.poll(() => fake.clipboard.readText()).toBe('note = bring a lamp and gloves');
});

// Pressing the button is not enough to count as a run: the first text cannot be parsed, and the
// second waits for a confirmation that Escape turns down. Both must still make the browser ask,
// which is why `dispatchEvent` returns false.
test.each([
  ['a request that cannot be read', 'Query', '{"TableName": "Orders",'],
  ['a statement that was not confirmed', 'SQL', "DELETE FROM Orders WHERE id = '1'"],
])('%s has not run', async (_text, mode, text) => {
  openOrders();
  await user.click(screen.getByRole('radio', { name: mode }));
  await user.clear(screen.getByRole('textbox', EDITOR));
  await user.click(screen.getByRole('textbox', EDITOR));
  await user.paste(text);
  await user.click(screen.getByRole('button', { name: 'Execute' }));
  await user.keyboard('{Escape}');
  expect(window.dispatchEvent(new Event('beforeunload', { cancelable: true }))).toBe(false);
});

test('Ctrl+Enter runs the parameters of a request', async () => {
  openOrders();
  await user.click(screen.getByRole('radio', { name: 'Query' }));
  const before = lastFetch();
  await user.click(screen.getByRole('textbox', EDITOR));
  await user.keyboard('{Control>}{Enter}{/Control}');
  expect(lastFetch()).not.toBe(before);
});

test('typed parameters that never ran are offered when the simple filters take their place', async () => {
  openOrders();
  render(<ToastContainer />);
  const open = (mode: string) => user.click(screen.getByRole('radio', { name: mode }));
  const offers = () => screen.queryAllByText(/^No longer in the filter bar/).map(({ textContent }) => textContent);
  await open('Query');
  await open('Simple');
  await fillIn(0, 'note', 'x');
  await open('Query');
  // So far the parameters came from the filters and nobody typed into them, so replacing them
  // loses nothing and no offer is due.
  expect(offers()).toEqual([]);
  await user.clear(screen.getByRole('textbox', EDITOR));
  await user.click(screen.getByRole('textbox', EDITOR));
  await user.paste('{"TableName": "Typed"}');
  await open('Simple');
  await open('Query');
  // Only the typed request is offered, and only once, although the mode was switched twice.
  expect(offers()).toEqual([expect.stringContaining('Typed')]);
});

describe('statements that write', () => {
  async function execute(statements: string): Promise<void> {
    await user.click(screen.getByRole('radio', { name: 'SQL' }));
    const editor = screen.getByRole('textbox', EDITOR);
    await user.clear(editor);
    await user.click(editor);
    await user.paste(statements);
    await user.click(screen.getByRole('button', { name: 'Execute' }));
  }
  const runButton = () => screen.getByRole<HTMLButtonElement>('button', { name: /^Run/ });
  const sent = () => fake.sentOn('EXECUTE_STATEMENT_REQUEST');

  test('wait for the word that empties a table, and say what else is wrong with them', async () => {
    openOrders();
    // The first WHERE is in a comment, so that statement would delete every row and needs the
    // typed word. The second has a real condition but names another table.
    await execute("DELETE FROM Orders -- WHERE\n; DELETE FROM Customers WHERE id = '1'");
    screen.getByText(/^Statement 2 targets a table other than/);
    // Typed without a click, so the field has to have the focus when the question opens. Lower
    // case does not count, and Enter must not get past the disabled button.
    await user.keyboard('delete{Enter}');
    expect([runButton().disabled, sent()]).toEqual([true, []]);
    await user.clear(screen.getByLabelText('Type DELETE to confirm'));
    await user.keyboard('DELETE');
    expect(runButton().disabled).toBe(false);
    await user.keyboard('{Escape}');
    expect(sent()).toEqual([]);
  });

  // The first case mixes in a SELECT, the second has 101 statements, one more than fits. Either
  // way the checkbox is disabled, and the hint gives the reason.
  test.each([
    { statements: 'SELECT 1; UPDATE Orders SET a = 1', hint: /^Only INSERT, UPDATE and DELETE/ },
    { statements: 'UPDATE Orders SET a = 1;'.repeat(101), hint: /^A transaction holds at most 100/ },
  ])('cannot be a transaction: $hint', async ({ statements, hint }) => {
    openOrders();
    await execute(statements);
    screen.getByText(hint);
    expect(screen.getByLabelText<HTMLInputElement>(/^Run as a transaction/).disabled).toBe(true);
  });

  // After an internal error nobody knows whether the change was made, so the message says so and
  // the rows are fetched once more. A validation error means that DynamoDB refused the statement,
  // so the rows are still right.
  test.each([
    { code: 'InternalServerError', error: 'Broken. The table may have taken the change all the same.', reads: 1 },
    { code: 'ValidationException', error: 'Broken.', reads: 0 },
  ])('have their rows read again when they may have been carried out: $code', async ({ code, error, reads }) => {
    openOrders();
    const statement = "UPDATE Orders SET a = 1 WHERE id = '1'";
    const failure = { kind: 'other', code, message: 'Broken.' } as const;
    fake.onInvoke('EXECUTE_STATEMENT_REQUEST', ({ requestId }) => ({
      requestId,
      mode: 'sequential',
      results: [{ statement, kind: 'update', ok: false, durationMs: 1, error: failure }],
      failedIndex: 0,
      durationMs: 1,
    }));
    const before = fake.sentOn('FETCH_DATA_REQUEST').length;
    await execute(statement);
    await user.click(runButton());
    const text = `Statement 1 failed after 0 succeeded: ${error}`;
    expect(notifyError).toHaveBeenCalledExactlyOnceWith(text, 'PartiQL statements failed');
    expect(fake.sentOn('FETCH_DATA_REQUEST')).toHaveLength(before + reads);
    // The repeated fetch needs its answer, as the button for the next statement is disabled while
    // one runs.
    if (reads > 0) receivePage();

    // What came of them does not stand over the rows of the next statement.
    const results = () => screen.queryByRole('region', { name: 'PartiQL results' });
    expect(results()).toBeTruthy();
    await execute('SELECT * FROM Orders');
    expect(results()).toBeNull();
  });
});

test('the Space bar pauses the stream, unless it types a space', async () => {
  openOrders();
  await user.click(screen.getByRole('button', { name: 'Scan' }));
  // Leaves the stream open, since only a running one can be paused.
  receivePage({ willStreamMore: true });
  const { streamId } = lastFetch()!;
  await user.type(screen.getByPlaceholderText('Attribute value'), ' ');
  expect(fake.sentOn('PAUSE_STREAM_REQUEST')).not.toContain(streamId);
  // Without a focused field the space is no longer text and has to reach the shortcut. The
  // stream's id must then be among the pause requests, and the button for pausing goes.
  act(() => (document.activeElement as HTMLElement).blur());
  await user.keyboard(' ');
  expect(fake.sentOn('PAUSE_STREAM_REQUEST')).toContain(streamId);
  expect(screen.queryByRole('button', { name: 'Pause' })).toBeNull();
});

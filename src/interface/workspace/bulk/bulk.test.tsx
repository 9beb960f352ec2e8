/*
 * Tests the bulk edit from its pure helpers up to the whole dialog. The first tests call the
 * builder, the preview, the type advice and the description of the target directly. The others
 * render the dialog with `open` on a fake platform, fill in one row and apply it with `addOne`,
 * and then play the service: `tell` sends progress, and `finish` or `loseAnswer` ends the request.
 * Results are read from the screen, the history entries, the requests sent and the mocked
 * notifications. The fake platform and the mocks are renewed before each test, so call counts
 * start at zero.
 */
import { act, fireEvent, render, screen, within } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { beforeEach, expect, test, vi } from 'vitest';
import { createFakePlatform, type FakePlatform } from '../../../../test/support/fakePlatform';
import { ordersTab } from '../../../../test/support/ordersTab';
import type { BulkUpdateProgress, BulkUpdateResult, BulkUpdateStart } from '../../../shared/protocol/tableTools';
import type { Item } from '../../../shared/values';
import { setPlatform } from '../../platform';
import { notifyError, notifyInfo, notifySuccess, notifyWarning, withdrawNotice } from '../../state/Notifications';
import { ItemOperationsContext, type ItemOperationsState } from '../../state/operations';
import type { TabRecord } from '../../state/tabs';
import { ToastContainer } from '../../ui';
import { createStore } from '../../utils/createStore';
import { createItemHistoryStore, ItemHistoryContext } from '../history/ItemHistoryContext';
import { commonTypeOf } from '../paths/heldTypes';
import type { PendingServices } from '../pending/PendingServices';
import { newUpdateClause, newUpdateCondition, type UpdateClause, type UpdateCondition } from '../updates/updateClauses';
import { adviseType } from './adviseType';
import { BulkEditModal, type BulkEditModalProps } from './BulkEditModal';
import { buildBulkUpdateExpression } from './buildBulkUpdateExpression';
import { followLeftUpdates } from './followLeftUpdates';
import { describeMatchingSource } from './matchingSource';
import { previewBulkEdit } from './previewBulkEdit';
import { UnseenValues } from './UnseenValues';

// Replaces the exports by mocks, so the tests below read which notices were given from the calls
// and not from the screen.
vi.mock('../../state/Notifications');

test('clauses and conditions become one request', () => {
  // The third and fourth paths both become "#a_b" once the hyphen is replaced. The third row is
  // built first and gets the plain name, the fourth gets "#a_b_2", although its SET section is
  // printed before ADD. The value of the REMOVE row is never read. The long number is beyond what
  // a JavaScript number holds exactly, so it has to stay a text inside `$number`.
  const clauses = [
    newUpdateClause({ path: 'profile.tags[0]', value: 'done' }),
    newUpdateClause({ action: 'REMOVE', path: ' old ', value: 'ignored' }),
    newUpdateClause({ action: 'ADD', path: 'a-b', valueType: 'number', value: '1' }),
    newUpdateClause({ path: 'a_b', valueType: 'number', value: '12345678901234567890' }),
  ];
  // The first condition has no value but still counts, which is why the value names start at
  // ":cond_c1".
  const conditions = [
    newUpdateCondition({ path: 'old', operator: 'attribute_exists' }),
    newUpdateCondition({ path: 'name', operator: 'begins_with', value: 'A' }),
    newUpdateCondition({ path: 'total', operator: '>=', valueType: 'number', value: '5' }),
  ];
  expect(buildBulkUpdateExpression(clauses, conditions)).toEqual({
    problems: [],
    request: {
      UpdateExpression: 'SET #profile.#tags[0] = :set_profile_tags, #a_b_2 = :set_a_b REMOVE #old ADD #a_b :add_a_b',
      ConditionExpression: 'attribute_exists(#old) AND begins_with(#name, :cond_c1) AND #total >= :cond_c2',
      ExpressionAttributeNames: {
        '#profile': 'profile',
        '#tags': 'tags',
        '#old': 'old',
        '#a_b': 'a-b',
        '#a_b_2': 'a_b',
        '#name': 'name',
        '#total': 'total',
      },
      ExpressionAttributeValues: {
        ':set_profile_tags': 'done',
        ':add_a_b': 1,
        ':set_a_b': { $number: '12345678901234567890' },
        ':cond_c1': 'A',
        ':cond_c2': 5,
      },
    },
  });
});

// The rows build on each other. Row 2 fails on its value but keeps its claim on "a", so row 3,
// equal after trimming, is a duplicate, and row 6 overlaps it. Row 5 is refused only because "id"
// is handed over as a key name.
test('every problem names its row', () => {
  const clauses = [
    newUpdateClause({ path: ' ' }),
    newUpdateClause({ path: 'a', valueType: 'number', value: 'x' }),
    newUpdateClause({ path: 'a ' }),
    newUpdateClause({ action: 'ADD', path: 'b', valueType: 'string' }),
    newUpdateClause({ path: 'id', value: 'x' }),
    newUpdateClause({ path: 'a[0]', value: 'x' }),
  ];
  expect(buildBulkUpdateExpression(clauses, [newUpdateCondition()], ['id']).problems).toEqual([
    'Row 1: the attribute path is empty.',
    'Row 2: "x" is not a valid DynamoDB number.',
    'Row 3: "a" is already used by another row (DynamoDB rejects overlapping paths).',
    'Row 4: ADD does not accept a String value.',
    'Row 5: "id" belongs to the key, which only the rows and the item editor can change.',
    'Row 6: "a[0]" overlaps "a" of another row, which DynamoDB rejects.',
    'Condition 1: the attribute path is empty.',
  ]);
  // Without rows there is no row number to name, so the sentence stands alone.
  expect(buildBulkUpdateExpression([], []).problems).toEqual(['Add at least one update row.']);
});

test('the preview knows what cannot be removed', () => {
  // The path goes one level down, which brings out the three cases: the place exists, only its
  // parent exists, or the parent is absent too.
  const { request } = buildBulkUpdateExpression([newUpdateClause({ action: 'REMOVE', path: 'shirt.given' })], []);
  const items = [{ id: 'a', shirt: { given: true } }, { id: 'b', shirt: {} }, { id: 'c' }];
  // When "shirt" was loaded only in part, the outcome cannot be worked out, so the preview gives
  // an error in place of a guess.
  const [partial] = previewBulkEdit(items, request, { keyNames: ['id'], partialAttributes: ['shirt'] });
  expect(partial?.error).toContain('Only a part of "shirt" was asked for');
  // Removing "given" from the first item leaves an empty map, not an absent attribute. The second
  // has nothing to remove and shows no change. The third has no "shirt" at all, and the update
  // would fail there.
  expect(previewBulkEdit(items, request, { keyNames: ['id'] })).toMatchObject([
    { changes: [{ attribute: 'shirt', after: {} }] },
    { changes: [] },
    { error: 'Cannot remove a nested value: "shirt" does not exist on the item.' },
  ]);
});

/**
 * Made for the type advice: "age" counts as numbers although one item holds null, "mixed" has no
 * common type, and "tags" and "address" are held by one item alone.
 */
const LOADED: Item[] = [
  { id: 'a', age: 44, tags: { $set: ['x'] }, address: { zip: '02110' }, mixed: 1 },
  { id: 'b', age: null, mixed: 'x' },
];
/**
 * The fields given come last and replace the defaults, so a case names only what is special about
 * it.
 */
const change = (fields: object) => newUpdateClause({ path: 'age', value: '5', ...fields });
const condition = (fields: object) => newUpdateCondition({ path: 'age', value: '5', ...fields });

// A case without a text expects no advice. "unknown" cannot be read as a number, so there is
// nothing to offer for "age". "13,5" looks like a misspelt number and is told, but without a type
// to change to. "mixed" has no common type and is treated like a new attribute. "age[" is no
// complete path, and `contains` looks inside values, so both stay silent.
test.each<[row: UpdateClause | UpdateCondition, text?: string, valueType?: string]>([
  [change({}), '"age" holds numbers, but is set to texts.', 'number'],
  [
    change({ path: ' address.zip ', valueType: 'number' }),
    '"address.zip" holds texts, but is set to numbers.',
    'string',
  ],
  [change({ path: 'tags' }), '"tags" holds sets of texts, but is set to texts.', 'string-set'],
  [change({ value: '13,5' }), '"age" holds numbers, and "13,5" is none: it is set to a text.'],
  [condition({ operator: '>=' }), '"age" holds numbers, but is compared with texts.', 'number'],
  [change({ valueType: 'number' })],
  [change({ value: 'unknown' })],
  [change({ valueType: 'null' })],
  [change({ path: 'mixed' }), '"5" is set as a text.', 'number'],
  [change({ path: 'new' }), '"5" is set as a text.', 'number'],
  [change({ path: 'age[' })],
  [condition({ operator: 'contains' })],
])('a value of another type than all the others is told, if it could be of theirs: %j', (row, text, valueType) => {
  // The common type is worked out from the loaded items for the path that the advice has parsed,
  // as a missing value type and a missing text both come out as undefined.
  const advice = adviseType(row, path => commonTypeOf(LOADED, path));
  expect([advice?.text, advice?.valueType]).toEqual([text, valueType]);
});

const TableName = 'Orders';

// `source` is left out where a bulk edit cannot repeat what gave the rows, as with a PartiQL
// statement. The index name "table" stands for the table itself, so that description names no
// index.
test.each<{ rows: string; request: TabRecord['rowsRequest']; description: string; source?: string }>([
  { rows: 'nothing yet', request: undefined, description: 'every item of Orders (full table scan)', source: 'SCAN' },
  {
    rows: 'a scan',
    request: { operationType: 'SCAN', params: { TableName, IndexName: 'table' } },
    description: 'every item returned by the current scan (no filter: the whole table)',
    source: 'SCAN',
  },
  {
    rows: 'a scan of an index',
    request: { operationType: 'SCAN', params: { TableName, IndexName: 'byDate' } },
    description: 'every item returned by the current scan on index byDate (no filter: the whole index)',
    source: 'SCAN',
  },
  {
    rows: 'a query of an index',
    request: { operationType: 'QUERY', params: { TableName, IndexName: 'byDate', KeyConditionExpression: 'a = :a' } },
    description: 'every item returned by the current query on index byDate (with its filters)',
    source: 'QUERY',
  },
  {
    rows: 'a statement, whatever the filters are now',
    request: { operationType: 'SCAN', sql: 'SELECT * FROM Orders' },
    description: 'the current PartiQL statement',
  },
])('everything that matches is what the shown rows came from: $rows', ({ request, description, source }) => {
  // This scan is the same in all cases and differs from most of the row requests, so a description
  // taken from it in place of `rowsRequest` would fail.
  const lastParamsUsed = { tablePath: 'a#b#Orders', key: 'tab', operationType: 'SCAN', params: { TableName } } as const;
  const target = describeMatchingSource(ordersTab({ rowsRequest: request, lastParamsUsed }));
  expect([target.description, target.source?.operationType]).toEqual([description, source]);
  // A target has either a source to read from or a problem to show, never both and never neither.
  expect(target.problem === undefined).toBe(source !== undefined);
});

let fake: FakePlatform;
/**
 * Without a delay, user-event does not wait on a timer between its steps.
 */
const user = userEvent.setup({ delay: null });
/**
 * The second total is a text on purpose: adding 1 to it is impossible, so only the first row gets
 * a line in the preview. Tests that need two countable rows bring their own.
 */
const rows: Item[] = [
  { id: 'a', date: '1', total: 1 },
  { id: 'b', date: '2', total: 'much' },
];

beforeEach(() => {
  localStorage.clear();
  vi.clearAllMocks();
  // The DOM of the tests may lack this method, and a component that scrolls would throw; an
  // existing one is kept.
  Element.prototype.scrollIntoView ??= () => {};
  fake = createFakePlatform();
  setPlatform(fake);
});

/**
 * Renders the dialog over a real history store and a small queue of unsaved changes. `enqueued`
 * fills that queue, and `props` replace the defaults, except for the visibility.
 */
function open(props: Partial<BulkEditModalProps> = {}, enqueued: object[] = []) {
  const history = createItemHistoryStore();
  // Saving just empties the queue, which is enough for the dialog to see that nothing waits any
  // more.
  const save = (state: ItemOperationsState): ItemOperationsState => ({ ...state, enqueued: [] });
  const queue = createStore(save, { enqueued, completed: [] } as never);
  // Closing draws the same tree again with `isVisible` false instead of unmounting it. The
  // component so keeps its state and goes on listening, which the tests of a closed dialog depend
  // on.
  const draw = (isVisible: boolean) => (
    <ItemOperationsContext.storeContext value={queue as never}>
      <ItemHistoryContext value={history}>
        <BulkEditModal
          tab={ordersTab()}
          scope="selected"
          items={rows}
          onClose={() => view.rerender(draw(false))}
          {...props}
          isVisible={isVisible}
        />
      </ItemHistoryContext>
    </ItemOperationsContext.storeContext>
  );
  const view = render(draw(true));
  // Read anew at each call, so a test can ask before and after a progress event.
  const entries = () => history.getState().entries[ordersTab().tablePath] ?? [];
  return { entries };
}

/** Adds 1 to every total, or makes it 1, and gives what answers the request. */
async function addOne(action = 'ADD', path = 'total') {
  // Both do nothing until a request arrives; the handler below then puts in the functions of its
  // promise.
  let answer: (result: BulkUpdateResult) => void = () => {};
  let lose: (failure: Error) => void = () => {};
  fake.onInvoke(
    'BULK_UPDATE_REQUEST',
    request =>
      new Promise((resolve, reject) => {
        lose = reject;
        // An update stays open until the test answers it, while a cancel request is answered at
        // once. A second update replaces `answer`, so `finish` then ends the newer one.
        if (request.action === 'update') answer = resolve;
        else resolve({ requestId: request.requestId, cancelled: true });
      }),
  );
  await user.selectOptions(screen.getByLabelText('Action of row 1'), action);
  await user.type(screen.getByLabelText('Path of row 1'), path);
  await user.type(screen.getByLabelText('Value of row 1'), '1');
  await user.click(screen.getByRole('button', { name: /^Apply to/ }));
  // The first request sent, whose id goes into the events below. A test that applies a second time
  // has to give the new id itself.
  const request = fake.sentOn('BULK_UPDATE_REQUEST')[0] as BulkUpdateStart;
  const { requestId } = request;
  const nothing = { requestId, total: 2, updated: 0, failed: 0, skipped: 0, cancelled: false };
  return {
    request,
    // Fields given here replace the defaults, which describe one item done out of two with nothing
    // changed.
    tell: (progress: Partial<BulkUpdateProgress>) =>
      act(() =>
        fake.emit('BULK_UPDATE_PROGRESS', {
          ...nothing,
          tablePath: request.tablePath,
          phase: 'updating',
          done: 1,
          changes: [],
          ...progress,
        }),
      ),
    loseAnswer: () => act(async () => lose(new Error('The connection was lost.'))),
    // The async `act` lets the dialog work through the resolved promise before the test goes on.
    finish: (result: Partial<BulkUpdateResult>) =>
      act(async () => answer({ ...nothing, unanswered: 0, failures: [], durationMs: 5, ...result })),
  };
}

/**
 * Holds only what was stored before; what came after is for the dialog to work out from the edit.
 */
const firstChange = { id: 'x-0', key: { id: 'a', date: '1' }, before: rows[0]! };
/**
 * A dialog within an inert element counts as closed. If none is found the result is undefined,
 * which is not null, so that gives false too.
 */
const isOpen = () => screen.queryByRole('dialog')?.closest('[inert]') === null;

// Follows one edit from the request to its cancelled end, and looks at the history while the
// update is still running.
test('selected rows are updated, and what was done is in the history before the end', async () => {
  const { entries } = open();
  const { request, tell, finish } = await addOne();
  expect(request).toMatchObject({
    keys: [
      { id: 'a', date: '1' },
      { id: 'b', date: '2' },
    ],
    UpdateExpression: 'ADD #total :add_total',
    skipMissing: true,
  });
  tell({ updated: 1, changes: [firstChange] });
  // Belongs to another request and has to be ignored, or the next line would find 9 in place of 1.
  tell({ requestId: 'another', updated: 9, done: 9 });
  expect(screen.getByText('Updating 1 of 2...')).toBeTruthy();
  // The after-image has 2, which is the 1 of the before-image and the 1 added.
  expect(entries()).toMatchObject([
    { id: 'x-0', source: 'bulk', batchId: request.requestId, before: rows[0], after: { ...rows[0], total: 2 } },
  ]);
  await user.click(screen.getByRole('button', { name: 'Cancel' }));
  expect(fake.sentOn('BULK_UPDATE_REQUEST')[1]).toEqual({ action: 'cancel', requestId: request.requestId });
  await finish({ updated: 1, cancelled: true });
  expect(notifyWarning).toHaveBeenCalledWith('Bulk edit cancelled after 1 of 2 item(s) were updated.');
  // The item not tried is what remains of the total: 2 less 1 updated and 0 failed.
  expect(screen.getByRole('status').textContent).toBe('1 updated0 failed1 not triedof 2cancelled5 ms');
});

// The second total is a number here, so "5 → 6" would show if the item were still counted. It must
// drop out because its failure says that the condition failed. The first item goes on from 2, the
// value that the edit gave it.
test('the next preview leaves out an item that was found gone', async () => {
  open({ items: [rows[0]!, { id: 'b', date: '2', total: 5 }] });
  const { tell, finish } = await addOne();
  tell({ updated: 1, changes: [firstChange] });
  const error = { code: 'ConditionalCheckFailedException', message: 'No.' };
  await finish({ updated: 1, failed: 1, failures: [{ key: { id: 'b', date: '2' }, error, conditionFailed: true }] });
  expect(preview()).toEqual(['total: 2 → 3']);
});

test('items that were already as the edit leaves them, or did not exist, are not counted as updated', async () => {
  const { entries } = open();
  const { tell, finish } = await addOne('SET');
  // The edit sets the text "1", as the type is left at its default, so this item already is what
  // the edit makes of it.
  const wanted = { id: 'b', date: '2', total: '1' };
  // The service reports three updates, and the before-images tell them apart: 5 becomes "1" and is
  // an update, "1" stays "1", and the item without a before-image was created by the write.
  tell({
    updated: 3,
    changes: [
      { ...firstChange, before: { ...rows[0], total: 5 } },
      { id: 'x-1', key: { id: 'b', date: '2' }, before: wanted },
      { id: 'x-2', key: { id: 'c', date: '3' } },
    ],
  });
  await finish({ updated: 3 });
  // The newest entry comes first, and the item that did not change gets none.
  expect(entries().map(({ id }) => id)).toEqual(['x-2', 'x-0']);
  for (const count of ['1 updated', '1 needed no change']) expect(screen.getByText(count)).toBeTruthy();
  const message =
    'Updated 1 item in Orders. 1 created anew: it was gone. 1 needed no change. Undo is available in the History panel.';
  expect(notifySuccess).toHaveBeenCalledWith(message);
});

// `stored` is laid over the first row to give what the service found there, and `text` is the
// place that the warning has to name. No text means no warning, because the edit kept the other
// value, did not touch it, or found nothing there to lose.
test.each<{ what: string; action: string; path?: string; stored: Item; text?: string; scope?: 'matching' }>([
  { what: 'is told when the edit has replaced it', action: 'SET', stored: { total: 7 }, text: '"total"' },
  {
    what: 'is told when the edit of everything has replaced it in a shown row',
    action: 'SET',
    stored: { total: 7 },
    text: '"total"',
    scope: 'matching',
  },
  {
    what: 'is told for a place within an attribute',
    action: 'SET',
    path: 'info.phone',
    stored: { info: { phone: '9', calls: 2 } },
    text: '"info.phone"',
  },
  {
    what: 'is nothing to tell beside that place',
    action: 'SET',
    path: 'info.phone',
    stored: { info: { calls: 2 } },
  },
  { what: 'is nothing to tell when the edit added to it', action: 'ADD', stored: { total: 7 } },
  { what: 'is nothing to tell when it was a removal', action: 'SET', stored: { total: undefined as never } },
  { what: 'is nothing to tell in other attributes', action: 'SET', stored: { owner: 'them' } },
])('what somebody else wrote meanwhile $what', async ({ action, path, stored, text, scope }) => {
  // Without a scope this passes undefined, and the defaults of `open` hold. For everything that
  // matches, no items are handed over, and the rows are known only through the tab.
  open(scope && { scope, items: [], tab: ordersTab({ data: { Items: rows } }) });
  const { tell, finish } = await addOne(action, path);
  // The trip through JSON drops members that are undefined, which makes the removed "total" truly
  // absent from the before-image.
  const before = JSON.parse(JSON.stringify({ ...rows[0], ...stored }));
  tell({ updated: 1, changes: [{ ...firstChange, before }] });
  await finish({ updated: 2 });
  // The infinite duration keeps the warning up until it is dismissed, since it tells of a value
  // that was overwritten.
  expect(vi.mocked(notifyWarning).mock.calls).toEqual(
    text
      ? [
          [
            expect.stringContaining(`not loaded when you opened it: ${text} of id=`),
            expect.anything(),
            Number.POSITIVE_INFINITY,
          ],
        ]
      : [],
  );
});

test('the Tab key leads from the path to the type, where letters are for the list and numbers for the value', async () => {
  open();
  await user.click(screen.getByLabelText('Path of row 1'));
  // The keys go to whatever has the focus, so the "n" lands in the type list and must leave the
  // value empty.
  await user.keyboard('total{Tab}n');
  expect(document.activeElement).toBe(screen.getByLabelText('Type of row 1'));
  expect(screen.getByLabelText('Value of row 1')).toHaveProperty('value', '');
  // A minus sign is not a letter, so the focus moves on to the value before the character is
  // entered, and no part of "-75" is lost.
  await user.keyboard('-75');
  expect(screen.getByLabelText('Value of row 1')).toHaveProperty('value', '-75');

  await user.click(screen.getByRole('button', { name: 'Add condition' }));
  // Nothing is clicked first, so adding a condition must itself put the focus into its path.
  // Unlike in the update row, the letters after Tab have to arrive in the value.
  await user.keyboard('state{Tab}new');
  expect(screen.getByLabelText('Value of condition 1')).toHaveProperty('value', 'new');
});

/**
 * The arrow stands in the lines of the preview that show a change, so an empty list means that no
 * change is shown.
 */
const preview = () => screen.queryAllByText(/ → /).map(({ textContent }) => textContent);
/**
 * Matches only the start of the name, because the rest changes with the target and with what was
 * already applied.
 */
const applyButton = () => screen.getByRole<HTMLButtonElement>('button', { name: /^Apply/ });

// For the selected rows both items have had the edit once by the end: 1 and 5 have become 2 and 6,
// and applying again would make them 3 and 7.
test.each([
  {
    scope: 'selected' as const,
    all: '2 items',
    previewAtEnd: ['total: 2 → 3', 'total: 6 → 7'],
  },
  // Nothing has read the rows again.
  { scope: 'matching' as const, all: 'all matching', previewAtEnd: [] },
])('an edit that stopped half way goes on with the others: $scope', async ({ scope, all, previewAtEnd }) => {
  const items: Item[] = [rows[0]!, { id: 'b', date: '2', total: 5 }];
  open({ scope, items: scope === 'selected' ? items : [], tab: ordersTab({ data: { Items: items } }) });
  const { tell, finish } = await addOne();
  tell({ updated: 1, changes: [firstChange] });
  // `left` names the items that were not reached, and from it the dialog knows where to go on.
  tell({ phase: 'done', left: [{ id: 'b', date: '2' }] });
  await finish({ updated: 1, failed: 1 });
  expect(applyButton().textContent).toBe('Apply to the 1 other item');
  expect(preview()).toEqual(['total: 5 → 6']);
  // The remaining item has not had the edit yet, so there is nothing to warn of.
  expect(screen.queryByText(/^If applied again/)).toBeNull();

  await user.click(applyButton());
  const [, next] = fake.sentOn('BULK_UPDATE_REQUEST') as BulkUpdateStart[];
  expect(next).toMatchObject({ keys: [{ id: 'b', date: '2' }] });
  // The second request has its own id, and progress under the first one would be ignored.
  const { requestId } = next!;
  tell({ requestId, total: 1, updated: 1, changes: [{ id: 'y-0', key: items[1]!, before: items[1]! }] });
  await finish({ requestId, total: 1, updated: 1 });
  expect(applyButton().textContent).toBe(`Apply again to ${all}`);
  // It is aimed at what the button did before.
  await user.click(applyButton());
  // Still two requests: this click only turns the edit back to its whole target and sends nothing.
  expect(fake.sentOn('BULK_UPDATE_REQUEST')).toHaveLength(2);
  expect(preview()).toEqual(previewAtEnd);
  // The warning is given once however many lines there are, and not at all without a preview.
  expect(screen.queryAllByText(/^If applied again/)).toHaveLength(Math.min(1, previewAtEnd.length));
  // Not every item has got that one.
  await user.type(screen.getByLabelText('Value of row 1'), '0');
  expect(applyButton().textContent).toBe(`Apply to ${all}`);
});

// Uses the class directly, as the rows have to arrive after it was created. The row is seen
// without "total", so the 7 in the before-image was never shown to the user and must be named.
test('what is replaced in a row that came after the dialog is told as well', () => {
  const { id, date } = rows[0]!;
  const unseen = new UnseenValues([], ['id', 'date']);
  unseen.see([{ id: id!, date: date! }]);
  const change = { ...firstChange, tablePath: ordersTab().tablePath, operationType: 'UPDATE' as const, at: 1 };
  unseen.note([{ ...change, before: { ...rows[0], total: 7 }, after: { ...rows[0], total: 1 } } as never], {
    UpdateExpression: 'SET #0 = :0',
    ExpressionAttributeNames: { '#0': 'total' },
    ExpressionAttributeValues: { ':0': 1 },
  });
  unseen.tell();
  expect(vi.mocked(notifyWarning).mock.lastCall![0]).toContain('"total"');
});

test('the preview shows chosen rows as they were read last', async () => {
  // The selected copy of the row has 1 and the tab has 7, so "7 → 8" proves that the tab wins. The
  // other row holds a text and gives no line.
  open({ tab: ordersTab({ data: { Items: [{ ...rows[0], total: 7 }] } }) });
  await user.selectOptions(screen.getByLabelText('Action of row 1'), 'ADD');
  await user.type(screen.getByLabelText('Path of row 1'), 'total');
  await user.type(screen.getByLabelText('Value of row 1'), '1');
  expect(preview()).toEqual(['total: 7 → 8']);
});

// A statement that names its columns loads only those, while the star loads whole items and needs
// no such remark.
test.each([
  { sql: 'SELECT * FROM Orders', isPartial: false },
  { sql: 'SELECT id, date FROM Orders', isPartial: true },
])('the preview says when it knows only a part of the items: $sql', async ({ sql, isPartial }) => {
  open({ tab: ordersTab({ rowsRequest: { operationType: 'SCAN', sql } }) });
  await addOne();
  expect(screen.queryByText(/takes all others for absent/) !== null).toBe(isPartial);
});

// The statement asked for neither key attribute, so the rows cannot be addressed, and a sentence
// about what is sent for them would be untrue.
test('rows without their keys are not said to get anything', () => {
  open({
    items: [{ name: 'Ann' }],
    tab: ordersTab({ rowsRequest: { operationType: 'SCAN', sql: 'SELECT name FROM Orders' } }),
  });
  expect(screen.queryByText(/^One UpdateItem per item is sent to/)).toBeNull();
  expect(applyButton().disabled).toBe(true);
});

test('what may have been updated without an answer is neither called failed nor updated again', async () => {
  open();
  const { finish } = await addOne();
  // The unanswered item is also counted in `failed`, so the status shows 1 less 1, which is 0
  // failed.
  await finish({ updated: 1, failed: 1, unanswered: 1 });
  expect(screen.getByRole('status').textContent).toBe('1 updated0 failed1 without an answerof 25 ms');
  const message = 'Updated 1 of 2 items in Orders. 1 item got no answer and may have been updated.';
  expect(notifyWarning).toHaveBeenCalledWith(message);
  // Adding again could count twice for the item in doubt, so the button is off and nothing is
  // previewed.
  expect([applyButton().disabled, preview()]).toEqual([true, []]);
});

// Checks that the filter of the shown rows goes along with both requests, also when the second one
// names its items by key.
test('items that changed meanwhile are told apart, and the rest of the edit still asks for the filter', async () => {
  const params = { TableName, FilterExpression: '#t > :t', ExpressionAttributeNames: { '#t': 'total' } };
  const request = { ...params, ExpressionAttributeValues: { ':t': 0 } };
  const tab = ordersTab({ rowsRequest: { operationType: 'SCAN', params: request }, data: { Items: rows } });
  open({ scope: 'matching', items: [], tab });
  expect(screen.getByText('total > 0').parentElement?.textContent).toContain(
    'What was typed into the filter bar since does not count.',
  );
  const { tell, finish } = await addOne();
  expect(screen.getByText('Items that no longer match the filter are skipped, also if listed here.')).toBeTruthy();
  // One item was not reached. With 31 skipped out of 32, and none updated or failed, that leaves
  // the 1 not tried in the status.
  tell({ phase: 'done', left: [{ id: 'b', date: '2' }] });
  await finish({ total: 32, skipped: 31 });
  expect(screen.getByRole('status').textContent).toBe(
    '0 updated0 failed31 skipped: they are gone or do not match1 not triedof 325 ms',
  );
  expect(notifyWarning).toHaveBeenCalledWith(
    'Updated 0 of 32 items in Orders. 31 skipped: they are gone or do not match.',
  );
  await user.click(screen.getByRole('button', { name: 'Apply to the 1 other item' }));
  const [, next] = fake.sentOn('BULK_UPDATE_REQUEST') as BulkUpdateStart[];
  // The keys alone would also update an item that has since left the filter, so the source is sent
  // with them.
  expect(next).toMatchObject({ keys: [{ id: 'b', date: '2' }], source: { params } });
  await finish({ total: 1, skipped: 1 });
  // Nothing was updated in either run, so the button does not say "again".
  expect(applyButton().textContent).toBe('Apply to all matching');
});

// Success is told in the dialog's absence by silence, and only a failure brings a notice. The
// history has to be complete in both cases.
test.each([
  { outcome: 'nothing when all went well', result: { updated: 2 }, warnings: 0 },
  { outcome: 'what failed', result: { updated: 1, failed: 1 }, warnings: 1 },
])('a dialog closed during the update still records it, and tells $outcome', async ({ result, warnings }) => {
  const { entries } = open();
  const { tell, finish } = await addOne();
  await user.keyboard('{Escape}');
  // Escape does not close the dialog while the update runs; only its close button does.
  expect(isOpen()).toBe(true);
  await user.click(screen.getByRole('button', { name: /^Close / }));
  expect(isOpen()).toBe(false);
  // Sent after closing, so the entry shows that the hidden dialog still listens.
  tell({ updated: 1, changes: [firstChange] });
  expect(entries()).toHaveLength(1);
  await finish(result);
  expect(notifySuccess).not.toHaveBeenCalled();
  expect(notifyWarning).toHaveBeenCalledTimes(warnings);
});

// While the dialog is open it shows the progress itself, so the separate notice may appear only
// once it is closed.
test('an update whose dialog is closed is told until it ends, and can still be stopped', async () => {
  const tabs = { dispatch: vi.fn() } as unknown as PendingServices['tabs'];
  const stopFollowing = followLeftUpdates({ channel: fake.channelClient, tabs });
  render(<ToastContainer />);
  open();
  const { request, tell } = await addOne();
  const notice = () => screen.queryByText(/^A bulk edit of Orders is still running/);
  // Switched on only after `addOne` is through with its user events; from here on, clicks are
  // fired directly and time moves by hand.
  vi.useFakeTimers();
  // The clock is moved by a millisecond so that work put off to a timer is done before the notice
  // is looked for.
  const tellAndWait = () => {
    tell({});
    act(() => vi.advanceTimersByTime(1));
  };
  tellAndWait();
  expect(notice()).toBeNull();
  fireEvent.click(screen.getByRole('button', { name: /^Close / }));
  // The notice comes with the first progress after closing.
  tellAndWait();
  expect(notice()).toBeTruthy();
  fireEvent.click(screen.getByRole('button', { name: 'Stop it' }));
  expect(fake.sentOn('BULK_UPDATE_REQUEST')[1]).toEqual({ action: 'cancel', requestId: request.requestId });
  // The end of the update takes the notice away, without an answer to the request itself.
  tell({ phase: 'done' });
  expect(notice()).toBeNull();
  // Real timers and an ended subscription keep this test from reaching into the next ones.
  vi.useRealTimers();
  stopFollowing();
});

// Progress had confirmed one of the two items before the answer was lost, so the message counts 1
// as known and the other 1 as in doubt.
test('an update whose answer is lost says what is known to be done, and what is not', async () => {
  open();
  const { tell, loseAnswer } = await addOne();
  tell({ updated: 1, changes: [firstChange] });
  await loseAnswer();
  const doubt = '1 item got no answer and may have been updated.';
  const message = `1 of 2 items in Orders are known to be updated. ${doubt} The connection was lost.`;
  expect(notifyError).toHaveBeenCalledWith(message, 'Bulk edit incomplete');
  expect(screen.getByText('1 without an answer')).toBeTruthy();
});

// Without any progress there are no numbers to give, so the message says only that items may have
// been updated.
test('an update that is cut off before anything is known of it is not called failed', async () => {
  open();
  const { loseAnswer } = await addOne();
  await loseAnswer();
  const message = 'Items in Orders may have been updated. The connection was lost.';
  expect(notifyError).toHaveBeenCalledWith(message, 'Bulk edit incomplete');
});

test('what is still to be typed keeps the edit from being applied, and only a mistake is called one', async () => {
  open();
  // The alert and the button are read together: an unfinished row disables the button without an
  // alert, a mistake does both.
  const state = () => [
    screen.queryByRole('alert')?.textContent,
    screen.getByRole<HTMLButtonElement>('button', { name: /^Apply/ }).disabled,
  ];
  expect(state()).toEqual([undefined, true]);
  await user.type(screen.getByLabelText('Path of row 1'), 'total');
  await user.selectOptions(screen.getByLabelText('Type of row 1'), 'Number');
  // The path is there now but the number is empty, which still counts as unfinished.
  expect(state()).toEqual([undefined, true]);
  await user.type(screen.getByLabelText('Value of row 1'), 'x');
  expect(state()).toEqual(['Row 1: "x" is not a valid DynamoDB number.', true]);
  await user.clear(screen.getByLabelText('Value of row 1'));
  await user.type(screen.getByLabelText('Value of row 1'), '5');
  expect(state()).toEqual([undefined, false]);
});

// The value goes into a text area, as a single-line input would drop the line break on pasting.
test('a pasted text keeps its lines', async () => {
  open();
  await user.type(screen.getByLabelText('Path of row 1'), 'note');
  await user.click(screen.getByLabelText('Value of row 1'));
  await user.paste('a\nb');
  await user.click(screen.getByRole('button', { name: /^Apply to/ }));
  const ExpressionAttributeValues = { ':set_note': 'a\nb' };
  expect(fake.sentOn('BULK_UPDATE_REQUEST')).toMatchObject([{ ExpressionAttributeValues }]);
});

test('a part of a list says nothing of the types at its places', async () => {
  // The statement asks for place 2, but DynamoDB returns a list that holds only what was asked
  // for. The 44 therefore sits at place 0, and its type must not be taken for that of the real
  // first place.
  const rowsRequest = { operationType: 'SCAN', sql: 'SELECT id, date, sizes[2] FROM Orders' } as const;
  open({ tab: ordersTab({ rowsRequest, data: { Items: [{ id: 'a', date: '1', sizes: [44] }] } }) });
  // user-event reads a single "[" as the start of a key name, so it is doubled; "sizes[0]" is what
  // gets typed.
  await user.type(screen.getByLabelText('Path of row 1'), 'sizes[[0]');
  await user.type(screen.getByLabelText('Value of row 1'), '5');
  expect(screen.queryByText(/holds numbers/)).toBeNull();
});

// The number type is learnt from the row of the tab. The click changes the type, leaves the typed
// 5 alone, puts the focus back into the value and makes the advice go away.
test('one click gives a value the type that its attribute has everywhere else', async () => {
  open({ tab: ordersTab({ data: { Items: [{ id: 'a', date: '1', total: 44 }] } }) });
  await user.type(screen.getByLabelText('Path of row 1'), 'total');
  await user.type(screen.getByLabelText('Value of row 1'), '5');
  await user.click(screen.getByRole('button', { name: 'Set to numbers' }));
  expect(screen.getByLabelText<HTMLSelectElement>('Type of row 1').value).toBe('number');
  expect(document.activeElement).toBe(screen.getByLabelText('Value of row 1'));
  expect(screen.queryByText(/but is set to/)).toBeNull();
});

// The edit itself is fine in all cases, so the alert and the disabled button can come only from
// the rows or the table.
test.each([
  {
    fault: 'rows with unsaved changes',
    props: {},
    enqueued: [{ tablePath: ordersTab().tablePath }],
    text: /^Save or discard/,
  },
  {
    fault: 'rows that are just being undone',
    props: {},
    enqueued: [{ tablePath: ordersTab().tablePath, isLoading: true }],
    text: /^Changes of this table are being saved or undone/,
  },
  {
    fault: 'a row without a key',
    props: { items: [rows[0]!, { id: 'c' }] },
    text: /^Row 2: Key attribute "date" is missing/,
  },
  {
    fault: 'rows of another table',
    props: {
      tab: ordersTab({ rowsRequest: { operationType: 'SCAN', params: { TableName: 'Users' } } }),
      scope: 'matching',
    },
    text: /^These rows come from table Users/,
  },
] as const)('nothing is applied to $fault', async ({ props, text, ...others }) => {
  // Only some cases have a queue, and the copy turns the readonly list into one that `open`
  // accepts.
  open(props, 'enqueued' in others ? [...others.enqueued] : []);
  await user.type(screen.getByLabelText('Path of row 1'), 'note');
  expect(within(screen.getByRole('alert')).getByText(text)).toBeTruthy();
  expect(screen.getByRole<HTMLButtonElement>('button', { name: /^Apply/ }).disabled).toBe(true);
});

test.each([
  ['Escape', () => user.keyboard('{Escape}')],
  ['Cancel', () => user.click(screen.getByRole('button', { name: 'Cancel' }))],
])('%s asks before it takes a typed edit away, and so does the page', async (_way, leave) => {
  open();
  await user.type(screen.getByLabelText('Path of row 1'), 'note');
  // `dispatchEvent` gives false when a listener called `preventDefault`, which is how a page asks
  // the browser to confirm leaving.
  expect(dispatchEvent(new Event('beforeunload', { cancelable: true }))).toBe(false);
  await leave();
  expect(screen.queryByText('The bulk edit was not applied.')).toBeTruthy();
  // Going back has to bring the row as it was typed, not a fresh one.
  await user.click(screen.getByRole('button', { name: 'Keep Editing' }));
  expect(screen.getByLabelText('Path of row 1')).toHaveProperty('value', 'note');
});

// The update is over and failed, so leaving is possible again, but the edit is still unapplied:
// Enter must lead to the question and not close the dialog.
test('an edit that failed as a whole is not taken away by the next Enter', async () => {
  open();
  const { finish } = await addOne();
  await finish({ error: { code: 'ExpiredToken', message: 'The session has expired.' } });
  await user.keyboard('{Enter}');
  expect(screen.queryByText('The bulk edit was not applied.')).toBeTruthy();
});

test('the keys that save changes save those that wait first, and name the button of the edit', async () => {
  // A change of the same table waits in the queue, which blocks the edit until it is saved.
  open({}, [{ tablePath: ordersTab().tablePath }]);
  const pressSave = () => act(() => fake.emit('UI/SAVE_CHANGES'));
  await user.type(screen.getByLabelText('Path of row 1'), 'note');
  pressSave();
  // The first press empties the queue and so enables the button, without a notice yet.
  expect([applyButton().disabled, vi.mocked(notifyInfo).mock.calls]).toEqual([false, []]);
  pressSave();
  const text = 'Press "Apply to 2 items" to save this bulk edit.';
  expect(notifyInfo).toHaveBeenCalledExactlyOnceWith(text);
  // The keys never send the bulk edit; they only point to the button that does.
  expect(fake.sentOn('BULK_UPDATE_REQUEST')).toEqual([]);
  // The hint stays while it is still of use and is withdrawn once the button has been pressed.
  expect(withdrawNotice).not.toHaveBeenCalledWith('info', text);
  await user.click(applyButton());
  expect(withdrawNotice).toHaveBeenCalledWith('info', text);
});

/*
 * Checks copying to another table at two levels: the helpers that list targets, count warnings and
 * map keys are called directly, and the dialog is driven through its controls. For the dialog
 * tests, openArchive renders 250 rows and chooses the target, copyAll starts the copy and waits
 * for its result, and sentParts tells how many items each request carried. A fake platform answers
 * the requests, so each test decides what the table does with a part.
 */
import { render, screen, within } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { beforeEach, expect, test, vi } from 'vitest';
import { createFakePlatform, type FakePlatform } from '../../../../test/support/fakePlatform';
import { ordersTab } from '../../../../test/support/ordersTab';
import type { CopyItemsRequest, CopyItemsResult, CopyTargetSchema } from '../../../shared/protocol/tableTools';
import { mapItemToKeySchema } from '../../../shared/text/keyMapping';
import type { Item } from '../../../shared/values';
import { setPlatform } from '../../platform';
import { notifyError, notifyWarning } from '../../state/Notifications';
import { type ProfileRecord, type TabRecord, TabsContext } from '../../state/tabs';
import { createStore } from '../../utils/createStore';
import { CopyToTableModal } from './CopyToTableModal';
import { listCopyTargets } from './copyTargets';
import { keyMappingWarnings } from './keyMappingWarnings';

// Replaces the notifications with mock functions, so that the tests can check what the user is
// told.
vi.mock('../../state/Notifications');

/**
 * The key has a number and a string, so that conversions in both directions can be tested.
 */
const schema: CopyTargetSchema = {
  tablePath: 'work#eu-west-1#Archive',
  tableName: 'Archive',
  KeySchema: [
    { AttributeName: 'no', KeyType: 'HASH' },
    { AttributeName: 'date', KeyType: 'RANGE' },
  ],
  AttributeDefinitions: [
    { AttributeName: 'no', AttributeType: 'N' },
    { AttributeName: 'date', AttributeType: 'S' },
  ],
};

/**
 * Holds a table name that occurs in two profiles, tables out of order and a region with an error,
 * each of which matters to the list of targets.
 */
const profiles = [
  {
    name: 'work',
    regions: [
      { name: 'eu-west-1', tables: ['Orders', 'b', 'Archive'].map(tableName => ({ tableName })) },
      { name: 'us-east-1', tables: [{ tableName: 'Lost' }], error: { message: 'Denied' } },
    ],
  },
  { name: 'home', regions: [{ name: 'eu-west-1', tables: [{ tableName: 'Orders' }] }] },
] as unknown as ProfileRecord[];

// The source itself and the region with an error are left out, while the table of the same name in
// another profile stays. The search ignores case and outer spaces, and "#" matches as in a table
// path.
test('every other table within reach can be the target', () => {
  const source = 'work#eu-west-1#Orders';
  const found = (search: string) =>
    listCopyTargets(profiles, source, search).map(({ label, tables }) => [label, ...tables.map(t => t.tableName)]);
  expect(found('')).toEqual([
    ['work / eu-west-1', 'Archive', 'b'],
    ['home / eu-west-1', 'Orders'],
  ]);
  expect(found(' HOME#')).toEqual([['home / eu-west-1', 'Orders']]);
});

test('warnings count the rows that each mapping would fail or change', () => {
  // For "no" from "id": ' 42 ' is converted, '4x2' and '' are no numbers, and the last row has no
  // id. The second row already has a "no". "date" has no source, yet the 7 in the first row is
  // still counted as a conversion to string.
  const rows: Item[] = [{ id: ' 42 ', date: 7 }, { id: '4x2', date: 'x', no: 1 }, { id: '', date: 'x' }, { date: 'x' }];
  expect(keyMappingWarnings(rows, schema, { no: 'id', date: '' }).map(({ warnings }) => warnings)).toEqual([
    [
      '"id" is missing in 1 of 4 rows; those rows will fail.',
      '2 of 4 rows do not hold a number in "id"; those rows will fail.',
      '1 of 4 rows will be converted to number.',
      '1 of 4 rows already have a "no" attribute; it will be replaced by "id".',
    ],
    ['Choose a source attribute.', '1 of 4 rows will be converted to string.'],
  ]);
});

// Both values have to be read from the original item; writing one before reading the other would
// put the same value into both attributes.
test('two attributes can change places in the key', () => {
  const item = { no: '5', date: 6, text: 'x' };
  expect(mapItemToKeySchema(item, schema.KeySchema, schema.AttributeDefinitions, { no: 'date', date: 'no' })).toEqual({
    ok: true,
    item: { no: 6, date: '5', text: 'x' },
    key: { no: 6, date: '5' },
  });
});

let fake: FakePlatform;
const user = userEvent.setup({ delay: null });

// A new platform for each test keeps the requests of one test out of the counts of the next. The
// DOM of the tests may lack scrollIntoView, so an empty one is put in where it is missing.
beforeEach(() => {
  vi.clearAllMocks();
  Element.prototype.scrollIntoView ??= () => {};
  fake = createFakePlatform();
  setPlatform(fake);
});

/**
 * Narrows the request to the kind that has items, so that the answers of the tests can read them.
 */
type CopyRequest = Extract<CopyItemsRequest, { action: 'copy' }>;

/** Chooses the target for 250 rows. */
async function openArchive(
  copy: (request: CopyRequest) => Partial<CopyItemsResult>,
  tab: TabRecord = ordersTab(),
  later = tab,
) {
  // Any table is described with the schema of Archive. Each part takes 1 ms unless a test says
  // otherwise, so the shown duration equals the number of answered parts.
  fake.onInvoke('COPY_ITEMS_REQUEST', request => {
    if (request.action === 'describeTable') return { schema };
    return { copied: 0, skipped: 0, failed: [], durationMs: 1, ...copy(request) };
  });
  const rows = Array.from({ length: 250 }, (_, index) => ({ id: String(index), date: '1' }));
  // The dialog gets tab, while the store has later. Where they differ, the tab has changed since
  // the dialog was opened.
  const store = createStore((state: object) => state, { profiles, tabs: [later] });
  // The row with id 1 is passed as changed, by the same reference as in rows, so it counts as not
  // saved yet.
  render(
    <TabsContext.storeContext value={store as never}>
      <CopyToTableModal isVisible onClose={() => {}} tab={tab} rows={rows} changed={rows.slice(1, 2)} />
    </TabsContext.storeContext>,
  );
  await user.click(screen.getByRole('option', { name: 'Archive' }));
  // The select appears once the schema has been read, hence the wait. "date" is left to the
  // default mapping, which finds the attribute of the same name.
  await user.selectOptions(await screen.findByLabelText('Source attribute for no'), 'id');
}

/** Waits for the result, which comes after the last part. */
async function copyAll(): Promise<void> {
  await user.click(screen.getByRole('button', { name: 'Copy 250 items' }));
  await screen.findByText(/^\d+ copied$/);
}

/**
 * Requests that describe a table carry no items and are dropped.
 */
const sentParts = () =>
  fake.sentOn('COPY_ITEMS_REQUEST').flatMap(request => (request.action === 'copy' ? [request.items.length] : []));

// The failure has index 3 in the second part, so it is 100 + 3 = 103 among all rows and shows as
// Row 104. The parts copy 99, 99 and 49 rows, which makes 247; with 2 skipped and 1 failed, all
// 250 are accounted for.
test('rows are copied in parts, and a failure keeps its place among all of them', async () => {
  const failure = { index: 3, key: { no: 5, date: null }, error: { code: 'X', message: 'Refused.' } };
  await openArchive(({ items }) => ({
    copied: items.length - 1,
    failed: items[0]?.id === '100' ? [failure] : [],
    skipped: items[0]?.id === '100' ? 0 : 1,
  }));
  await copyAll();
  expect(sentParts()).toEqual([100, 100, 50]);
  const work = { kind: 'copy', tablePath: schema.tablePath };
  // The work is announced once for the whole copy and once more when it is over, not for each
  // part.
  expect(fake.sentOn('TABLE_WORK')).toMatchObject([work, { ...work, isOver: true }]);
  expect(screen.getByRole('status').textContent).toBe(
    '247 copied2 skipped1 failed3 msRow 104 (no=5, date=∅): Refused.',
  );
  expect(notifyWarning).toHaveBeenCalledWith('Copied 247 of 250 items to Archive; 1 failed.');
});

// The loaded rows have a note that the dialog's rows lack. The first row is sent with it, but the
// second is unsaved and goes out as shown, without the note.
test('rows are copied as they were read last, with what is not saved yet', async () => {
  const Items = ['0', '1'].map(id => ({ id, date: '1', note: 'theirs' }));
  await openArchive(({ items }) => ({ copied: items.length }), ordersTab({ data: { Items } }));
  await copyAll();
  const sent = fake.sentOn('COPY_ITEMS_REQUEST').find(({ action }) => action === 'copy') as CopyRequest;
  expect(sent.items.slice(0, 2)).toEqual([Items[0], { id: '1', date: '1' }]);
});

// The later rows have the same key but come from another statement, so the key alone must not be
// enough to replace a row.
test('rows of another search that come meanwhile are not copied in their place', async () => {
  const tab = ordersTab({ data: { Items: [{ id: '0', date: '1' }] } });
  const rowsRequest = { operationType: 'SCAN', sql: 'SELECT id, date FROM Archive' } as const;
  const later = { ...tab, rowsRequest, data: { Items: [{ id: '0', date: '1', note: 'archived' }] } };
  await openArchive(({ items }) => ({ copied: items.length }), tab, later);
  await copyAll();
  const sent = fake.sentOn('COPY_ITEMS_REQUEST').find(({ action }) => action === 'copy') as CopyRequest;
  expect(sent.items[0]).toEqual({ id: '0', date: '1' });
});

// With "no" taken from "date", each of the 250 rows gets the key of no 1 and date '1'. Just the
// last is sent, so its failure at index 0 belongs to Row 250 and the other 249 count as skipped.
// The failure has an empty key, hence no parentheses.
test('of rows that get the same key only the last one is sent, and the others count as skipped', async () => {
  const failure = { index: 0, key: {}, error: { code: 'X', message: 'Refused.' } };
  await openArchive(() => ({ failed: [failure] }));
  // All rows have the same date.
  await user.selectOptions(screen.getByLabelText('Source attribute for no'), 'date');
  await user.click(screen.getByRole('radio', { name: /Overwrite/ }));
  await copyAll();
  expect(sentParts()).toEqual([1]);
  expect(screen.getByRole('status').textContent).toBe(
    '0 copied249 skipped, as later rows have the same key1 failed1 msRow 250: Refused.',
  );
});

// The first 100 rows are copied and the second part breaks off, so its 100 rows are in doubt. The
// last 50 are not sent, as the two parts show.
test('a copy that is cut off sends nothing more and says how far it came', async () => {
  await openArchive(({ items }) => {
    if (items[0]?.id === '100') throw new Error('The connection was lost.');
    return { copied: items.length };
  });
  await copyAll();
  expect(screen.getByText('100 copied')).toBeTruthy();
  expect(sentParts()).toEqual([100, 100]);
  const doubt = '100 items got no answer and may or may not be in Archive.';
  expect(notifyError).toHaveBeenCalledWith(`The connection was lost. ${doubt}`, 'Copy incomplete');
  for (const count of ['100 without an answer', '50 not tried']) expect(screen.getByText(count)).toBeTruthy();
});

// The error beside the failures ends the copy after the first part, which is why 250 - 2 = 248
// rows were not tried and the duration is 1 ms.
test('items without an answer are counted apart from those that failed', async () => {
  const error = { code: 'X', message: 'The connection broke off.' };
  const failed = [
    { index: 0, key: { no: 1 }, error, isUnanswered: true as const },
    { index: 1, key: { no: 2 }, error: { code: 'Y', message: 'Refused.' } },
  ];
  await openArchive(() => ({ failed, error }));
  await copyAll();
  expect(screen.getByRole('status').textContent).toBe(
    'The connection broke off.0 copied0 skipped1 failed1 without an answer248 not tried1 ms' +
      'Row 1 (no=1): The connection broke off. The table may have taken the change all the same.' +
      'Row 2 (no=2): Refused.',
  );
  expect(notifyError).toHaveBeenCalledWith(
    'The connection broke off. 1 item got no answer and may or may not be in Archive.',
    'Copy incomplete',
  );
});

// Archive is chosen at first, but the search for "home" hides it, so Enter chooses Orders and
// sends nothing. A search without a match does nothing on Enter.
test('Enter copies only into a table that the search shows, and chooses the one found before', async () => {
  await openArchive(({ items }) => ({ copied: items.length }));
  const search = screen.getByLabelText('Search tables');
  const list = within(screen.getByRole('listbox', { name: 'Target table' }));
  const chosen = () => list.queryByRole('option', { selected: true })?.textContent;
  await user.type(search, 'home{Enter}');
  expect([chosen(), sentParts()]).toEqual(['Orders', []]);
  await user.clear(search);
  await user.type(search, 'nowhere{Enter}');
  expect(sentParts()).toEqual([]);

  await user.clear(search);
  await user.type(search, 'archive{Enter}');
  // Choosing a table again resets the mapping to its default, so "no" needs its source once more
  // before Enter can begin the copy.
  await user.selectOptions(await screen.findByLabelText('Source attribute for no'), 'id');
  await user.type(search, '{Enter}');
  await screen.findByText('250 copied');
});

// A scan of an index may return just the projected attributes, so its rows are treated as partial:
// the warning shows and overwriting cannot be picked.
test('rows that lack attributes never overwrite whole items', async () => {
  const params = { TableName: 'Orders', IndexName: 'ByStatus' };
  await openArchive(() => ({}), ordersTab({ rowsRequest: { operationType: 'SCAN', params } }));
  expect(screen.getByText(/^These rows hold only some attributes/)).toBeTruthy();
  expect(screen.getByRole<HTMLInputElement>('radio', { name: /Overwrite/ }).disabled).toBe(true);
});

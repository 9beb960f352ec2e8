/*
 * Drives the importer through its messages, as a window would, against a fake DynamoDB and real
 * files in a temporary home. Most tests call `analysed`, which creates a table, writes a file and
 * waits for its analysis; they then start the import, wait for its last progress event and compare
 * counts, stored items and log. The session is shared, so scripted faults are tied to one import
 * by the table name or by a text in its rows. Rows are sent in batches of 25, which explains many
 * of the expected counts.
 */
import { readFile, rm, utimes, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import type { AwsCall } from '../../../../test/support/fakeAws';
import { startTableSession, type TableSession } from '../../../../test/support/tableSession';
import {
  type ImportRequest,
  type ImportState,
  MERGING_STRATEGIES,
  type MergingStrategy,
} from '../../../shared/protocol/transfer';
import { canonicalJson, type Item } from '../../../shared/values';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { writeExportFile } from '../../tables/exportFile';
import { FileImporter } from './FileImporter';

let session: TableSession;
/**
 * Counts up with each analysed file and keeps the names of tables, files and requests apart within
 * the shared session.
 */
let lastId = 0;

beforeAll(async () => {
  session = await startTableSession();
  vi.stubEnv('SORVANTA_DATA_DIR', session.home.dataDirectory);
  // Retries wait a millisecond and a lost connection gets two seconds, so that tests with many
  // faults still end quickly.
  const retry = { sleep: () => new Promise(resolve => setTimeout(resolve, 1)) };
  const importer = new FileImporter(session.emit, session.store, { retry, progressIntervalMs: 0, patienceMs: 2_000 });
  session.router.on('READ_FILE_FOR_IMPORT', importer.readFileForImport);
  session.router.on('IMPORT_START', importer.import);
  session.router.on('IMPORT_CANCEL', importer.cancel);
});
afterAll(() => session.dispose());

/** A table with the key "id" and a file for it, which was analysed. */
async function analysed(fileName: string, content: string, items: Item[] = []) {
  lastId += 1;
  const tablePath = await session.createTable(`Target${lastId}`, items);
  const table = session.tableAt(tablePath);
  await table.describeTable();
  const filePath = join(session.home.directory, `${lastId}-${fileName}`);
  await writeFile(filePath, content);
  // The id of the analysis is also the handle of the file: starting, cancelling and all progress
  // events refer to it.
  const requestId = `import-${lastId}`;
  await session.send('READ_FILE_FOR_IMPORT', { filePath, tablePath, requestId });
  const analysis = await session.eventOn('IMPORT_ANALYSIS', event => event.requestId === requestId);
  // Without a request of its own, a test overwrites conflicts and converts no column.
  const start = (request: Partial<ImportRequest> = {}) =>
    session.send('IMPORT_START', {
      handleId: requestId,
      tablePath,
      concurrency: 100,
      conversion: [],
      mergingStrategy: 'Overwrite Conflicts',
      keepEmptyStrings: false,
      skipEmptyValues: false,
      ...request,
    });
  const progress = (fits: (state: ImportState) => boolean) =>
    session.eventOn(
      'IMPORT_PROGRESS',
      event => event.handleId === requestId && fits(event as ImportState),
    ) as Promise<ImportState>;
  const end = () => progress(({ isFinished }) => isFinished);
  return {
    filePath,
    table,
    analysis,
    start,
    // Recognised by its text, since the state has this wait in its error field although the import
    // is still running.
    waiting: () => progress(({ error }) => error?.includes('as soon as there is a connection') === true),
    begun: () => progress(({ importedCount }) => importedCount > 0),
    end,
    importAll: async (request?: Partial<ImportRequest>) => {
      await start(request);
      return end();
    },
    // One Scan without following pages, so a table that is compared this way has to stay below the
    // 1 MB that DynamoDB gives at once.
    stored: async () => {
      const { Items } = await table.scan({ TableName: table.tableName });
      return new Map(Items.map(item => [item.id, item]));
    },
    cancel: () => session.send('IMPORT_CANCEL', { handleId: requestId }),
  };
}

/** Once everything was written to it. */
function logOf({ logFile }: ImportState): Promise<string> {
  // The last progress event may come before the log is complete, so the file is read again until
  // its closing words are there.
  return vi.waitFor(async () => {
    const log = await readFile(logFile, 'utf8');
    expect(log).toContain('Import finished');
    return log;
  }, 10_000);
}

/**
 * Which of these an import uses depends on the strategy, so tests that run several strategies
 * script all three.
 */
const WRITES = ['BatchWriteItem', 'PutItem', 'UpdateItem'];
/** Whether a request for the table has the text. */
const about = (table: DynamoTable, text: string) => (call: AwsCall) => {
  const input = JSON.stringify(call.input);
  // The quotes around the name keep "Target1" from matching requests for "Target10".
  return input.includes(`"${table.tableName}"`) && input.includes(text);
};
const json = (rows: unknown[]) => JSON.stringify(rows);
/**
 * The ids count from 1 like the rows of the file, so "r51" is row 51 when nothing stands before
 * it.
 */
const numbered = (count: number, fields: object = {}) =>
  Array.from({ length: count }, (_, index) => ({ id: `r${index + 1}`, ...fields }));

describe('rows whose keys are in the table', () => {
  // Row 1 meets this item, row 2 has a new key. Overwriting replaces the whole item, so the city
  // goes; the merges keep it and differ only in whose name wins.
  const stored = { id: '007', name: 'old', city: 'Ulm' };
  test.each<[MergingStrategy, Partial<ImportState>, Item]>([
    ['Skip Conflicts', { importedCount: 1, skippedCount: 1 }, stored],
    ['Overwrite Conflicts', { importedCount: 2, overwrittenCount: 2 }, { id: '007', name: 'new', zip: '01234' }],
    ['Merge (Prefer Imported Data)', { importedCount: 2, mergedCount: 1 }, { ...stored, name: 'new', zip: '01234' }],
    ['Merge (Prefer Data in the Table)', { importedCount: 2, mergedCount: 1 }, { ...stored, zip: '01234' }],
  ])('%s', async (mergingStrategy, counts, expected) => {
    // Neither key nor postcode is quoted, and both have to keep their zeros.
    const file = await analysed('a.csv', 'id,name,zip\n007,new,01234\n7,other,', [stored]);
    expect(file.analysis).toMatchObject({ totalRows: 2, compatibleRows: 2, columns: ['id', 'name', 'zip'] });
    // Only the postcode needs a conversion, as the key takes its type from the table. The empty
    // postcode of the second row is left out, not stored as an empty text.
    const state = await file.importAll({ mergingStrategy, conversion: [{ field: 'zip', type: 'string' }] });
    expect(state).toMatchObject({ ...counts, failedCount: 0, isFinished: true });
    expect(await file.stored()).toEqual(
      new Map([
        ['007', expected],
        ['7', { id: '7', name: 'other' }],
      ]),
    );
  });
});

test.each(['Scan', 'BatchGetItem'])(
  'what the table holds as texts is told, also to who may not use %s',
  async refused => {
    // Refuses one of the two reads that look for stored types. The other is enough, because it
    // finds both items by itself.
    session.server.script(refused, { times: 1, error: { code: 'AccessDeniedException' } });
    // The phone is a text in one item and a number in the other, so the table settles nothing and
    // the digits in the file make it a number.
    const items = [
      { id: '1', postcode: '20095', phone: '17110', labels: ['kind'], age: 8 },
      { id: '2', phone: 17110 },
    ];
    const rows = 'id,postcode,phone,new,labels,age\n1,20099,17119,5,"[""old""]",n/a\n2,20099,17119,5,,9';
    const { analysis } = await analysed('people.csv', rows, items);
    // "age" is certain in spite of "n/a", because the table holds numbers and the column has at
    // least one. "labels" is not: a stored list gives no certainty.
    expect(analysis.certainColumns).toEqual(['id', 'postcode', 'age']);
    expect(analysis.columnTypes).toMatchObject({ postcode: 'string', phone: 'number', age: 'number' });
  },
);

test('the type of a column is that of most values in the whole file, and one code makes it a text', async () => {
  // The first 120 rows get the early value and the other 130 the late one. The late value is in
  // the majority, and it appears only after the 100 rows that a preview holds.
  const late = (index: number, early: string, value: string) => (index < 120 ? early : value);
  const lines = Array.from({ length: 250 }, (_, index) => [
    `r${index}`,
    late(index, '20095', '01067'),
    late(index, '', '5'),
    late(index, 'n/a', '23'),
    late(index, '7', 'A7'),
    late(index, '101', '7E2'),
    late(index, '7', '1.5e3'),
  ]);
  const content = [['id', 'zip', 'discount', 'age', 'sku', 'shelf', 'mass'], ...lines]
    .map(cells => cells.join(','))
    .join('\n');
  const { analysis } = await analysed('shops.csv', content);
  const numbers = { discount: 'number', age: 'number', mass: 'number' };
  const columnTypes = { id: 'string', zip: 'string', sku: 'string', shelf: 'string', ...numbers };
  // One "01067" or "7E2" settles a column, since a number would lose the zero or become 700.
  // "1.5e3" is no such code because of its point. "sku" is a text merely by 130 values to 120,
  // hence not certain.
  expect(analysis).toMatchObject({ columnTypes, certainColumns: ['zip', 'shelf'] });
});

test('digits are numbers in a file that has quotes around its texts, whatever is left in the table', async () => {
  const stored = { id: '1', code: 'A1' };
  const { analysis } = await analysed('backup.csv', 'id,code\n"1","A1"\n"2",5', [stored]);
  // The bare 5 stays a number although the table has the text "A1" there: a file that quotes its
  // texts has already said what is none.
  expect(analysis.certainColumns).toEqual([]);
  // These have them only because of their commas.
  const spreadsheet = await analysed('people.csv', 'id,name,code\n1,"Doe, Ann",5', [stored]);
  // "name" is missing here because the stored item has no such attribute.
  expect(spreadsheet.analysis.certainColumns).toEqual(['id', 'code']);
});

test('JSON of a file with quotes stays text where the table holds texts only', async () => {
  const stored = { id: '1', payload: '{"a":1}', address: { city: 'Bern' } };
  const rows = 'id,n,payload,address\n"2",1,"{""a"":2}","{""city"":""Basel""}"\n"3",1,,"by post"\n"4",1,,"{}"';
  const { analysis } = await analysed('backup.csv', rows, [stored]);
  const columnTypes = { payload: 'string', address: 'map (object)' };
  // The table holds "payload" as a text, which takes it off the JSON columns. "address" is stored
  // as a map and stays, and its "by post" does not turn the column into texts.
  expect(analysis).toMatchObject({ jsonColumns: ['address'], columnTypes });
});

test.each([
  {
    file: 'a CSV file with quotes around every cell',
    name: 'quoted.csv',
    content: 'id,stock,active,zip,tags,steps\n"1","77","true","01067","[""new""]","[1,1]"',
    expected: { stock: 77, active: true, zip: '01067', tags: { $set: ['new'] }, steps: [1, 1] },
  },
  {
    file: 'a JSON file',
    name: 'rows.json',
    content: json([{ id: '1', stock: '77', active: 'true', zip: 20095, tags: ['new'], steps: [1, 1] }]),
    expected: { stock: '77', active: 'true', zip: 20095, tags: { $set: ['new'] }, steps: [1, 1] },
  },
  {
    file: 'a JSON file with sets',
    name: 'export.json',
    content: json([
      { id: '1', tags: ['new'] },
      { id: '3', tags: { $set: ['new'] } },
    ]),
    expected: { tags: ['new'] },
  },
])('the table decides what $file cannot say', async ({ name, content, expected }) => {
  // Three limits show against this item. "01067" stays a text although numbers are stored, because
  // it would lose its zero. [1,1] stays a list, because a set cannot hold a value twice. And once
  // a file has a $set of its own, its plain lists are meant as lists.
  const stored = { id: '2', stock: 5, active: false, zip: 20095, tags: { $set: ['old'] }, steps: { $set: [1] } };
  const { analysis, ...file } = await analysed(name, content, [stored]);
  const { certainColumns, columnTypes } = analysis;
  // Passes on only the types that the analysis calls certain; the other columns go in as the file
  // has them.
  await file.importAll({ conversion: certainColumns.map(field => ({ field, type: columnTypes[field]! })) });
  expect((await file.stored()).get('1')).toEqual({ id: '1', ...expected });
});

test.each<[MergingStrategy, Partial<ImportState>, Item[]]>([
  [
    'Skip Conflicts',
    { importedCount: 1, skippedCount: 2 },
    [
      { color: 'red', later: 1 },
      { color: 'theirs', size: 5 },
    ],
  ],
  [
    'Merge (Prefer Imported Data)',
    { importedCount: 3, mergedCount: 2 },
    [
      { color: 'imported', later: 1 },
      { color: 'imported', size: 5 },
    ],
  ],
  [
    'Merge (Prefer Data in the Table)',
    // What changes nothing is not imported.
    { importedCount: 1, skippedCount: 2 },
    [
      { color: 'red', later: 1 },
      { color: 'theirs', size: 5 },
    ],
  ],
])('what others write at the same moment is not lost: %s', async (mergingStrategy, counts, expected) => {
  // "old" is in the table before the import reads it, "new" appears only while the import is
  // writing, and nobody else touches "third".
  const rows = ['old', 'new', 'third'].map(id => ({ id, color: 'imported' }));
  const { table, ...file } = await analysed('rows.json', json(rows), [{ id: 'old', color: 'red' }]);
  const { tableName: TableName } = table;
  let others: Promise<unknown> | undefined;
  const isOfImport = (call: AwsCall) => {
    // The writes of the others contain "red" or "theirs" but never "imported", so the script does
    // not delay them as well.
    if (!about(table, 'imported')(call)) return false;
    // Starts with the first write of the import and only once, however many requests are checked.
    others ??= Promise.all([
      table.put({ TableName, Item: { id: 'old', color: 'red', later: 1 } }),
      table.put({ TableName, Item: { id: 'new', color: 'theirs', size: 5 } }),
    ]);
    return true;
  };
  // The import has read the table by then, and its writes are on their way.
  for (const write of WRITES) session.server.script(write, { when: isOfImport, delayMs: 100 });
  expect(await file.importAll({ mergingStrategy })).toMatchObject({ ...counts, failedCount: 0 });
  // Also brings up an error of these writes, which would otherwise go unnoticed.
  await others;
  const stored = await file.stored();
  expect(['old', 'new', 'third'].map(id => stored.get(id))).toEqual([
    { id: 'old', ...expected[0] },
    { id: 'new', ...expected[1] },
    { id: 'third', color: 'imported' },
  ]);
});

test.each([
  { mergingStrategy: 'Skip Conflicts', write: 'PutItem' },
  { mergingStrategy: 'Merge (Prefer Imported Data)', write: 'UpdateItem' },
] as const)('an item whose answer got lost is no conflict with itself: $mergingStrategy', async test => {
  const { mergingStrategy, write } = test;
  // DynamoDB gives 1.50 back as 1.5, so an import that compared the digits would take its own item
  // for a foreign one.
  const file = await analysed('rows.json', json(numbered(2, { price: { $number: '1.50' } })));
  // Both items are stored, but neither answer arrives. The repeated write then finds its own item
  // and must count as imported, not as skipped or merged.
  session.server.script(write, { times: 2, cut: 'after' });
  const counts = { importedCount: 2, mergedCount: 0, skippedCount: 0 };
  expect(await file.importAll({ mergingStrategy })).toMatchObject(counts);
});

test('each row is in the table, or named in the log with the reason', async () => {
  // By row: 1 to 30 are good, 31 has a number as its key, 32 has no key, 33 exceeds the 400 KB of
  // an item, 34 repeats the key of row 1, 35 and 36 share a key, and 37 is no object.
  const rows = [
    ...numbered(30, { long: 1 }),
    { id: 31 },
    { name: 'without a key' },
    { id: 'huge', text: 'x'.repeat(410_000) },
    { id: 'r1', text: 'once more' },
    { id: 'r34' },
    { id: 'r34', text: 'the later one' },
    'no row',
  ];
  // Put into the text because a JavaScript number would round these 20 digits. A text as the
  // pattern replaces the first match only, so just row 1 gets them.
  const file = await analysed('rows.json', json(rows).replace('"long":1', '"long":12345678901234567890'));
  // The analysis finds only rows 32 and 37. The wrong key type of row 31 and the size of row 33
  // show during the import.
  expect(file.analysis).toMatchObject({ totalRows: 37, compatibleRows: 35, failures: [{ row: 32 }, { row: 37 }] });
  const state = await file.importAll();
  // Imported are the 30 good rows, 34 and 36; skipped is 35; failed are 31, 32, 33 and 37.
  expect(state).toMatchObject({ importedCount: 32, skippedCount: 1, failedCount: 4, processedCount: 37 });
  expect(state.failures).toContainEqual(expect.objectContaining({ row: 35, key: { id: 'r34' } }));
  const stored = await file.stored();
  // One less than was imported, because row 34 replaced the item of row 1.
  expect(stored.size).toBe(31);
  expect(stored.get('r1')).toEqual({ id: 'r1', text: 'once more' });
  expect(stored.get('r34')).toHaveProperty('text', 'the later one');
  const log = await logOf(state);
  for (const line of [
    /Row 31: Key attribute "id" must be a non-empty string. \[InvalidItem\]/,
    /Row 32: Missing required key attribute "id"/,
    /Row 33: Item rejected: .*size.* \[ValidationException\] Key: {"id":"huge"}/,
    /Row 35: Duplicate key in import batch; keeping the later row 36/,
    /Row 37: Each imported row must be an object/,
  ]) {
    expect(log).toMatch(line);
  }
  // The log names rows by number, reason and key, but does not repeat their other content.
  expect(log).not.toContain('once more');
});

test.each(MERGING_STRATEGIES)('what an export wrote comes back as it was: %s', async mergingStrategy => {
  // "value" has another type in almost every item, so no single column type would fit. The
  // brackets around __proto__ make it an ordinary attribute instead of setting the prototype.
  // Names such as "size", "a.b" or "#0" cannot stand in an update expression as they are, and { S:
  // ... } only looks like DynamoDB's own notation.
  const items: Item[] = [
    { id: '1', value: '007', empty: '', none: null, long: { $number: '12345678901234567890' }, ['__proto__']: 'x' },
    {
      id: '2',
      value: 7,
      bytes: { $binary: 'AAEC/w==' },
      numbers: { $set: [1, 2.5] },
      blobs: { $set: [{ $binary: 'AA==' }] },
    },
    { id: '3', value: { deep: [true, 'é "quoted"\n'] }, map: { $map: { $set: ['no set, but a map'] } } },
    { id: '4', value: { S: 'no text, but a map' }, map: { list: [{ N: '5' }, { M: { NULL: true } }] } },
    { id: 'nothing but a key' },
    {
      id: 'names',
      size: 1,
      'a b': 2,
      'a.b': 3,
      '#0': 4,
      ':0': 5,
      digits: { $number: '1234567890.1234567890123456789012345678' },
    },
    { id: 'wide', ...Object.fromEntries(Array.from({ length: 900 }, (_, index) => [`column ${index}`, index])) },
  ];
  const destination = join(session.home.directory, 'export.json');
  await writeExportFile({ destination, format: 'json', batches: [{ items }] });
  const content = await readFile(destination, 'utf8');
  const count = items.length;
  // First into an empty table, then into one that has all seven keys and nothing else. There a
  // merge changes six items and skips "nothing but a key", which has nothing to add.
  for (const [known, counts] of [
    [[], { importedCount: count, mergedCount: 0 }],
    [
      items.map(({ id }): Item => ({ id: id! })),
      /^Merge/.test(mergingStrategy) ? { mergedCount: count - 1, skippedCount: 1 } : {},
    ],
  ] as const) {
    const file = await analysed('rows.json', content, [...known]);
    expect(await file.importAll({ mergingStrategy })).toMatchObject({ ...counts, failedCount: 0 });
    const stored = await file.stored();
    // Skipping leaves the bare keys as they were; the other strategies end with the full items.
    const expected = known.length > 0 && mergingStrategy === 'Skip Conflicts' ? known : items;
    // Compared in canonical form, so that the order in which attributes come back does not matter.
    expect(items.map(({ id }) => canonicalJson(stored.get(id!)))).toEqual(expected.map(canonicalJson));
  }
});

test('what the service leaves undone is sent again, and rows that it never takes have failed', async () => {
  const { server } = session;
  const file = await analysed('rows.json', json(numbered(60)));
  // Gives the whole request back as unprocessed, which is a successful answer that has written
  // nothing.
  const leave = ({ input }: AwsCall) => ({ UnprocessedItems: input.RequestItems });
  server.script('BatchWriteItem', { times: 2, error: { code: 'ProvisionedThroughputExceededException' } });
  // The 60 rows make batches of 25, 25 and 10, and "r60" is in the last. That batch is never
  // taken, so rows 51 to 60 fail, while the two throttled calls before it only cost a retry.
  server.script('BatchWriteItem', { when: about(file.table, '"r60"'), reply: leave });
  const state = await file.importAll();
  expect(state).toMatchObject({ importedCount: 50, failedCount: 10 });
  expect(state.failures[0]).toMatchObject({ row: 51, code: 'WriteRetriesExhausted', key: { id: 'r51' } });
});

test('a row is not written when nobody can tell whether its key is taken', async () => {
  const { server } = session;
  const file = await analysed('rows.json', json(numbered(30)), numbered(3, { old: true }));
  const leave = ({ input }: AwsCall) => ({ Responses: {}, UnprocessedKeys: input.RequestItems });
  // Set up after the analysis, whose own read of the keys would otherwise use up this single
  // answer.
  server.script('BatchGetItem', { times: 1, reply: leave });
  server.script('BatchGetItem', { when: about(file.table, '"r30"'), reply: leave });
  server.script('PutItem', { times: 2, error: { code: 'ProvisionedThroughputExceededException' } });
  const state = await file.importAll({ mergingStrategy: 'Skip Conflicts' });
  // The keys of rows 26 to 30 are never read, so these five fail unwritten. Of the first 25, three
  // are in the table and are skipped, which leaves 22.
  expect(state).toMatchObject({ importedCount: 22, skippedCount: 3, failedCount: 5 });
  const message = '5 keys remain unprocessed.';
  expect(state.failures[0]).toMatchObject({ row: 26, code: 'ReadBeforeWriteFailed', message });
});

test('rows with one key land in the order of the file, and merge with one another', async () => {
  // Each group has 25 rows and thus fills a batch, so the key "same" comes first in four different
  // batches.
  const rows = Array.from({ length: 4 }, (_, index) => [
    { id: 'same', [`from${index}`]: index, last: index },
    ...numbered(24, { batch: index }),
  ]);
  const file = await analysed('rows.json', json(rows.flat()));
  // Holds up one early update, so that a later batch could overtake it if rows with the same key
  // did not wait for one another.
  session.server.script('UpdateItem', { times: 1, delayMs: 200 });
  const state = await file.importAll({ mergingStrategy: 'Merge (Prefer Imported Data)' });
  expect(state).toMatchObject({ importedCount: 100, failedCount: 0 });
  // "last" is 3 only if the fourth row was written last, and all four "from" fields are there only
  // if no merge lost an earlier one.
  expect((await file.stored()).get('same')).toEqual({ id: 'same', from0: 0, from1: 1, from2: 2, from3: 3, last: 3 });
});

test.each(['Overwrite Conflicts', 'Skip Conflicts', 'Merge (Prefer Imported Data)'] as const)(
  'a cancelled import keeps what it wrote and says what it did not attempt: %s',
  async mergingStrategy => {
    const file = await analysed('rows.json', json(numbered(500, { slow: true })));
    // Slow writes leave time to cancel while most of the 500 rows are still waiting.
    for (const write of WRITES) session.server.script(write, { when: about(file.table, 'slow'), delayMs: 30 });
    await file.start({ mergingStrategy });
    // Without a first imported row, the cancellation could come before anything was written.
    await file.begun();
    await file.cancel();
    const state = await file.end();
    expect(state).toMatchObject({ cancelled: true, failedCount: 0, failures: [] });
    expect(state.cancelledCount).toBeGreaterThan(0);
    // The table was empty and no key repeats, so a row is either imported or not attempted, under
    // each strategy.
    expect(state.importedCount + state.cancelledCount).toBe(500);
    expect((await file.stored()).size).toBe(state.importedCount);
    expect(await logOf(state)).toMatch(/Rows \d+-500: not attempted/);
  },
);

test.each(['cancelled', 'given up'])('rows without an answer are neither failed nor left out: %s', async end => {
  // The ids carry the name of the case, so the endless script of one case does not catch the rows
  // of the other.
  const file = await analysed('rows.json', json(numbered(500).map(({ id }) => ({ id: `${end} ${id}` }))));
  session.server.script('BatchWriteItem', {
    // The batch with row 1 is spared and gives the 25 imported rows. The closing quote keeps "r1"
    // from matching "r10" and the like.
    when: ({ input }) => JSON.stringify(input).includes(end) && !JSON.stringify(input).includes(`"${end} r1"`),
    times: Number.POSITIVE_INFINITY,
    cut: 'after',
  });
  await file.start();
  if (end === 'cancelled') {
    // Cancels only once the import has noticed the lost connection, when requests without an
    // answer are certain to exist. In the other case it ends by itself when its patience runs out.
    await file.waiting();
    await file.cancel();
  }
  const state = await file.end();
  const { importedCount, unansweredCount, cancelledCount, failedCount } = state;
  expect(state).toMatchObject({ importedCount: 25, cancelled: end === 'cancelled' });
  expect(unansweredCount).toBeGreaterThan(0);
  // The cut comes after the write, so the rows without an answer are in the table after all.
  // Calling them failed or not attempted would be wrong.
  expect((await file.stored()).size).toBe(importedCount + unansweredCount);
  expect(importedCount + unansweredCount + cancelledCount + failedCount).toBe(500);
  expect(await logOf(state)).toMatch(/\b26-\d+.*: sent without an answer/);
});

test('an import waits for a lost connection, but not forever', async () => {
  const cut = (text: string, times: number) =>
    session.server.script('BatchWriteItem', {
      when: ({ input }) => JSON.stringify(input).includes(text),
      times,
      cut: 'before',
    });
  const file = await analysed('rows.json', json(numbered(50, { line: 'lost' })));
  cut('lost', 100);
  // The error that announced the wait is gone from the final state.
  expect(await file.importAll()).toMatchObject({ importedCount: 50, failedCount: 0, error: undefined });
  // The event was sent before the import ended, and is still found afterwards.
  await file.waiting();

  const other = await analysed('rows.json', json(numbered(500, { line: 'dead' })));
  cut('dead', Number.POSITIVE_INFINITY);
  const error = expect.stringContaining('The connection');
  // The importer cannot know that nothing arrived, so the 100 rows it had sent count as
  // unanswered. The 400 that it never sent have failed.
  expect(await other.importAll()).toMatchObject({ importedCount: 0, unansweredCount: 100, failedCount: 400, error });
});

test('an import stops when every further row would fail as well', async () => {
  const file = await analysed('rows.json', json(numbered(2_000)));
  const error = { code: 'AccessDeniedException', message: 'You may not write.' };
  // The refusals run out after 200 calls of each operation, so an import that tried all 2,000 rows
  // one by one would in the end write some of them.
  for (const operation of ['BatchWriteItem', 'PutItem']) session.server.script(operation, { times: 200, error });
  const state = await file.importAll();
  expect(state).toMatchObject({ importedCount: 0, failedCount: 2_000, error: 'You may not write.' });
});

test.each([
  { change: 'written again', make: (path: string) => utimes(path, new Date(), new Date(0)) },
  { change: 'deleted', make: (path: string) => rm(path) },
])('a file that was $change after its analysis is not imported, and no file twice', async ({ make }) => {
  const file = await analysed('rows.json', json(numbered(2)));
  await make(file.filePath);
  expect(await file.importAll()).toMatchObject({
    error: 'The import file changed after analysis. Choose the file again.',
    failures: [{ code: 'ImportInterrupted', message: expect.stringContaining('2 rows were not processed') }],
  });
  expect((await file.stored()).size).toBe(0);
  // The first attempt took the file off the list of analysed ones although it failed, so the same
  // handle finds nothing now.
  await file.start();
  await session.eventOn('IMPORT_PROGRESS', ({ error }) => error?.includes('no longer available') === true);
});

test('a hundred thousand rows with the same fault are all named', async () => {
  const file = await analysed(
    'rows.csv',
    `id,age\n${Array.from({ length: 100_000 }, (_, row) => `${row},old`).join('\n')}`,
  );
  const state = await file.importAll({ conversion: [{ field: 'age', type: 'number' }] });
  // The state lists 20 failures and only counts the other 99,980.
  expect(state).toMatchObject({ failedCount: 100_000, omittedFailureCount: 99_980 });
  const ranges = [...(await logOf(state)).matchAll(/Rows (\d+)-(\d+): Attribute "age" is not a valid number/g)];
  // The log joins neighbouring rows with the same message into ranges. Their lengths, last minus
  // first plus one, have to add up to all the rows.
  expect(ranges.reduce((count, [, first, last]) => count + Number(last) - Number(first) + 1, 0)).toBe(100_000);
});

test('the preview of long rows fits into one message', async () => {
  const { analysis } = await analysed('rows.json', json(numbered(20, { text: 'x'.repeat(390_000) })));
  // A row is a little over 390,000 characters long as JSON. Ten make about 3.9 million, and an
  // eleventh would exceed the limit of 4,194,304.
  expect(analysis.importableRecordsHead).toHaveLength(10);
});

// Imports files of 200,000 rows, against a bare loop that parses them with the same means and keeps as many
// BatchWriteItem requests in flight.
import { createReadStream, createWriteStream } from 'node:fs';
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { marshall } from '@aws-sdk/util-dynamodb';
import { parse } from 'csv-parse';
import { FileImporter } from '../src/backend/transfer/import/FileImporter';
import type { MessageEvent, SendFunction } from '../src/shared/protocol/messaging';
import type { TableDescription } from '../src/shared/protocol/tables';
import type { ImportAnalysis, ImportState } from '../src/shared/protocol/transfer';
import { type BenchStore, openBenchTable, plainClient, TableName, tablePath } from './benchTable';
import { compare, conclude, memoryInUse } from './harness';
import { serve, startServer } from './server';

const ROWS = 200_000;
/**
 * The most that one BatchWriteItem request may hold. ROWS has to be a multiple of it, as the plain
 * loop sends full batches only: 200,000 rows make 8,000.
 */
const BATCH_SIZE = 25;
/** What a concurrency of 100 rows comes to. */
const BATCHES_IN_FLIGHT = 4;
const OPTIONS = {
  concurrency: BATCHES_IN_FLIGHT * BATCH_SIZE,
  mergingStrategy: 'Overwrite Conflicts',
  keepEmptyStrings: false,
  skipEmptyValues: false,
} as const;

// The child says to every request that nothing was left unprocessed, so neither side has a reason
// to write a row again.
if (process.send) serve(() => '{"UnprocessedItems":{}}');
else await measure();

/**
 * The postcode is text that looks like a number: index 42 gives '00042', whose zeros are lost if
 * it is read as one.
 */
function customer(index: number) {
  return {
    id: `CUSTOMER#${index}`,
    name: `Customer number ${index}`,
    email: `customer${index}@example.com`,
    postcode: String(index % 99_999).padStart(5, '0'),
    createdAt: 1_700_000_000_000 + index * 977,
    balance: (index * 7919) / 100,
    isActive: index % 3 > 0,
    city: 'Springfield',
    note: 'Leave the parcel with the neighbour, and ring twice. '.repeat(3),
  };
}

/**
 * The header has to name the columns in the order of customer's properties, since the cells are
 * taken by position. Quotes go around values with a space, which covers the note, the only one
 * with commas.
 */
function* csvLines() {
  yield 'id,name,email,postcode,createdAt,balance,isActive,city,note\n';
  for (let index = 0; index < ROWS; index++) {
    const cells = Object.values(customer(index)).map(value => (/ /.test(String(value)) ? `"${value}"` : value));
    yield `${cells.join(',')}\n`;
  }
}

/**
 * Each row brings the text that goes before it, a bracket for the first and a comma for the rest,
 * so no comma is left before the end.
 */
function* jsonLines() {
  for (let index = 0; index < ROWS; index++) {
    const row = { ...customer(index), tags: ['new', 'gift'], address: { street: 'Long Road', number: index % 200 } };
    yield `${index ? ',\n' : '['}${JSON.stringify(row)}`;
  }
  yield ']';
}

/**
 * CSV is parsed as it streams in, whereas a JSON file is read and parsed whole before its first
 * row comes out.
 */
async function* rowsPlainly(filePath: string) {
  if (filePath.endsWith('.csv')) yield* createReadStream(filePath).pipe(parse({ columns: true }));
  else yield* JSON.parse(await readFile(filePath, 'utf8'));
}

async function importPlainly(endpoint: string, filePath: string): Promise<void> {
  const dynamo = plainClient(endpoint);
  const running = new Set<Promise<unknown>>();
  let batch: object[] = [];
  let written = 0;
  for await (const row of rowsPlainly(filePath)) {
    batch.push({ PutRequest: { Item: marshall(row) } });
    if (batch.length < BATCH_SIZE) continue;
    // At most four requests run at a time. The race ends with the first to finish, and the loop
    // then looks at the size again.
    while (running.size >= BATCHES_IN_FLIGHT) await Promise.race(running);
    const request = dynamo.batchWriteItem({ RequestItems: { [TableName]: batch } });
    // What goes into the set is the promise that removes itself, so the set holds unfinished
    // requests only. The callback runs later, when end has its value.
    const end = request.finally(() => running.delete(end));
    running.add(end);
    written += batch.length;
    batch = [];
  }
  await Promise.all(running);
  if (written !== ROWS) throw new Error(`The plain loop wrote ${written} rows.`);
  dynamo.destroy();
}

/** Gives the milliseconds of the import alone: the plain loop has no analysis. */
async function importFile(store: BenchStore, filePath: string, watch: (state: ImportState) => void = () => {}) {
  const event = { sender: {} } as MessageEvent;
  return new Promise<number>((resolve, reject) => {
    let start = 0;
    // The importer reports back through this function alone. The analysis result starts the clock
    // and the import; progress then comes in until a state is finished, which settles the promise.
    // It uses importer, declared further down, so it must not be called before the constructor has
    // returned.
    const send = ((channel: string, payload: ImportAnalysis | ImportState) => {
      if (channel === 'IMPORT_ANALYSIS') {
        if ('error' in payload) reject(new Error(payload.error));
        start = performance.now();
        importer.import(event, { ...OPTIONS, handleId: 'bench', tablePath, conversion: [] });
      }
      if (channel !== 'IMPORT_PROGRESS') return;
      const state = payload as ImportState;
      watch(state);
      if (!state.isFinished) return;
      // Finishing is not enough: unless all 200,000 rows were imported, the run fails and shows
      // its last state.
      if (state.importedCount === ROWS) resolve(performance.now() - start);
      else reject(new Error(JSON.stringify(state)));
    }) as SendFunction;
    const importer = new FileImporter(send, store);
    importer.readFileForImport(event, { filePath, tablePath, requestId: 'bench' });
  });
}

async function measureFile(store: BenchStore, filePath: string, endpoint: string): Promise<void> {
  const name = `import ${filePath.endsWith('.csv') ? 'csv' : 'json'}`;
  let nextRow = 0;
  const start = performance.now();
  // Prints at the first progress, then once each further 50,000 rows are passed, whatever the
  // steps in which seenCount grows.
  const time = await importFile(store, filePath, ({ seenCount }) => {
    if (seenCount < nextRow) return;
    nextRow += ROWS / 4;
    console.log(`After ${seenCount} rows: ${memoryInUse().toFixed(1)} MB in use`);
  });
  // The clock of importFile starts after the analysis, so the total less its time is what the
  // analysis took.
  console.log(`${name}: analysis ${(performance.now() - start - time).toFixed()} ms, import ${time.toFixed()} ms`);
  const ours = () => importFile(store, filePath);
  // importFile gives a number, which compare takes as the time. The plain loop gives none, so its
  // whole run counts, parsing included.
  const ratio = await compare({ ours, reference: () => importPlainly(endpoint, filePath), pairs: 3 });
  conclude({ name, ratio, limit: 1.3 });
}

async function measure(): Promise<void> {
  const server = await startServer();
  const directory = await mkdtemp(join(tmpdir(), 'sorvanta-import-'));
  process.env.SORVANTA_DATA_DIR = directory;
  try {
    const { table, store } = openBenchTable(server.endpoint);
    // Set by hand, because the server gives the same answer to everything and could not describe
    // the table.
    table.tableDesc = {
      TableName,
      KeySchema: [{ AttributeName: 'id', KeyType: 'HASH' }],
      AttributeDefinitions: [{ AttributeName: 'id', AttributeType: 'S' }],
    } as TableDescription;
    // Both are generators, which do nothing until read: the JSON rows are made only after the CSV
    // file has been measured, and neither file is ever held in memory as a whole while it is
    // written.
    for (const [fileName, lines] of Object.entries({ 'rows.csv': csvLines(), 'rows.json': jsonLines() })) {
      const filePath = join(directory, fileName);
      await pipeline(Readable.from(lines), createWriteStream(filePath));
      await measureFile(store, filePath, server.endpoint);
    }
  } finally {
    server.stop();
    await rm(directory, { recursive: true });
  }
}

// Reads 200,000 items of about 1 KB through the fetch handler, against a bare loop of the SDK's Scan.
import type { ScanOutput } from '@aws-sdk/client-dynamodb';
import { FetchStreamRegistry } from '../src/backend/tables/fetch/FetchStreamRegistry';
import { handleFetchDataRequest } from '../src/backend/tables/fetch/fetchHandlers';
import type { MessageEvent, SendFunction } from '../src/shared/protocol/messaging';
import type { FetchDataResult } from '../src/shared/protocol/tables';
import { type BenchStore, openBenchTable, plainClient, TableName, tablePath } from './benchTable';
import { compare, conclude, memoryInUse } from './harness';
import { scanOfCustomers, serve, startServer } from './server';

/**
 * Times the program's fetch handler on a full table scan against paging through the same table
 * with the SDK alone. Started by hand, the module measures; forked by `startServer`, it has
 * `process.send` and serves the prepared pages instead. Both ways of reading check that they got
 * every item, so a run that stops early cannot pass as a fast one.
 */
const ITEMS = 200_000;

if (process.send) {
  const answerScan = scanOfCustomers(ITEMS);
  serve((_operation, body) => answerScan(body));
} else await measure();

async function scanPlainly(endpoint: string): Promise<void> {
  const dynamo = plainClient(endpoint);
  let count = 0;
  let start: ScanOutput['LastEvaluatedKey'];
  do {
    const { Items = [], LastEvaluatedKey } = await dynamo.scan({ TableName, ExclusiveStartKey: start });
    count += Items.length;
    // The last page carries no key, which ends the loop. Before that, the key of page 0 asks for
    // page 1, and so on through 200 pages.
    start = LastEvaluatedKey;
  } while (start);
  if (count !== ITEMS) throw new Error(`The plain loop read ${count} items.`);
  dynamo.destroy();
}

/** Done when the last page has come. */
function fetchAll(store: BenchStore, onPage?: (page: FetchDataResult) => void): Promise<void> {
  return new Promise((resolve, reject) => {
    const send = ((channel: string, page: FetchDataResult) => {
      if (channel !== 'FETCH_DATA_RESULT') reject(new Error(JSON.stringify(page)));
      onPage?.(page);
      if (page.willStreamMore) return;
      // A promise settles once, so the `resolve` below changes nothing after this rejection.
      if (page.stats.matchedItems !== ITEMS) reject(new Error('Items are missing'));
      resolve();
    }) as SendFunction;
    // A new registry for each run, since every run uses the same `key` and `requestKey`.
    const fetchData = handleFetchDataRequest(send, store, new FetchStreamRegistry());
    // The limits are twice the table, 400,000 items, so that its end is reached before they are.
    fetchData({} as MessageEvent, {
      tablePath,
      key: 'tab',
      requestKey: 'request',
      operationType: 'SCAN',
      params: { TableName },
      streamSize: ITEMS * 2,
      maxScannedItems: ITEMS * 2,
      maxStreamDurationMs: 600_000,
    });
  });
}

async function measure(): Promise<void> {
  const server = await startServer();
  try {
    const { store } = openBenchTable(server.endpoint);
    await fetchAll(store, ({ stats }) => {
      if (stats.pages % 50 === 0) console.log(`After ${stats.pages} pages: ${memoryInUse().toFixed(1)} MB in use`);
    });
    const ratio = await compare({ ours: () => fetchAll(store), reference: () => scanPlainly(server.endpoint) });
    conclude({ name: 'scan', ratio, limit: 1.25 });
  } finally {
    server.stop();
  }
}

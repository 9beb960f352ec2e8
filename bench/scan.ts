// Reads 200,000 items of about 1 KB through the fetch handler, against a bare loop of the SDK's Scan.
import { fork } from 'node:child_process';
import { createServer, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { DynamoDB, type ScanOutput } from '@aws-sdk/client-dynamodb';
import { StaticCredentials } from '../src/backend/connections/ManagedCredentials';
import { DynamoTable } from '../src/backend/connections/table/DynamoTable';
import { FetchStreamRegistry } from '../src/backend/tables/fetch/FetchStreamRegistry';
import { handleFetchDataRequest } from '../src/backend/tables/fetch/fetchHandlers';
import type { MessageEvent, SendFunction } from '../src/shared/protocol/messaging';
import type { FetchDataResult } from '../src/shared/protocol/tables';
import { itemToAttributeValues } from '../src/shared/values';
import { customer } from './customer';
import { compare, conclude, memoryInUse } from './harness';

const ITEMS = 200_000;
/** As much as fits into the 1 MB that DynamoDB reads at a time. */
const ITEMS_PER_PAGE = 1_000;
const PAGES = ITEMS / ITEMS_PER_PAGE;
const TableName = 'Customers';
const KEYS = { accessKeyId: 'AKIABENCH', secretAccessKey: 'secret' };

if (process.send) await serve();
else await measure();

/** In a process of its own, with every answer ready to be sent, or the server's work would count as ours. */
async function serve(): Promise<void> {
  const answers = Array.from({ length: PAGES }, (_, page) => {
    const Items = Array.from({ length: ITEMS_PER_PAGE }, (_, index) =>
      itemToAttributeValues(customer(page * ITEMS_PER_PAGE + index)),
    );
    const next = page + 1 < PAGES && { LastEvaluatedKey: { pk: { S: String(page + 1) } } };
    return Buffer.from(JSON.stringify({ Items, Count: Items.length, ScannedCount: Items.length, ...next }));
  });
  const server = createServer(async (request, response) => {
    const answer = answers[await pageOf(request)];
    response.setHeader('content-type', 'application/x-amz-json-1.0').end(answer);
  });
  server.listen(0, '127.0.0.1', () => {
    process.send?.(`http://127.0.0.1:${(server.address() as AddressInfo).port}`);
  });
}

async function pageOf(request: IncomingMessage): Promise<number> {
  const { ExclusiveStartKey } = JSON.parse(Buffer.concat(await request.toArray()).toString());
  return Number(ExclusiveStartKey?.pk.S ?? 0);
}

async function scanPlainly(endpoint: string): Promise<void> {
  const dynamo = new DynamoDB({ endpoint, region: 'eu-west-1', credentials: KEYS });
  let count = 0;
  let start: ScanOutput['LastEvaluatedKey'];
  do {
    const { Items = [], LastEvaluatedKey } = await dynamo.scan({ TableName, ExclusiveStartKey: start });
    count += Items.length;
    start = LastEvaluatedKey;
  } while (start);
  if (count !== ITEMS) throw new Error(`The plain loop read ${count} items.`);
  dynamo.destroy();
}

/** Done when the last page has come. */
function fetchAll(table: DynamoTable, onPage?: (page: FetchDataResult) => void): Promise<void> {
  const store = { getTableByPath: () => table, reportTableMissing: () => {} };
  return new Promise((resolve, reject) => {
    const send = ((channel: string, page: FetchDataResult) => {
      if (channel !== 'FETCH_DATA_RESULT') reject(new Error(JSON.stringify(page)));
      onPage?.(page);
      if (page.willStreamMore) return;
      if (page.stats.matchedItems !== ITEMS) reject(new Error('Items are missing'));
      resolve();
    }) as SendFunction;
    const fetchData = handleFetchDataRequest(send, store, new FetchStreamRegistry());
    fetchData({} as MessageEvent, {
      tablePath: `bench#eu-west-1#${TableName}`,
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
  const server = fork(process.argv[1]!, { execArgv: [] });
  try {
    const endpoint = await new Promise<string>(resolve => server.once('message', url => resolve(String(url))));
    const profile = { name: 'bench', credentials: new StaticCredentials(KEYS), endpointUrl: endpoint, regions: [] };
    const table = new DynamoTable(TableName, 'eu-west-1', () => profile);
    await fetchAll(table, ({ stats }) => {
      if (stats.pages % 50 === 0) console.log(`After ${stats.pages} pages: ${memoryInUse().toFixed(1)} MB in use`);
    });
    const ratio = await compare({ ours: () => fetchAll(table), reference: () => scanPlainly(endpoint) });
    conclude({ name: 'scan', ratio, limit: 1.25 });
  } finally {
    server.kill();
  }
}

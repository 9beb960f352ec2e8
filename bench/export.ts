// Exports 200,000 items of about 1 KB to a JSON file, against a bare loop of the SDK's Scan that writes JSON.stringify.
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { createWriteStream } from 'node:fs';
import { mkdtemp, rm, stat } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DynamoDB, type ScanOutput } from '@aws-sdk/client-dynamodb';
import { StaticCredentials } from '../src/backend/connections/ManagedCredentials';
import { DynamoTable } from '../src/backend/connections/table/DynamoTable';
import { exportToFile } from '../src/backend/transfer/export/exportToFile';
import { itemToAttributeValues } from '../src/shared/values';
import { customer } from './customer';
import { compare, conclude, memoryInUse } from './harness';

const ITEMS = 200_000;
/** As much as fits into the 1 MB that DynamoDB reads at a time. */
const ITEMS_PER_PAGE = 1_000;
const TableName = 'Customers';
const KEYS = { accessKeyId: 'AKIABENCH', secretAccessKey: 'secret' };

if (process.send) serve();
else await measure();

/** In a process of its own, with every answer ready to be sent, or the server's work would count as ours. */
function serve(): void {
  const items = Array.from({ length: ITEMS }, (_, index) => JSON.stringify(itemToAttributeValues(customer(index))));
  const answers = new Map<string, Buffer>();
  const answerFrom = (start: number, limit: number) => {
    const key = `${start} ${limit}`;
    const Items = items.slice(start, start + limit);
    const end = start + limit;
    const next = end < ITEMS ? `,"LastEvaluatedKey":{"pk":{"S":"${end}"}}` : '';
    const answer = answers.get(key) ?? Buffer.from(`{"Items":[${Items}],"Count":${Items.length}${next}}`);
    answers.set(key, answer);
    return answer;
  };
  const server = createServer(async (request, response) => {
    const { ExclusiveStartKey, Limit } = JSON.parse(Buffer.concat(await request.toArray()).toString());
    const limit = Math.min(Limit ?? ITEMS_PER_PAGE, ITEMS_PER_PAGE);
    response.setHeader('content-type', 'application/x-amz-json-1.0');
    response.end(answerFrom(Number(ExclusiveStartKey?.pk.S ?? 0), limit));
  });
  server.listen(0, '127.0.0.1', () => {
    process.send?.(`http://127.0.0.1:${(server.address() as AddressInfo).port}`);
  });
}

/** What anybody would write first. */
async function exportPlainly(endpoint: string, path: string): Promise<void> {
  const dynamo = new DynamoDB({ endpoint, region: 'eu-west-1', credentials: KEYS });
  const file = createWriteStream(path);
  let start: ScanOutput['LastEvaluatedKey'];
  let separator = '[\n';
  do {
    const { Items = [], LastEvaluatedKey } = await dynamo.scan({ TableName, ExclusiveStartKey: start });
    for (const item of Items) {
      if (!file.write(separator + JSON.stringify(item))) await once(file, 'drain');
      separator = ',\n';
    }
    start = LastEvaluatedKey;
  } while (start);
  file.end('\n]\n');
  await once(file, 'close');
  dynamo.destroy();
}

async function measure(): Promise<void> {
  const directory = await mkdtemp(join(tmpdir(), 'sorvanta-bench-'));
  const server = fork(process.argv[1]!, { execArgv: [] });
  try {
    const endpoint = await new Promise<string>(resolve => server.once('message', url => resolve(String(url))));
    const profile = { name: 'bench', credentials: new StaticCredentials(KEYS), endpointUrl: endpoint, regions: [] };
    const table = new DynamoTable(TableName, 'eu-west-1', () => profile);
    const store = { getTableByPath: () => table, reportTableMissing: () => {} };
    const path = join(directory, 'ours.json');
    const exportAll = async (onProgress?: (count: number) => void) => {
      const { signal } = new AbortController();
      const tablePath = `bench#eu-west-1#${TableName}`;
      const { itemCount } = await exportToFile(store, { tablePath, path, signal, ...(onProgress && { onProgress }) });
      if (itemCount !== ITEMS) throw new Error(`${itemCount} items were exported.`);
    };
    await exportAll(count => {
      if (count % 40_000 === 0) console.log(`After ${count} items: ${memoryInUse().toFixed(1)} MB in use`);
    });
    console.log(`The file has ${((await stat(path)).size / 1024 ** 2).toFixed(0)} MB`);
    const ratio = await compare({
      ours: () => exportAll(),
      reference: () => exportPlainly(endpoint, join(directory, 'reference.json')),
    });
    conclude({ name: 'export', ratio, limit: 1.25 });
  } finally {
    server.kill();
    await rm(directory, { recursive: true });
  }
}

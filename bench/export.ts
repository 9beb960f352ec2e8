// Exports 200,000 items of about 1 KB to a JSON file, against a bare loop of the SDK's Scan that writes JSON.stringify.
import { once } from 'node:events';
import { createWriteStream } from 'node:fs';
import { mkdtemp, rm, stat } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { ScanOutput } from '@aws-sdk/client-dynamodb';
import { exportToFile } from '../src/backend/transfer/export/exportToFile';
import { itemToAttributeValues } from '../src/shared/values';
import { openBenchTable, plainClient, TableName, tablePath } from './benchTable';
import { customer } from './customer';
import { compare, conclude, memoryInUse } from './harness';
import { ITEMS_PER_PAGE, serve, startServer } from './server';

const ITEMS = 200_000;

// The server runs in the child process, so its 200,000 encoded items don't count in the memory
// that the parent prints.
if (process.send) serveExport();
else await measure();

/** The export asks for smaller pages than the plain loop. */
function serveExport(): void {
  const items = Array.from({ length: ITEMS }, (_, index) => JSON.stringify(itemToAttributeValues(customer(index))));
  const answers = new Map<string, Buffer>();
  // Each page is put together once per start and limit, then sent from memory. The items are JSON
  // text already, and an array in a template string is joined by commas, which makes it a valid
  // list.
  const answerFrom = (start: number, limit: number) => {
    const key = `${start} ${limit}`;
    const Items = items.slice(start, start + limit);
    const end = start + limit;
    // The key holds the position of the next page instead of a real pk. The client sends it back
    // as ExclusiveStartKey, so no search is needed. A page that ends at 200,000 gets no key, which
    // ends the scan.
    const next = end < ITEMS ? `,"LastEvaluatedKey":{"pk":{"S":"${end}"}}` : '';
    const answer = answers.get(key) ?? Buffer.from(`{"Items":[${Items}],"Count":${Items.length}${next}}`);
    answers.set(key, answer);
    return answer;
  };
  serve((_operation, body) => {
    const { ExclusiveStartKey, Limit } = JSON.parse(body.toString());
    // A smaller Limit is kept, but a larger one is cut to the page size, and a request without one
    // gets a full page.
    const limit = Math.min(Limit ?? ITEMS_PER_PAGE, ITEMS_PER_PAGE);
    return answerFrom(Number(ExclusiveStartKey?.pk.S ?? 0), limit);
  });
}

/** What anybody would write first. */
async function exportPlainly(endpoint: string, path: string): Promise<void> {
  const dynamo = plainClient(endpoint);
  const file = createWriteStream(path);
  let start: ScanOutput['LastEvaluatedKey'];
  let separator = '[\n';
  do {
    const { Items = [], LastEvaluatedKey } = await dynamo.scan({ TableName, ExclusiveStartKey: start });
    for (const item of Items) {
      // write gives false once the stream's buffer is full. Without the wait for 'drain', the
      // lines not yet on disk would pile up in memory.
      if (!file.write(separator + JSON.stringify(item))) await once(file, 'drain');
      separator = ',\n';
    }
    start = LastEvaluatedKey;
  } while (start);
  file.end('\n]\n');
  // Ending the stream only starts the last writes; the time has to include them.
  await once(file, 'close');
  dynamo.destroy();
}

async function measure(): Promise<void> {
  const directory = await mkdtemp(join(tmpdir(), 'sorvanta-bench-'));
  const server = await startServer();
  try {
    const { store } = openBenchTable(server.endpoint);
    const path = join(directory, 'ours.json');
    const exportAll = async (onProgress?: (count: number) => void) => {
      const { signal } = new AbortController();
      const { itemCount } = await exportToFile(store, { tablePath, path, signal, ...(onProgress && { onProgress }) });
      // A short export would look fast, so the count is checked in every run.
      if (itemCount !== ITEMS) throw new Error(`${itemCount} items were exported.`);
    };
    // This run comes before the comparison and is not part of the ratio. It shows whether memory
    // grows with the number of items, printing only at multiples of 40,000.
    await exportAll(count => {
      if (count % 40_000 === 0) console.log(`After ${count} items: ${memoryInUse().toFixed(1)} MB in use`);
    });
    console.log(`The file has ${((await stat(path)).size / 1024 ** 2).toFixed(0)} MB`);
    const ratio = await compare({
      ours: () => exportAll(),
      reference: () => exportPlainly(server.endpoint, join(directory, 'reference.json')),
    });
    conclude({ name: 'export', ratio, limit: 1.25 });
  } finally {
    server.stop();
    await rm(directory, { recursive: true });
  }
}

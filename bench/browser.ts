// Scans 200,000 items of about 1 KB into a browser tab, against the same scan in the desktop window.
import { fork } from 'node:child_process';
import { createServer, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Page } from 'playwright-core';
import { itemToAttributeValues } from '../src/shared/values';
import { startProgram } from '../test/support/program';
import { prepareBrowserMode } from '../test/support/window/browserMode';
import { customer } from './customer';
import { compare, conclude } from './harness';

const ITEMS = 200_000;
/** As much as fits into the 1 MB that DynamoDB reads at a time. */
const ITEMS_PER_PAGE = 1_000;
const PAGES = ITEMS / ITEMS_PER_PAGE;
/** All hold the same. */
const TABLES = ['customers', 'copies'];
/** Milliseconds for which a page may stand still before its user notices. */
const NOTICEABLE = 100;
/** The table that each page shows. */
const opened = new Map<Page, string>();

if (process.send) serve();
else await measure();

/** In a process of its own, with every answer ready to be sent. */
function serve(): void {
  const pages = Array.from({ length: PAGES }, (_, page) => {
    const Items = Array.from({ length: ITEMS_PER_PAGE }, (_, index) =>
      itemToAttributeValues(customer(page * ITEMS_PER_PAGE + index)),
    );
    const next = page + 1 < PAGES && { LastEvaluatedKey: { pk: { S: String(page + 1) }, sk: { S: '' } } };
    return Buffer.from(JSON.stringify({ Items, Count: Items.length, ScannedCount: Items.length, ...next }));
  });
  const server = createServer(async (request, response) => {
    const answer = await answerTo(request, pages);
    response.writeHead(answer ? 200 : 400, { 'content-type': 'application/x-amz-json-1.0' }).end(answer ?? '{}');
  });
  server.listen(0, '127.0.0.1', () => {
    process.send?.(`http://127.0.0.1:${(server.address() as AddressInfo).port}`);
  });
}

async function answerTo(request: IncomingMessage, pages: readonly Buffer[]): Promise<Buffer | string | undefined> {
  const { TableName, ExclusiveStartKey } = JSON.parse(Buffer.concat(await request.toArray()).toString() || '{}');
  switch (String(request.headers['x-amz-target']).split('.')[1]) {
    case 'ListTables':
      return JSON.stringify({ TableNames: TABLES });
    case 'DescribeTable':
      return JSON.stringify({ Table: describeTable(TableName) });
    case 'Scan':
      return pages[Number(ExclusiveStartKey?.pk.S ?? 0)];
    default:
      return undefined;
  }
}

function describeTable(TableName: string) {
  return {
    TableName,
    TableStatus: 'ACTIVE',
    ItemCount: ITEMS,
    TableArn: `arn:aws:dynamodb:eu-west-1:1:table/${TableName}`,
    KeySchema: [
      { AttributeName: 'pk', KeyType: 'HASH' },
      { AttributeName: 'sk', KeyType: 'RANGE' },
    ],
    AttributeDefinitions: [
      { AttributeName: 'pk', AttributeType: 'S' },
      { AttributeName: 'sk', AttributeType: 'S' },
    ],
  };
}

/** Opens the other table, whose scan takes no pause, and gives the milliseconds until its last item is there. */
async function scan(page: Page, place: string): Promise<number> {
  const name = TABLES.find(candidate => candidate !== opened.get(page)) ?? '';
  opened.set(page, name);
  const standstills = page.evaluate(watchFrames, NOTICEABLE);
  const start = performance.now();
  await page.getByRole('treeitem', { name }).click();
  await page.getByRole('grid', { name: `Items of ${name}` }).waitFor();
  await page.getByText(/^Fetched 200,000/).waitFor({ timeout: 120_000 });
  const time = performance.now() - start;
  await page.evaluate(() => dispatchEvent(new Event('scanned')));
  const { longest, count } = await standstills;
  console.log(`  ${place}: stood still ${count} times for over ${NOTICEABLE} ms, at most for ${longest.toFixed(0)} ms`);
  return time;
}

function watchFrames(noticeable: number): Promise<{ longest: number; count: number }> {
  return new Promise(resolve => {
    let [last, longest, count, isDone] = [performance.now(), 0, 0, false];
    addEventListener('scanned', () => {
      isDone = true;
    });
    requestAnimationFrame(function look(now) {
      longest = Math.max(longest, now - last);
      if (now - last > noticeable) count += 1;
      last = now;
      if (isDone) resolve({ longest, count });
      else requestAnimationFrame(look);
    });
  });
}

async function allowWholeTables(page: Page): Promise<void> {
  const options = { checked: true, initialStreamLimit: 250_000, maxStreamPages: 1_000, maxStreamDurationSeconds: 600 };
  await page.evaluate(text => localStorage.setItem('filterValues', text), JSON.stringify(options));
  await page.reload();
}

async function measure(): Promise<void> {
  const server = fork(process.argv[1]!, { execArgv: [] });
  const endpoint = await new Promise<string>(resolve => server.once('message', url => resolve(String(url))));
  const browser = await prepareBrowserMode();
  const program = await startProgram({
    environment: browser.environment,
    config: `[profile shop]\nregion = eu-west-1\nsorvanta_endpoint_url = ${endpoint}\n`,
  });
  try {
    const tab = await browser.open(program);
    const window = program.page;
    await Promise.all([allowWholeTables(tab), allowWholeTables(window)]);
    const ratio = await compare({
      ours: () => scan(tab, 'tab'),
      reference: () => scan(window, 'window'),
      pairs: 5,
    });
    conclude({ name: 'browser', ratio, limit: 1.5 });
  } finally {
    await browser.close();
    await program.stop();
    server.kill();
  }
}

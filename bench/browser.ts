// Scans 200,000 items of about 1 KB into a browser tab, against the same scan in the desktop window.
import type { Page } from 'playwright-core';
import { localProfile } from '../test/support/home';
import { startProgram } from '../test/support/program';
import { prepareBrowserMode } from '../test/support/window/browserMode';
import { compare, conclude } from './harness';
import { customerKeys, scanOfCustomers, serve, startServer } from './server';

const ITEMS = 200_000;
/** All hold the same. */
const TABLES = ['customers', 'copies'];
/** Milliseconds for which a page may stand still before its user notices. */
const NOTICEABLE = 100;
/** The table that each page shows. */
const opened = new Map<Page, string>();

// process.send exists only in a process started with an IPC channel. Such a child answers as
// DynamoDB and any other start measures, so answering takes no time from the thread that measures.
if (process.send) serveTables();
else await measure();

/**
 * The scan's answers come from one function made up front, while the two small descriptions are
 * encoded anew for each request.
 */
function serveTables(): void {
  const answerScan = scanOfCustomers(ITEMS);
  serve((operation, body) => {
    switch (operation) {
      case 'ListTables':
        return JSON.stringify({ TableNames: TABLES });
      case 'DescribeTable':
        return JSON.stringify({ Table: describeTable(JSON.parse(body.toString()).TableName) });
      case 'Scan':
        return answerScan(body);
      default:
        return undefined;
    }
  });
}

function describeTable(TableName: string) {
  return {
    TableName,
    TableStatus: 'ACTIVE',
    ItemCount: ITEMS,
    TableArn: `arn:aws:dynamodb:eu-west-1:1:table/${TableName}`,
    ...customerKeys,
  };
}

/** Opens the other table, whose scan takes no pause, and gives the milliseconds until its last item is there. */
async function scan(page: Page, place: string): Promise<number> {
  // A page with no entry yet gets 'customers', then 'copies', then 'customers' again. Tab and
  // window have an entry each, so the turns of one don't shift those of the other.
  const name = TABLES.find(candidate => candidate !== opened.get(page)) ?? '';
  opened.set(page, name);
  // Not awaited yet: the watch has to start before the click, and its promise resolves only after
  // the 'scanned' event below.
  const standstills = page.evaluate(watchFrames, NOTICEABLE);
  const start = performance.now();
  await page.getByRole('treeitem', { name }).click();
  await page.getByRole('grid', { name: `Items of ${name}` }).waitFor();
  await page.getByText(/^Fetched 200,000/).waitFor({ timeout: 120_000 });
  const time = performance.now() - start;
  await page.evaluate(() => dispatchEvent(new Event('scanned')));
  const { longest, count } = await standstills;
  console.log(`  ${place}: stood still ${count} times for over ${NOTICEABLE} ms, at most for ${longest.toFixed(0)} ms`);
  // Being a number, this is what compare counts, which leaves out the wait for the frame watch to
  // end.
  return time;
}

/**
 * Playwright sends this function to the page as text, so it can use nothing from this module but
 * what it gets as its argument.
 */
function watchFrames(noticeable: number): Promise<{ longest: number; count: number }> {
  return new Promise(resolve => {
    let [last, longest, count, isDone] = [performance.now(), 0, 0, false];
    addEventListener('scanned', () => {
      isDone = true;
    });
    requestAnimationFrame(function look(now) {
      // Frames at 1000, 1016 and 1180 give gaps of 16 and 164: the longest is 164, and one is
      // noticeable. isDone is read afterwards, so the gap in which the scan ended still counts.
      longest = Math.max(longest, now - last);
      if (now - last > noticeable) count += 1;
      last = now;
      if (isDone) resolve({ longest, count });
      else requestAnimationFrame(look);
    });
  });
}

/**
 * The stream limit of 250,000 lies above the 200,000 items, so that a scan can reach its end. The
 * reload lets the page start with the stored values.
 */
async function allowWholeTables(page: Page): Promise<void> {
  const options = { checked: true, initialStreamLimit: 250_000, maxStreamPages: 1_000, maxStreamDurationSeconds: 600 };
  await page.evaluate(text => localStorage.setItem('filterValues', text), JSON.stringify(options));
  await page.reload();
}

async function measure(): Promise<void> {
  const server = await startServer();
  const browser = await prepareBrowserMode();
  const program = await startProgram({
    environment: browser.environment,
    config: localProfile('shop', server.endpoint),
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
    server.stop();
  }
}

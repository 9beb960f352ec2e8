// From the click on a table to its first painted rows, against the bare calls to the service that this takes.
import { DynamoDB } from '@aws-sdk/client-dynamodb';
import type { Page } from 'playwright-core';
import { localProfile } from '../test/support/home';
import { startProgram } from '../test/support/program';
import { seedSampleTables } from '../test/support/sampleTables';
import { startTableServer } from '../test/support/tableServer';
import { conclude, median } from './harness';

/** What the program may add to the calls, in milliseconds. */
const ALLOWANCE = 60;
const ROUNDS = 20;
const WARM_UP_ROUNDS = 4;
const region = 'eu-west-1';
const credentials = { accessKeyId: 'test', secretAccessKey: 'test' };

const server = await startTableServer();
await seedSampleTables(server.url, { region, credentials, tables: ['orders', 'customers'] });
const dynamo = new DynamoDB({ endpoint: server.url, region, credentials });
const program = await startProgram({ config: localProfile('shop', server.url) });

async function callService(TableName: string): Promise<number> {
  const start = performance.now();
  await Promise.all([dynamo.describeTable({ TableName }), dynamo.describeTimeToLive({ TableName })]);
  await dynamo.scan({ TableName, Limit: 100 });
  return performance.now() - start;
}

async function openTable(page: Page, name: string): Promise<number> {
  const entry = page.getByRole('treeitem', { name, exact: true });
  await entry.hover();
  const painted = page.evaluate(
    name =>
      new Promise<number>(resolve => {
        document.addEventListener('click', ({ timeStamp }) => waitForRows(timeStamp), { capture: true, once: true });
        function waitForRows(start: number): void {
          requestAnimationFrame(() => {
            // What a frame finds on the page is painted before the next task begins.
            if (document.querySelector(`[aria-label="Items of ${name}"] [role=gridcell]`))
              setTimeout(() => resolve(performance.now() - start));
            else waitForRows(start);
          });
        }
      }),
    name,
  );
  // A hand holds the button for a moment; the click is its release.
  await entry.click({ delay: 60 });
  const time = await painted;
  // The rest of the table must not slow the next one down.
  await page.getByText(/^(Fetched|Incomplete, )/).waitFor();
  return time;
}

const additions: number[] = [];
try {
  for (let round = 1 - WARM_UP_ROUNDS; round <= ROUNDS; round++) {
    const name = round % 2 ? 'orders' : 'customers';
    const ours = await openTable(program.page, name);
    const reference = await callService(name);
    if (round < 1) continue;
    additions.push(ours - reference);
    console.log(`${round}: ${ours.toFixed(1)} ms - ${reference.toFixed(1)} ms = ${(ours - reference).toFixed(1)} ms`);
  }
} finally {
  await program.stop();
  dynamo.destroy();
  await server.close();
}
// Whatever else the machine does only adds time: the quicker half of the rounds tells more of the program.
const quicker = median(additions.toSorted((a, b) => a - b).slice(0, ROUNDS / 2));
console.log(
  `The program adds ${quicker.toFixed(1)} ms (all rounds: ${median(additions).toFixed(1)} ms); ${ALLOWANCE} ms are allowed.`,
);
conclude({ name: 'open', ratio: quicker / ALLOWANCE, limit: 1 });

// Types into the table search of a whole window with 60 profiles and 3,000 tables and switches between two tabs,
// against a bare list that shows the same rows.
import type { Page } from 'playwright-core';
import type { PageShell } from '../src/interface/platform/pageShell';
import type { ProfileSummary } from '../src/shared/protocol/connections';
import { openBuiltPage } from '../test/support/page';
import { compare, conclude, median } from './harness';

const SEARCHES = ['o', 'or', 'ord', 'orde', 'order', 'orders', 'orders-', 'orders-1', '@', '@team-1', '@team-1 user'];
const TAB_SWITCHES = Array.from({ length: 10 }, (_, index) => (index % 2 ? 'UI/NEXT_TAB' : 'UI/PREV_TAB'));
const TABLES = ['orders', 'customers', 'invoices', 'order-events', 'userProfiles', 'audit_log', 'cart.items', 'stock'];
const REGIONS = ['eu-west-1', 'eu-central-1', 'us-east-1', 'us-west-2', 'ap-south-1'];

const profiles: ProfileSummary[] = Array.from({ length: 60 }, (_, profile) => ({
  name: `team-${profile}`,
  sso: false,
  authenticationRequired: false,
  localEndpoint: false,
  regions: REGIONS.map(name => ({
    name,
    tables: Array.from({ length: 10 }, (_, table) => ({
      tableName: `${TABLES[(table + profile) % TABLES.length]}-${profile * 10 + table}`,
    })),
  })),
}));

/** The texts of one row. */
type Row = string[];

/** A message from the backend to the page. */
declare function tellPage(channel: string, payload?: unknown): void;

const built = await openBuiltPage({ config: 'vite.config.ts', file: 'index.html' });
try {
  const program = await openProgram();
  const list = await openBareList();
  console.log('Typing:');
  const typing = await compareSteps(SEARCHES);
  await program.page.fill('#tables-search', '');
  console.log('Switching tabs:');
  const switching = await compareSteps(TAB_SWITCHES);
  // The bare list takes about 2.8 ms: six times that is one frame of a screen that shows 60 in a second.
  conclude({ name: 'sidebar', ratio: Math.max(typing, switching), limit: 6 });

  async function compareSteps(steps: readonly string[]): Promise<number> {
    const shown: Row[][] = [];
    for (const step of steps) {
      await program.time(changeProgram, step);
      shown.push(await readRows(program.page));
    }
    return compare({
      ours: () => medianOf(steps, step => program.time(changeProgram, step)),
      reference: () => medianOf(shown, rows => list.time(showRows, rows)),
    });
  }
} finally {
  await built.dispose();
}

async function medianOf<T>(steps: readonly T[], time: (step: T) => Promise<number>): Promise<number> {
  const times: number[] = [];
  for (const step of steps) times.push(await time(step));
  return median(times);
}

interface TimedPage {
  page: Page;
  /** The milliseconds that the page works on a change until it is on the screen, whatever else the computer does. */
  time<T>(change: (argument: T) => void, argument: T): Promise<number>;
}

async function openTimedPage(): Promise<TimedPage> {
  const page = await built.page
    .context()
    .browser()!
    .newPage({ viewport: { width: 1440, height: 900 } });
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });
  async function workedSeconds(): Promise<number> {
    const { metrics } = await session.send('Performance.getMetrics');
    return metrics.find(({ name }) => name === 'TaskDuration')!.value;
  }
  return {
    page,
    time: async (change, argument) => {
      const before = await workedSeconds();
      await page.evaluate(`(${change})(${JSON.stringify(argument)})`);
      // The second frame begins when the first is drawn.
      await page.evaluate(() => new Promise(resolve => requestAnimationFrame(() => requestAnimationFrame(resolve))));
      return ((await workedSeconds()) - before) * 1000;
    },
  };
}

/** The whole page of the program, with a tab for each of two tables in different profiles. */
async function openProgram(): Promise<TimedPage> {
  const timed = await openTimedPage();
  const { page } = timed;
  await page.addInitScript(profilesOfBackend => {
    const listeners = new Map<string, (payload: unknown) => void>();
    const tellPage = (channel: string, payload?: unknown) => listeners.get(channel)?.(payload);
    const shell: PageShell = {
      version: '0.0.0',
      send: channel => channel === 'PROFILES_REQUEST' && setTimeout(tellPage, 0, 'PROFILES_RESULT', profilesOfBackend),
      invoke: async () => ({}),
      call: async () => undefined,
      offerCommands: () => undefined,
      modulesAddress: '/modules',
      on: (channel, listener) => void listeners.set(channel, listener),
    };
    Object.assign(globalThis, { tellPage, __sorvantaShell: shell });
  }, profiles);
  await page.goto(built.page.url());
  for (const table of ['orders-0', 'orders-80']) {
    await page.fill('#tables-search', table);
    await page.click('[role="option"]', { modifiers: ['Control'] });
  }
  return timed;
}

/** Gives a command to the program, or types a search into it. */
function changeProgram(step: string): void {
  if (step.startsWith('UI/')) {
    tellPage(step);
    return;
  }
  document.querySelector<HTMLInputElement>('#tables-search')?.select();
  document.execCommand('insertText', false, step);
}

function readRows(page: Page): Promise<Row[]> {
  return page
    .locator('#tables-selector [data-row]:visible')
    .evaluateAll(rows =>
      rows.map(row => Array.from(row.querySelectorAll('.truncate'), text => text.textContent ?? '')),
    );
}

async function openBareList(): Promise<TimedPage> {
  const timed = await openTimedPage();
  await timed.page.setContent('<div id="list" style="height: 700px; width: 300px; overflow: auto"></div>');
  return timed;
}

function showRows(rows: Row[]): void {
  const elements = rows.map(row => {
    const element = document.createElement('div');
    element.append(...row.map(text => Object.assign(document.createElement('div'), { textContent: text })));
    return element;
  });
  document.querySelector('#list')?.replaceChildren(...elements);
}

/*
 * Measures the time from the first text in the window to the first thing a user can work with or
 * learn from, for six starts that differ in profiles and network. All of them share one fake AWS
 * with a table and a proxy made for it, and each start runs a program of its own. The time is
 * divided by how crowded the machine is before it is held against the limit of three seconds.
 */
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { keysSection } from '../../support/backendSession';
import { type CompanyProxy, startCompanyProxy } from '../../support/companyProxy';
import { type FakeAws, startFakeAws } from '../../support/fakeAws';
import { type Program, type ProgramOptions, startProgram } from '../../support/program';
import { seedSampleTables } from '../../support/sampleTables';

let aws: FakeAws;
let proxy: CompanyProxy;
let program: Program | undefined;

beforeAll(async () => {
  // The table is seeded once, with the key `test`, while the starts below use other keys and in
  // one case another region. Hence the shared tables.
  aws = await startFakeAws({ tables: 'shared' });
  proxy = await startCompanyProxy(aws);
  const credentials = { accessKeyId: 'test', secretAccessKey: 'secret' };
  await seedSampleTables(aws.url, { region: 'eu-west-1', credentials, tables: ['orders'] });
  // Behind a line that is dead: the request goes out, and nothing ever comes back.
  const isBehindVpn = ({ accessKeyId = '' }) => accessKeyId.startsWith('AKIAVPN');
  // The match is on the beginning of the key, so several accounts can hang while the others are
  // answered.
  for (const operation of ['GetCallerIdentity', 'ListTables']) {
    aws.script(operation, { when: isBehindVpn, hang: 'before' });
  }
  aws.expire('AKIAEXPIRED');
});
afterEach(() => program?.stop());
afterAll(async () => {
  proxy?.close();
  await aws?.close();
});

/**
 * Nine profiles that fail in different ways, and a last line that is no setting at all. Together
 * with `expired` they make the ten broken ones beside the thirty in `good`, forty in all.
 */
const BROKEN = `
[profile without-keys]
region = eu-west-1
[profile without-source]
source_profile = nobody
[profile in-a-circle]
role_arn = arn:aws:iam::1:role/x
source_profile = in-a-circle
[profile half-sign-on]
sso_start_url = https://company.test/start
[profile without-session]
sso_session = gone
[profile without-certificates]
ca_bundle = /nowhere.pem
[profile closed-database]
dynamodb_endpoint_url = http://127.0.0.1:1
[profile no-address]
dynamodb_endpoint_url = database
[profile failing-tool]
credential_process = exit 1
what is this line
`;

const regionOf = (name: string, region = 'eu-west-1') => `[profile ${name}]\nregion = ${region}\n`;
const good = Array.from({ length: 30 }, (_, index) => `team${index}`);

const openTable = async (page: Page) => {
  await page.getByRole('treeitem', { name: 'orders' }).first().click();
  await page.getByRole('gridcell').first().waitFor();
};

/** Milliseconds since the user saw the first text in the window. */
const sinceWindow = () =>
  performance.now() - (performance.getEntriesByName('first-contentful-paint')[0]?.startTime ?? Number.NaN);

/** How many times longer than alone on the machine a program takes now for the same work. */
function measureCrowding(): number {
  // Keeps the processor busy until 200 ms of its time are used, then compares with the clock. If
  // that took 400 ms the result is 2, and a start may take six seconds instead of three.
  const [begin, used] = [performance.now(), process.cpuUsage()];
  for (;;) {
    const { user, system } = process.cpuUsage(used);
    // `cpuUsage` counts in microseconds, the clock in milliseconds.
    const worked = (user + system) / 1000;
    // The result is never below 1, so a measured start is never made to look longer than it was.
    if (worked > 200) return Math.max(1, (performance.now() - begin) / worked);
  }
}

// The options are functions because this table is built before `beforeAll` has run, when `proxy`
// is still undefined.
test.each<{ start: string; options: () => ProgramOptions; firstThing?: (page: Page) => Promise<void> }>([
  {
    start: 'without AWS files, with advice',
    options: () => ({}),
    firstThing: page => page.getByRole('heading', { name: 'AWS configuration directory not found' }).waitFor(),
  },
  {
    start: 'with forty profiles, ten of them broken',
    options: () => ({
      credentials: [...good, 'expired'].map(keysSection).join(''),
      config: good.map(name => regionOf(name)).join('') + BROKEN,
    }),
  },
  {
    start: 'in GovCloud',
    options: () => ({ credentials: keysSection('gov'), config: regionOf('gov', 'us-gov-west-1') }),
  },
  {
    start: 'behind a proxy',
    options: () => ({
      credentials: keysSection('office'),
      config: regionOf('office'),
      environment: { ...proxy.environment, SORVANTA_AWS_STAND_IN: '' },
    }),
  },
  {
    start: 'with an account behind a VPN that is off',
    options: () => ({
      credentials: keysSection('vpn') + keysSection('open'),
      config: regionOf('vpn') + regionOf('open'),
    }),
  },
  {
    start: 'with nothing but such accounts, which say so',
    options: () => ({ credentials: keysSection('vpn') + keysSection('vpn2') }),
    firstThing: page => page.getByText('Connecting to vpn…').waitFor(),
  },
])('a start $start, takes three seconds at most', async ({ options, firstThing = openTable }) => {
  const { environment, ...files } = options();
  // The environment of the case is spread last and so wins over that of the fake AWS.
  program = await startProgram({ ...files, environment: { ...aws.environment, ...environment } });
  await firstThing(program.page);
  // If no first text was recorded the duration is NaN, and the comparison below fails instead of
  // passing unnoticed.
  const duration = await program.page.evaluate(sinceWindow);
  expect(duration / measureCrowding()).toBeLessThan(3_000);
});

/*
 * Goes from a fresh start to the items of a table for four kinds of profile: plain keys, a
 * security code, single sign-on and a local endpoint. The fake servers and the fake browser last
 * for the whole run, but each test gets its own program, so no session or sign-in carries over
 * from mouse to keyboard. Since every profile has a table of its own, seeing the right items
 * proves that the right profile was used.
 */
import { createHash } from 'node:crypto';
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { keysSection } from '../../support/backendSession';
import { type FakeAws, startFakeAws } from '../../support/fakeAws';
import { type Program, startProgram } from '../../support/program';
import { seedSampleTables } from '../../support/sampleTables';
import { startTableServer, type TableServer } from '../../support/tableServer';
import { createFakePrograms, type FakePrograms } from '../../support/window/fakePrograms';

const region = 'eu-west-1';
const companyAccount = '444455556666';
const companyPortal = 'https://company.test/start';
/** Each profile reaches a table that no other has. */
const tableOf = { keys: 'orders', mfa: 'customers', sso: 'products', local: 'sessions' };

let aws: FakeAws;
let local: TableServer;
let systemBrowser: FakePrograms;
let program: Program;
let page: Page;

beforeAll(async () => {
  [aws, local, systemBrowser] = await Promise.all([startFakeAws(), startTableServer(), createFakePrograms()]);
  // Stands in for the system's browser and records the addresses that it is asked to open.
  await systemBrowser.add('xdg-open', {});
  // The default keys serve the local server; the three tables on the fake AWS each come with the
  // keys of their own profile or account.
  const fill = (address: string, table: string, credentials = { accessKeyId: 'test', secretAccessKey: 'secret' }) =>
    seedSampleTables(address, { region, credentials, tables: [table] });
  await Promise.all([
    fill(aws.url, tableOf.keys, { accessKeyId: 'AKIAKEYS', secretAccessKey: 'secret' }),
    fill(aws.url, tableOf.mfa, { accessKeyId: 'AKIAMFA', secretAccessKey: 'secret' }),
    fill(aws.url, tableOf.sso, aws.issueKeys(companyAccount)),
    fill(local.url, tableOf.local),
  ]);
});
afterAll(() => Promise.all([aws?.close(), local?.close(), systemBrowser?.dispose()]));

beforeEach(async () => {
  // The cached token, stored under the SHA-1 of the start URL, expired in 2020. The profile thus
  // has to ask for a new sign-in.
  const cachedSignIn = createHash('sha1').update(companyPortal).digest('hex');
  program = await startProgram({
    credentials: keysSection('keys') + keysSection('mfa'),
    config: `
[profile keys]
region = ${region}
[profile mfa]
region = ${region}
mfa_serial = arn:aws:iam::123456789012:mfa/me
[profile sso]
region = ${region}
sso_start_url = ${companyPortal}
sso_region = ${region}
sso_account_id = ${companyAccount}
sso_role_name = admin
[profile local]
region = ${region}
sorvanta_endpoint_url = ${local.url}
`,
    files: {
      [`.aws/sso/cache/${cachedSignIn}.json`]: '{"accessToken": "old", "expiresAt": "2020-01-01T00:00:00Z"}',
    },
    environment: { ...aws.environment, PATH: systemBrowser.environment.PATH ?? '' },
  });
  page = program.page;
});
afterEach(() => program?.stop());

const profileSelector = () => page.getByRole('combobox', { name: 'Active profile' });
const securityCode = () => page.getByLabel('Security code');
const button = (name: string) => page.getByRole('button', { name, exact: true });

/**
 * Waits for the place, such as 'keys / eu-west-1 / orders', and then for a cell. The place alone
 * could show before any item has been loaded.
 */
async function waitForItemsOf(profile: keyof typeof tableOf): Promise<void> {
  await button(`${profile} / ${region} / ${tableOf[profile]}`).waitFor();
  await page
    .getByRole('grid', { name: `Items of ${tableOf[profile]}` })
    .getByRole('gridcell')
    .first()
    .waitFor();
}

test('the mouse leads from the start to a table of every kind of profile', async () => {
  // The sign-in, where there is one, falls between choosing the profile and its list of tables,
  // which can't load earlier.
  async function openTableOf(profile: keyof typeof tableOf, signIn?: () => Promise<void>): Promise<void> {
    await profileSelector().selectOption(profile);
    await signIn?.();
    await page.getByRole('treeitem', { name: tableOf[profile] }).click();
    await waitForItemsOf(profile);
  }
  await openTableOf('keys');
  await openTableOf('mfa', async () => {
    await securityCode().fill('123456');
    await button('Submit').click();
  });
  await openTableOf('sso', () => button('Authenticate').click());
  // Checked before the local profile: the whole way so far opened the browser exactly once, with
  // the user code in the address.
  expect(await systemBrowser.calls('xdg-open')).toEqual([['https://device.sso.test/?user_code=ABCD-EFGH']]);
  await openTableOf('local');
  // Its session lasts, so nothing is asked again.
  await openTableOf('mfa');
});

test('so does the keyboard alone', async () => {
  const { keyboard } = page;
  // The function runs inside the page and can't see variables of the test, so the name is handed
  // over as an argument.
  const isFocused = (name: string) =>
    page.evaluate(
      name => [document.activeElement?.ariaLabel, document.activeElement?.textContent].includes(name),
      name,
    );
  // Looks before it presses, so an element that has the focus already costs no Tab. After 60
  // presses without success the expectation fails, which keeps a lost focus from looping forever.
  async function tabTo(name: string): Promise<void> {
    for (let presses = 0; !(await isFocused(name)); presses++) {
      expect(presses, `presses of Tab on the way to "${name}"`).toBeLessThan(60);
      await keyboard.press('Tab');
    }
  }
  async function openTableOf(profile: keyof typeof tableOf): Promise<void> {
    await keyboard.press('Control+k');
    await page.getByRole('dialog', { name: 'Command palette' }).waitFor();
    await keyboard.type(`@${profile} ${tableOf[profile]}`);
    await keyboard.press('Enter');
    await waitForItemsOf(profile);
    // Where the next key goes.
    expect(await page.evaluate(() => document.activeElement?.tagName)).toBe('MAIN');
  }

  await profileSelector().waitFor();
  // These two profiles need no sign-in, so the palette can go straight to their tables. The other
  // two are signed in first.
  await openTableOf('local');
  await openTableOf('keys');

  await tabTo('Active profile');
  // A focused select jumps to the option that starts with the typed letter. The four profile names
  // start with different letters, so one letter is enough.
  await keyboard.press('m');
  await securityCode().waitFor();
  await keyboard.type('123456');
  await keyboard.press('Enter');
  // The list of tables shows that the code was accepted; the palette is used after that.
  await page.getByRole('tree', { name: 'Tables of mfa' }).waitFor();
  await openTableOf('mfa');

  await tabTo('Active profile');
  await keyboard.press('s');
  await tabTo('Authenticate');
  await keyboard.press('Enter');
  await page.getByRole('tree', { name: 'Tables of sso' }).waitFor();
  await openTableOf('sso');
});

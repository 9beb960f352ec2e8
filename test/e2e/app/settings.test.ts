/*
 * Changes settings through the window and checks that they take effect, reach the files on disk
 * and outlast a restart or a reset. One fake AWS and one local table server serve all tests, while
 * each test gets a newly started program and its own set of fake system programs. The helpers work
 * on the shared `page`, so a test that restarts the program has to put the new page there before
 * it goes on.
 */
import { appendFile, readFile, writeFile } from 'node:fs/promises';
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { keysSection } from '../../support/backendSession';
import { type FakeAws, startFakeAws } from '../../support/fakeAws';
import { type Program, startProgram } from '../../support/program';
import { seedSampleTables } from '../../support/sampleTables';
import { startTableServer, type TableServer } from '../../support/tableServer';
import { createFakePrograms, type FakePrograms } from '../../support/window/fakePrograms';

const region = 'eu-west-1';
/**
 * Region and keys stand together in this one file, so switching the config path is enough to make
 * the profile usable. Its access key is the one under which `customers` is seeded.
 */
const otherConfig = `[profile other]
region = ${region}
aws_access_key_id = AKIANEW
aws_secret_access_key = secret
`;

let aws: FakeAws;
let local: TableServer;
let dialogs: FakePrograms;
let program: Program;
let page: Page;

beforeAll(async () => {
  [aws, local] = await Promise.all([startFakeAws(), startTableServer()]);
  // Each table is seeded under one access key. The table names in the tree therefore show whose
  // keys the program is using: `orders` for `keys`, `customers` for AKIANEW.
  const fill = (address: string, accessKeyId: string, table: string) =>
    seedSampleTables(address, { region, credentials: { accessKeyId, secretAccessKey: 'secret' }, tables: [table] });
  await Promise.all([
    fill(aws.url, 'AKIAKEYS', 'orders'),
    fill(aws.url, 'AKIANEW', 'customers'),
    fill(local.url, 'local', 'sessions'),
  ]);
});
afterAll(() => Promise.all([aws?.close(), local?.close()]));

beforeEach(async () => {
  // The program takes its PATH from these fakes, so they have to exist before it starts.
  dialogs = await createFakePrograms();
  program = await startProgram({
    credentials: keysSection('keys'),
    config: `[profile keys]\nregion = ${region}\n`,
    files: { 'other/config': otherConfig },
    environment: { ...aws.environment, PATH: dialogs.environment.PATH ?? '' },
  });
  page = program.page;
  // Every test begins with a window that already offers its profiles.
  await profileSelector().waitFor();
});
afterEach(() => Promise.all([program?.stop(), dialogs?.dispose()]));

/**
 * The locators are built on each call, because `page` is assigned anew before each test and once
 * more after a restart.
 */
const profileSelector = () => page.getByRole('combobox', { name: 'Active profile' });
const button = (name: string) => page.getByRole('button', { name, exact: true });
const field = (name: string) => page.getByLabel(name, { exact: true });

async function openSettings(name: string): Promise<void> {
  // `isVisible` answers at once instead of waiting, so the Settings button is pressed only when
  // the sections are not on screen yet. The function can thus be called from within the settings
  // as well.
  if (!(await page.getByRole('navigation', { name: 'Settings sections' }).isVisible()))
    await button('Settings').click();
  await button(name).click();
  await page.getByRole('region', { name: `${name} settings` }).waitFor();
}

async function choose(name: string, option: string): Promise<void> {
  // The name is matched as a part here, not exactly, so the button is found even when its label
  // holds more, such as the current choice.
  await page.getByRole('button', { name }).click();
  await page.getByRole('listbox').getByRole('option', { name: option, exact: true }).click();
}

test('a new profile is written from a form, which says what is wrong where it is wrong', async () => {
  const dialog = page.getByRole('dialog', { name: 'Add new AWS Profile' });
  const add = dialog.getByRole('button', { name: 'Add Profile' });
  await profileSelector().selectOption('+ Add new profile');
  await dialog.getByLabel('Profile Name').fill('keys');
  await dialog.getByText('A profile named keys already exists').waitFor();
  await dialog.getByLabel('Profile Name').fill('fresh');
  await dialog.getByLabel('Default Region').selectOption(region);
  await dialog.getByLabel('Access Key', { exact: true }).fill('AKIANEW');
  const secret = dialog.getByRole('textbox', { name: 'Secret Access Key' });
  await secret.focus();
  // The paste event is built by hand and carries its own data, so the form's paste handling
  // receives both lines with the break between them, and the system clipboard stays out of it.
  await page.evaluate(() => {
    const clipboardData = new DataTransfer();
    clipboardData.setData('text/plain', 'AKIANEW\nsecret');
    document.activeElement?.dispatchEvent(
      new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }),
    );
  });
  await dialog.getByText('This has to be a single line').waitFor();
  expect(await add.isDisabled()).toBe(true);
  await secret.fill('secret');
  // Eight dots stand for a secret of six letters, so the mask does not give away the length.
  await dialog.getByText('aws_secret_access_key=••••••••').waitFor();

  // Somebody else takes the name meanwhile: nothing is written, and nothing typed is lost.
  await appendFile(program.home.path('.aws/config'), '[profile fresh]\nregion = us-east-1\n');
  // The name is now taken in `config` only. Comparing `credentials` before and after the attempt
  // shows that the keys were not written ahead of the refusal.
  const credentials = await readFile(program.home.path('.aws/credentials'), 'utf8');
  await add.click();
  await dialog.getByRole('alert').getByText('A profile named fresh already exists').waitFor();
  expect(await readFile(program.home.path('.aws/credentials'), 'utf8')).toBe(credentials);
  await dialog.getByLabel('Profile Name').fill('newer');
  // The focus is still in the name field, so this also covers sending the form with Enter.
  await page.keyboard.press('Enter');
  await dialog.waitFor({ state: 'hidden' });

  await profileSelector().selectOption('newer');
  await page.getByRole('treeitem', { name: 'customers' }).click();
  // Rows can only appear when the keys from the form have been stored and are used, since
  // `customers` belongs to AKIANEW.
  await page.getByRole('grid', { name: 'Items of customers' }).getByRole('gridcell').first().waitFor();
  expect(await readFile(program.home.path('.aws/credentials'), 'utf8')).toContain(
    '[newer]\naws_access_key_id=AKIANEW\naws_secret_access_key=secret\n',
  );
});

test('every setting is in force at once or after a reload, and after a restart', async () => {
  await openSettings('General');
  await choose('Editor theme', 'Dark');
  await choose('Font family', 'IBM Plex Mono');
  // Reads what is in force in the document rather than what the settings page displays, so the
  // same check serves before and after the restart.
  const looks = () =>
    page.evaluate(() => [
      document.documentElement.classList.contains('dark-mode'),
      getComputedStyle(document.body).fontFamily.includes('IBM Plex Mono'),
    ]);
  expect(await looks()).toEqual([true, true]);

  await field('Proxy').fill('http://proxy.test:1');
  // Typed key by key, so the field can turn down the letter: `1a2` leaves 12, which is the
  // `maxSockets: 12` looked for in the log.
  await field('Maximum number of connections per origin').pressSequentially('1a2');
  await page.getByText('Allow untrusted HTTPS certificates').click();
  await page.getByRole('combobox', { name: 'Add to Excluded regions' }).pressSequentially('us-east-1');
  await page.getByRole('option', { name: 'us-east-1' }).click();
  await page.keyboard.press('Escape');
  await button('Reload profiles').click();
  // The log shows which connection options came out of the reload. It is polled because the entry
  // may follow the click with some delay.
  await expect.poll(() => program.log()).toMatch(/rejectUnauthorized: false,\s+maxSockets: 12,\s+hasProxy: true/);
  // The proxy address leads nowhere, so it has to go before the steps below need requests to
  // arrive.
  await field('Proxy').fill('');

  await field('Custom AWS config file path').fill(program.home.path('other/config'));
  await button('Apply paths').click();
  await profileSelector().selectOption('other');
  await choose('Default profile', 'other');

  await openSettings('Offline Settings');
  // One endpoint that answers and one where no server is expected: the result has to name each of
  // them separately. Only the first is saved afterwards.
  await field('DynamoDB-compatible endpoints').fill(`${local.url}, http://127.0.0.1:1`);
  await button('Test connection').click();
  await page.getByText(`Connected to ${local.url}`).waitFor();
  await page.getByText('http://127.0.0.1:1: ').waitFor();
  await field('DynamoDB-compatible endpoints').fill(local.url);
  await button('Save settings').click();
  // Playwright does not regard the options of a closed select box as visible, so this waits for
  // the option to be attached instead.
  await profileSelector()
    .getByText(/^Local DynamoDB/)
    .waitFor({ state: 'attached' });

  await openSettings('Fetching Settings');
  await field('Pagination limit').fill('7');
  await field('Initial stream limit').fill('7');
  // The field is still being typed in when its page goes.
  await page.keyboard.press('Control+B');

  page = await program.restart();
  await expect.poll(() => profileSelector().inputValue()).toBe('other');
  expect(await looks()).toEqual([true, true]);
  await page.getByRole('treeitem', { name: 'customers' }).click();
  // The 7 comes from the limits entered right before the restart, so the count shows that they
  // were stored in time.
  await page.getByText('7 found').waitFor();
  expect(await page.getByRole('treeitem', { name: /^us-/ }).count()).toBe(0);
});

test('a workspace comes back from its file after a reset, and other files change nothing', async () => {
  const file = program.home.path('workspace.json');
  // The fake `zenity` answers the file dialog with this path, so the export ends up in a file the
  // test knows.
  await dialogs.add('zenity', { output: file });
  const browser = await page.context().newCDPSession(page);
  await browser.send('Page.enable');
  // With interception on, no native file chooser opens. The page reports the request instead, and
  // the file is put into the input by its node id.
  await browser.send('Page.setInterceptFileChooserDialog', { enabled: true });
  async function importFile(path: string): Promise<void> {
    // Registered before the click, or the event could pass unheard, and for one time only, since
    // each import brings a chooser of its own.
    browser.once('Page.fileChooserOpened', ({ backendNodeId = 0 }) => {
      void browser.send('DOM.setFileInputFiles', { files: [path], backendNodeId });
    });
    await button('Import workspace').click();
  }

  await page.getByRole('treeitem', { name: 'orders' }).click();
  await page.getByRole('grid', { name: 'Items of orders' }).getByRole('gridcell').first().waitFor();
  await openSettings('General');
  await choose('Font family', 'IBM Plex Mono');
  // Put straight into storage, as the favourite only has to be there for the export to count it as
  // one.
  await page.evaluate(() => localStorage.setItem('FAVOURITES_a#b#c', '[{"id":"1","name":"One","params":{}}]'));
  await button('Export workspace').click();
  await page.getByText('Workspace exported (1 favourites').waitFor();

  // The messages differ from one another, so one that is still on screen cannot pass for the next.
  // The last file is well formed and is refused for its version alone, 2 being above the supported
  // 1.
  for (const [text, message] of [
    ['{', 'The file is not valid JSON.'],
    ['[]', 'The file does not contain a workspace object.'],
    ['{"version": 2}', 'Workspace version 2 is newer than this Sorvanta supports (1).'],
  ] as const) {
    await writeFile(program.home.path('other.json'), text);
    await importFile(program.home.path('other.json'));
    await page.getByText(message).waitFor();
  }

  for (const key of ['F10', 'ArrowRight', 'r', 'Enter']) await page.keyboard.press(key);
  await page.getByRole('dialog').getByRole('button', { name: 'Reset all settings', exact: true }).click();
  // The font is set through a class on the body, so an empty class shows that the reset has taken
  // effect.
  await expect.poll(() => page.evaluate(() => document.body.className)).toBe('');
  // Removed by hand, so the favourite checked at the end can only come from the imported file.
  await page.evaluate(() => localStorage.removeItem('FAVOURITES_a#b#c'));

  await openSettings('General');
  await importFile(file);
  await page.getByRole('region', { name: 'Workspace import preview' }).getByText('1 favourite').waitFor();
  await button('Merge workspace').click();
  await page.getByText('Workspace merged: 1 favourites').waitFor();
  expect(await page.evaluate(() => document.body.className)).toBe('ibm-plex-mono');
  expect(await page.evaluate(() => localStorage.getItem('FAVOURITES_a#b#c'))).toContain('One');
});

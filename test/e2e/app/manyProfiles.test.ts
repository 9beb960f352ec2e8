/*
 * Puts the window under strain with forty profiles, long names and little room, and checks that
 * everything stays readable and within reach. All tests share one program and run in order, so
 * each starts from the profile, tabs and panel that the one before left. Two profiles are special:
 * one can't be used because its source is missing, the other needs a single sign-on. The layout
 * checks compare the edges of elements in whole pixels.
 */
import { DynamoDB } from '@aws-sdk/client-dynamodb';
import type { Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { keysSection } from '../../support/backendSession';
import { createTable } from '../../support/createTable';
import { type FakeAws, startFakeAws } from '../../support/fakeAws';
import { type Program, startProgram } from '../../support/program';
import { createFakePrograms, type FakePrograms } from '../../support/window/fakePrograms';

const region = 'eu-west-1';
/**
 * The names run from platform-payments-team-0-production to platform-payments-team-37-production
 * and differ in the middle alone.
 */
const names = Array.from({ length: 38 }, (_, index) => `platform-payments-team-${index}-production`);
/**
 * These differ in the last word alone, which is the part that gets lost when a name is cut at its
 * end.
 */
const tables = ['production', 'staging'].map(stage => `commerce-platform-payments-invoices-archive-${stage}`);

let aws: FakeAws;
let systemBrowser: FakePrograms;
let program: Program;
let page: Page;

beforeAll(async () => {
  // The tables are created once, with a single pair of keys, and looked for under other profiles
  // below, so the accounts have to share them.
  [aws, systemBrowser] = await Promise.all([startFakeAws({ tables: 'shared' }), createFakePrograms()]);
  await systemBrowser.add('xdg-open', {});
  const dynamo = new DynamoDB({
    endpoint: aws.url,
    region,
    credentials: { accessKeyId: 'AKIATEST', secretAccessKey: 'secret' },
  });
  for (const name of tables) await createTable(dynamo, name);
  program = await startProgram({
    credentials: names.map(keysSection).join(''),
    config: `${names.map(name => `[profile ${name}]\nregion = ${region}\n`).join('')}
[profile company]
region = ${region}
sso_start_url = https://company.test/start
sso_region = ${region}
sso_account_id = 444455556666
sso_role_name = admin
[profile broken]
source_profile = missing
role_arn = arn:aws:iam::111122223333:role/reader
`,
    environment: { ...aws.environment, PATH: systemBrowser.environment.PATH ?? '' },
  });
  page = program.page;
  await page.setViewportSize({ width: 1024, height: 700 });
});
afterAll(async () => {
  await program?.stop();
  await Promise.all([aws?.close(), systemBrowser?.dispose()]);
});

const chooseProfile = (name: string) => page.getByRole('combobox', { name: 'Active profile' }).selectOption(name);
const table = (name: string) => page.getByRole('treeitem', { name, exact: true });

/**
 * Rounds to whole pixels, so fractions don't upset the comparisons: x 10.4 and width 99.8 give 10
 * and 110. An element that isn't visible has no box, and the call fails.
 */
async function edgesOf(element: Locator): Promise<[left: number, right: number]> {
  const { x, width } = (await element.boundingBox())!;
  return [Math.round(x), Math.round(x + width)];
}

test('long names keep the end that tells them apart, and the selected tab is always in view', async () => {
  for (const name of tables) {
    // The last 14 characters are 'ive-production' and 'rchive-staging'. They have to stand in an
    // element of their own whose right edge stays within the row.
    const end = table(name).getByText(name.slice(-14), { exact: true });
    const [, right] = await edgesOf(end);
    expect(right).toBeLessThanOrEqual((await edgesOf(table(name)))[1]);
  }
  const strip = page.getByRole('tablist', { name: 'Open tabs' });
  // Alternates between the two tables, 0, 1, 0, 1, to fill the strip with tabs.
  for (let count = 0; count < 8; count++) {
    await table(tables[count % 2]!).click();
    await page.keyboard.press('Control+t');
  }
  // The selected tab has to lie wholly between the edges of the strip, not merely touch it.
  const [left, right] = await edgesOf(page.getByRole('tab', { selected: true }));
  const [stripLeft, stripRight] = await edgesOf(strip);
  expect(left).toBeGreaterThanOrEqual(stripLeft);
  expect(right).toBeLessThanOrEqual(stripRight);
});

test('the command that filters tables opens their panel', async () => {
  // The panel is open at this point, so the click closes it and takes the filter out of the page.
  await page.getByRole('button', { name: 'Tables', exact: true }).click();
  const filter = page.getByRole('textbox', { name: 'Filter tables' });
  await filter.waitFor({ state: 'detached' });
  await page.keyboard.press('Control+k');
  await page.keyboard.type('Filter tables');
  await page.keyboard.press('Enter');
  await filter.waitFor();
  // Typed without a click into the field: the command has to put the focus there as well.
  await page.keyboard.type('@broken');
  expect(await filter.inputValue()).toBe('@broken');
  await page.keyboard.press('Escape');
});

test('past a profile that cannot be used the panel leads to the tables of others', async () => {
  await chooseProfile('broken');
  await page.getByRole('alert').getByText('Failed to find source profile missing').waitFor();
  // Looks for a table of the fourth profile, team 3, while the active one is still the broken
  // profile.
  await page.getByRole('textbox', { name: 'Filter tables' }).fill(`@${names[3]} staging`);
  await page.getByRole('listbox', { name: 'Tables found' }).getByRole('option').first().click();
  await page.getByRole('button', { name: `${names[3]} / ${region} / ${tables[1]}` }).waitFor();
  // The last test picks a table from the list again, which the filter would still narrow.
  await page.getByRole('button', { name: 'Clear tables filter' }).click();
});

test('whoever has closed the page of a single sign-on opens it again', async () => {
  // The service keeps saying that the user hasn't approved yet. The sign-in therefore stays
  // pending, and the button to reopen its page remains of use.
  aws.script('CreateToken', { error: { code: 'AuthorizationPendingException' } });
  await chooseProfile('company');
  await page.getByRole('button', { name: 'Authenticate' }).click();
  await expect.poll(() => systemBrowser.calls('xdg-open')).toHaveLength(1);
  await page.getByRole('button', { name: 'Open the sign-in page again' }).click();
  // The recorded calls add up, so a second opening makes two.
  await expect.poll(() => systemBrowser.calls('xdg-open')).toHaveLength(2);
});

test('at 150 % in a small window nothing in the footer covers anything else', async () => {
  // Also leaves the sign-in that the test before left pending.
  await chooseProfile(names[0]!);
  await table(tables[0]!).click();
  await page.getByRole('button', { name: 'Details', exact: true }).waitFor();
  // The window of 1024 by 700 at 150 % leaves 1024 / 1.5 = 683 by 700 / 1.5 = 467 CSS pixels.
  await page.setViewportSize({ width: 683, height: 467 });
  const buttons = await page.locator('footer:visible button:visible').all();
  const edges = await Promise.all(buttons.map(edgesOf));
  // Without this a footer with hardly any buttons would pass the checks below.
  expect(edges.length).toBeGreaterThan(5);
  // Each button has to begin where the one before it ends, or further right. The first has none
  // before it and is measured against 0.
  for (const [index, [left]] of edges.entries()) expect(left).toBeGreaterThanOrEqual(edges[index - 1]?.[1] ?? 0);
  // The last button has to end within the window's width.
  expect(edges.at(-1)![1]).toBeLessThanOrEqual(683);
});

/*
 * Checks that changes meant for a table in one account do not land in a table of the same name in
 * another. Each test starts a fresh fake AWS with two accounts and a program that has the keys of
 * the first. switchAccount then swaps the keys under the same profile, and the count in the second
 * account tells whether something got through.
 */
import { writeFile } from 'node:fs/promises';
import { DynamoDB } from '@aws-sdk/client-dynamodb';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { createTable } from '../../support/createTable';
import { type FakeAws, startFakeAws } from '../../support/fakeAws';
import { type Program, startProgram } from '../../support/program';

const TableName = 'people';
/**
 * Profile and region stay the same for both accounts. Just the access key id differs, so the
 * profile name gives no hint of the switch.
 */
const keysOf = (accessKeyId: string) =>
  `[dev]\nregion = eu-west-1\naws_access_key_id = ${accessKeyId}\naws_secret_access_key = secret\n`;

let aws: FakeAws;
let program: Program;
let countInSecond: () => Promise<number | undefined>;

/** Opens a table of an account. */
beforeEach(async () => {
  aws = await startFakeAws();
  // Promise.all keeps the order of its input, so the second client is found here whichever account
  // is ready first.
  const [, second] = await Promise.all(
    ['first', 'second'].map(async account => {
      const credentials = { accessKeyId: account, secretAccessKey: 'secret' };
      const dynamo = new DynamoDB({ endpoint: aws.url, region: 'eu-west-1', credentials });
      await createTable(dynamo, TableName);
      // Each table holds two items. The shared id exists in both accounts, so a delete sent to the
      // wrong one would really remove something; the other id shows whose table is on the screen.
      for (const id of ['shared', account]) await dynamo.putItem({ TableName, Item: { id: { S: id } } });
      return dynamo;
    }),
  );
  countInSecond = async () => (await second!.scan({ TableName })).Count;
  program = await startProgram({ environment: aws.environment, credentials: keysOf('first') });
  await program.page.getByRole('treeitem', { name: TableName }).click();
  await program.page.getByText('first', { exact: true }).waitFor();
});
afterEach(async () => {
  await program?.stop();
  await aws?.close();
});

/** The program finds the keys of the other account when those that it has are refused. */
async function switchAccount(): Promise<void> {
  // The new keys must be in the file before the old ones expire, because the refusal is what makes
  // the program look there.
  await writeFile(program.home.path('.aws/credentials'), keysOf('second'));
  aws.expire('first');
}

test('changes wait when the keys of their profile were replaced by those of another account', async () => {
  const { page } = program;
  // Marks both rows for deletion without sending anything; the changes go out with Control+s.
  const deleteAll = async () => {
    await page.getByRole('button', { name: 'Edit id' }).first().click();
    await page.keyboard.press('Escape');
    await page.keyboard.press('Control+a');
    await page.keyboard.press('Control+Delete');
    await page.getByText('2 unsaved changes').waitFor();
  };
  await deleteAll();
  await switchAccount();
  await page.keyboard.press('Control+s');
  await page.getByText(/2 operations failed .* reached another table people than .* nothing was sent/).waitFor();
  // Both items are still there, so not even the delete of the shared id went through.
  expect(await countInSecond()).toBe(2);

  await page.getByRole('button', { name: 'Discard All' }).click();
  await page.getByRole('button', { name: 'Discard', exact: true }).click();
  // After a reload the second account's table is openly on the screen. The same deletion is then
  // allowed and takes the count from 2 to 0.
  await page.keyboard.press('Control+k');
  await page.keyboard.type('Reload active profile');
  await page.keyboard.press('Enter');
  await page.getByText('second', { exact: true }).waitFor();
  await deleteAll();
  await page.keyboard.press('Control+s');
  await expect.poll(countInSecond).toBe(0);
});

test('a truncation empties the table on the screen, and not that of the other account', async () => {
  const { page } = program;
  await switchAccount();
  await page.getByRole('treeitem', { name: TableName }).click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Truncate' }).click();
  await page.getByRole('dialog').getByRole('textbox').fill('TRUNCATE');
  await page.keyboard.press('Enter');
  await page.getByText(/reached another table people than when it was opened/).waitFor();
  // Here the program itself would list the items to delete, and it still must not empty the second
  // account's table.
  expect(await countInSecond()).toBe(2);
});

import { writeFile } from 'node:fs/promises';
import { DynamoDB } from '@aws-sdk/client-dynamodb';
import { expect, test } from 'vitest';
import { createTable } from '../../support/createTable';
import { startFakeAws } from '../../support/fakeAws';
import { startProgram } from '../../support/program';

const TableName = 'people';
const keysOf = (accessKeyId: string) =>
  `[dev]\nregion = eu-west-1\naws_access_key_id = ${accessKeyId}\naws_secret_access_key = secret\n`;

test('changes wait when the keys of their profile were replaced by those of another account', async () => {
  const aws = await startFakeAws();
  const [, second] = await Promise.all(
    ['first', 'second'].map(async account => {
      const credentials = { accessKeyId: account, secretAccessKey: 'secret' };
      const dynamo = new DynamoDB({ endpoint: aws.url, region: 'eu-west-1', credentials });
      await createTable(dynamo, TableName);
      for (const id of ['shared', account]) await dynamo.putItem({ TableName, Item: { id: { S: id } } });
      return dynamo;
    }),
  );
  const countInSecond = async () => (await second!.scan({ TableName })).Count;
  const program = await startProgram({ environment: aws.environment, credentials: keysOf('first') });
  try {
    const { page } = program;
    const deleteAll = async () => {
      await page.getByRole('button', { name: 'Edit id' }).first().click();
      await page.keyboard.press('Escape');
      await page.keyboard.press('Control+a');
      await page.keyboard.press('Control+Delete');
      await page.getByText('2 unsaved changes').waitFor();
    };
    await page.getByRole('treeitem', { name: TableName }).click();
    await page.getByText('first', { exact: true }).waitFor();
    await deleteAll();

    // The program finds the new keys when the old ones are refused.
    await writeFile(program.home.path('.aws/credentials'), keysOf('second'));
    aws.expire('first');
    await page.keyboard.press('Control+s');
    await page.getByText(/2 operations failed .* reaches another table people now .* nothing was sent/).waitFor();
    expect(await countInSecond()).toBe(2);

    await page.getByRole('button', { name: 'Discard All' }).click();
    await page.keyboard.press('Control+k');
    await page.keyboard.type('Reload active profile');
    await page.keyboard.press('Enter');
    await page.getByText('second', { exact: true }).waitFor();
    await deleteAll();
    await page.keyboard.press('Control+s');
    await expect.poll(countInSecond).toBe(0);
  } finally {
    await program.stop();
    await aws.close();
  }
});

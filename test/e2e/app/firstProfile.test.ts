/*
 * Starts the program without AWS files, adds a profile in its dialog and expects that profile's
 * table to appear and the written credentials file to be private.
 */
import { stat } from 'node:fs/promises';
import { expect, onTestFinished, test } from 'vitest';
import { startFakeAws } from '../../support/fakeAws';
import { startProgram } from '../../support/program';
import { seedSampleTables } from '../../support/sampleTables';

test('whoever has no AWS files adds the first profile in the program', async () => {
  const aws = await startFakeAws();
  onTestFinished(() => aws.close());
  const credentials = { accessKeyId: 'AKIAFIRST', secretAccessKey: 'secret' };
  await seedSampleTables(aws.url, { region: 'us-east-1', credentials, tables: ['orders'] });
  // Neither credentials nor config are passed, unlike in tests that start with a profile.
  const program = await startProgram({ environment: aws.environment });
  onTestFinished(() => program.stop());

  const { page, home } = program;
  await page.getByRole('button', { name: 'Add a profile' }).click();
  const dialog = page.getByRole('dialog', { name: 'Add new AWS Profile' });
  await dialog.getByLabel('Profile Name').fill('default');
  await dialog.getByLabel('Access Key', { exact: true }).fill(credentials.accessKeyId);
  await dialog.getByRole('textbox', { name: 'Secret Access Key' }).fill(credentials.secretAccessKey);
  await page.keyboard.press('Enter');
  await page.getByRole('treeitem', { name: 'orders' }).waitFor();
  // The mask drops the file type from the mode and leaves the permissions: 0o600 lets the owner
  // read and write, and nobody else. The table shown above proves that the credentials were taken
  // over before this look.
  expect((await stat(home.path('.aws/credentials'))).mode & 0o777).toBe(0o600);
});

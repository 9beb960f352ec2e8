/*
 * Starts the program while something it needs is absent, the AWS files in one test and a listening
 * endpoint in the other, then supplies it and presses Retry. Both tests put their program and
 * server into shared variables, and the hook after each test stops them from there.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { afterEach, expect, test } from 'vitest';
import { keysSection } from '../../support/backendSession';
import { startFakeAws } from '../../support/fakeAws';
import { localProfile } from '../../support/home';
import { type Program, startProgram } from '../../support/program';
import { seedSampleTables } from '../../support/sampleTables';
import { startTableServer } from '../../support/tableServer';

const region = 'eu-west-1';
let program: Program;
let closeServer: () => Promise<void>;
afterEach(async () => {
  // The program stops before the server it talks to. The optional calls cover a test that failed
  // before it had started either of them.
  await program?.stop();
  await closeServer?.();
});

const table = (name: string) => program.page.getByRole('treeitem', { name });
const retry = () => program.page.getByRole('button', { name: 'Retry' }).click();

test('whoever has no AWS profile hears how to get one, and goes on when it is there', async () => {
  const aws = await startFakeAws();
  closeServer = aws.close;
  aws.script('ListTables', { reply: { TableNames: ['orders'] } });
  program = await startProgram({ environment: aws.environment });
  const { page, home } = program;
  await page.getByRole('heading', { name: 'AWS configuration directory not found' }).waitFor();
  expect(await page.getByRole('button', { name: /active profile/ }).count()).toBe(0);

  await mkdir(home.path('.aws'));
  await writeFile(home.path('.aws/credentials'), ['first', 'second'].map(keysSection).join(''));
  // The source profile is in neither file, so one of the three profiles fails while `first` and
  // `second` must still bring up the tables.
  await writeFile(home.path('.aws/config'), '[profile broken]\nsource_profile = missing\n');
  await retry();
  await table('orders').waitFor();
  await page.getByText('1 profile could not be loaded; healthy profiles remain available.').waitFor();
  await page.getByRole('combobox', { name: 'Active profile' }).selectOption('broken');
  await page.getByRole('alert').getByText('Failed to find source profile missing for profile broken').waitFor();
});

test('a local endpoint may start after the program', async () => {
  // Starting a server and closing it again yields a port on which nothing listens. The same number
  // is used below, once the program has been refused there.
  const { port, close } = await startTableServer();
  await close();
  program = await startProgram({ config: localProfile('laptop', `http://127.0.0.1:${port}`) });
  // A notice says it as well, for a moment.
  await program.page.getByRole('tabpanel').getByText('Connection refused.').waitFor();

  const server = await startTableServer({ port });
  closeServer = server.close;
  const credentials = { accessKeyId: 'test', secretAccessKey: 'test' };
  await seedSampleTables(server.url, { region, credentials, tables: ['orders'] });
  await retry();
  await table('orders').waitFor();
});

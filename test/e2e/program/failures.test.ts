import { writeFile } from 'node:fs/promises';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { createHome, type Home } from '../../support/home';
import { runProgram, startProgram } from '../../support/program';
import { createFakePrograms, type FakePrograms } from '../../support/window/fakePrograms';
import { processesOf } from '../../support/window/processesOf';

let dialogs: FakePrograms;
let home: Home;

beforeAll(async () => {
  [dialogs, home] = await Promise.all([createFakePrograms(), createHome()]);
  await dialogs.add('zenity', {});
});
afterAll(() => Promise.all([dialogs.dispose(), home.dispose()]));

/** What the newest dialog tells the user. */
async function readDialog(): Promise<string | undefined> {
  return (await dialogs.calls('zenity')).at(-1)?.find(argument => argument.startsWith('--text='));
}

test('without a browser the user hears what to do', async () => {
  const { exit } = runProgram({
    ...home.environment,
    PATH: dialogs.environment.PATH,
    SORVANTA_BROWSER: '/missing/browser',
  });
  expect(await exit).toBe(1);
  expect(await readDialog()).toContain('There is no browser at "/missing/browser"');
});

test('without a place for its data the program says which directory it needs', async () => {
  const file = home.path('file');
  await writeFile(file, '');
  const { exit } = runProgram({
    ...home.environment,
    PATH: dialogs.environment.PATH,
    SORVANTA_DATA_DIR: file,
  });
  expect(await exit).toBe(1);
  expect(await readDialog()).toContain(`The data directory "${file}" cannot be written`);
});

test('when its browser is killed the program tells the user, logs it and ends', async () => {
  const program = await startProgram({ environment: { PATH: dialogs.environment.PATH } });
  const [browser = 0] = await processesOf(`--user-data-dir=${program.home.dataDirectory}`);
  process.kill(browser, 'SIGKILL');
  expect(await program.ended).toBe(1);
  expect(await readDialog()).toContain('The browser that showed the windows has stopped unexpectedly.');
  expect(await program.log()).toContain('has stopped unexpectedly');
  await program.stop();
});

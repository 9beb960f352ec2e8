/*
 * Checks that a page can read and write a file only after the user has chosen it in a dialog. The
 * page calls the shell's services by name through `call`, while a debugging session answers the
 * file chooser in the user's place; the test then looks at the real files on the disk.
 */
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { provideServices } from '../../../src/shell/desktop/services/provideServices';
import type { ShellPage } from '../../../src/shell/desktop/types';
import { startShellApp, type TestShell } from '../../support/window/startShellApp';

let shell: TestShell;
let page: ShellPage;

beforeAll(async () => {
  shell = await startShellApp({ 'index.html': '<!doctype html><title>Services</title>' });
  provideServices(shell.app.services, { platform: 'linux' });
  page = shell.app.createWindow({ width: 800, height: 600 }).page;
  await page.load('/');
});
afterAll(() => shell.stop());

/** What the page gets from a service, or the message of its failure. */
function call(name: string, ...callArguments: unknown[]): Promise<unknown> {
  // JSON makes the arguments literals of the script, so quotes and spaces in paths need no care.
  const list = JSON.stringify([name, ...callArguments]);
  return page.executeJavaScript(`__sorvantaShell.call(...${list}).catch(error => error.message)`);
}

test('a page reads and writes the file that the user chose, and no other', async () => {
  const [chosen = '', other = ''] = ['chosen file.json', 'other.json'].map(name => join(shell.directory, name));
  await writeFile(chosen, '"ä"');
  await writeFile(other, '"secret"');
  const session = await page.session();
  await session.send('Page.setInterceptFileChooserDialog', { enabled: true });
  // Must listen before `showOpenDialog` is called, because that call gives its paths only once a
  // file has been set here.
  session.once('Page.fileChooserOpened', ({ backendNodeId = 0 }) => {
    void session.send('DOM.setFileInputFiles', { files: [chosen], backendNodeId });
  });

  const filters = [{ name: 'JSON', extensions: ['json'] }];
  expect(await call('showOpenDialog', { properties: ['openFile'], filters })).toEqual({
    canceled: false,
    filePaths: [chosen],
  });
  expect(await call('readText', chosen)).toBe('"ä"');
  await call('writeText', chosen, '"ö"');
  expect(await readFile(chosen, 'utf8')).toBe('"ö"');

  expect(await call('readText', other)).toBe('Choose the file in a dialog first.');
  // The answer is not looked at; what counts is that the file still has its old text.
  await call('writeText', other, 'changed');
  expect(await readFile(other, 'utf8')).toBe('"secret"');
});

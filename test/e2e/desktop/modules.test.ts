/*
 * Checks that scripts of a page can use Node modules, but only in a window that the program has
 * allowed to. One shell and one window serve the suite: `beforeAll` loads a page whose `require`
 * comes from the loader script built beside it, and the tests send code to that page through `run`
 * and compare what comes back. They must run in order, since the first one gives the window its
 * modules and the cases after it rely on that.
 */
import { createRequire } from 'node:module';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { ShellWindow } from '../../../src/shell/desktop/types';
import { buildScript } from '../../support/window/buildPreload';
import { startShellApp, type TestShell } from '../../support/window/startShellApp';

let shell: TestShell;
let window: ShellWindow;

beforeAll(async () => {
  // `var` in a plain script makes `require` a global of the page, so code that `run` sends later
  // can call it.
  const page = `<!doctype html><title>Modules</title><script src="loader.js"></script>
    <script>var require = loader.createModuleLoader(__sorvantaShell.modulesAddress)</script>`;
  shell = await startShellApp({ 'index.html': page });
  // The page asks for loader.js when it loads, so the script has to be there before `load('/')`
  // below.
  await buildScript('src/interface/scripts/worker/createModuleLoader.ts', {
    directory: shell.options.interfaceDirectory,
    name: 'loader',
    file: 'loader.js',
  });
  window = shell.app.createWindow({ width: 800, height: 600 });
  await window.page.load('/');
});
afterAll(() => shell.stop());

/** What the code gives, or the message of its failure. */
function run(code: string, { page } = window): Promise<unknown> {
  // The async wrapper lets the code use `return` and `await` and turns a plain throw into a
  // rejection, so both kinds of failure come back as a message that a test can compare like any
  // other value.
  return page.executeJavaScript(`(async () => { ${code} })().catch(error => error.message)`);
}

test('only a window that was allowed to loads modules', async () => {
  const hostName = `return require('node:os').hostname()`;
  const refusal = 'This window cannot load modules.';
  expect(await run(hostName)).toBe(refusal);
  window.page.provideModules(createRequire(import.meta.url));
  expect(await run(hostName)).toEqual(createRequire(import.meta.url)('node:os').hostname());

  const other = shell.app.createWindow({ width: 800, height: 600 });
  await other.page.load('/');
  expect(await run(hostName, other)).toBe(refusal);
  // A page could try the other window's way, but does not know its token.
  const response = `return (await fetch('/modules?token=', { method: 'POST', body: '' })).status`;
  expect(await run(response, other)).toBe(403);
  other.destroy();
});

// In the case with its own functions `slice(1)` leaves an empty list, so the length is 0;
// comparing 'a' with 'b' gives -1, and so does the sum.
test.each([
  {
    use: 'objects with methods',
    code: `return require('node:crypto').createHash('md5').update('a').digest('hex')`,
    gives: '0cc175b9c0f1b6a831c399e269772661',
  },
  {
    use: 'single functions',
    code: `const { join } = require('node:path'); return ['a', 'b'].map(name => join('c', name))`,
    gives: ['c/a', 'c/b'],
  },
  {
    use: 'classes, whose members it may change',
    code: `const { URL } = require('node:url'); const url = new URL('https://a.test/b'); url.port = '8'; return url.href`,
    gives: 'https://a.test:8/b',
  },
  {
    use: 'promises',
    code: `return (await require('node:fs/promises').readFile('package.json', 'utf8')).slice(0, 1)`,
    gives: '{',
  },
  {
    use: 'its own values in its own functions',
    code: `const { Buffer } = require('node:buffer');
      return Buffer.concat([Buffer.from('a')].slice(1)).length + Buffer.compare(Buffer.from('a'), Buffer.from('b'))`,
    gives: -1,
  },
  {
    use: 'errors with their codes',
    code: `try { require('node:fs').readFileSync('/missing') } catch (error) { return [error.code, error.message] }`,
    gives: ['ENOENT', "ENOENT: no such file or directory, open '/missing'"],
  },
  {
    use: 'none of its own functions',
    code: `require('node:fs').readFile('package.json', () => {})`,
    gives: 'A module cannot call functions of a script. Use what gives a promise instead.',
  },
])('a script uses $use of a module', async ({ code, gives }) => {
  expect(await run(code)).toEqual(gives);
});

/*
 * Sets up a running window layer in a temporary directory, which by default holds the pages, the
 * built preload script and the data. Directories and pages are written first, because the options
 * given to createShellApp point to them. Errors that the program reports gather in an array for
 * the test to read.
 */
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createShellApp, type ShellAppOptions } from '../../../src/shell/desktop/createShellApp';
import type { ShellApp } from '../../../src/shell/desktop/types';
import { buildPreload } from './buildPreload';

export interface TestShell {
  app: ShellApp;
  directory: string;
  options: ShellAppOptions;
  /** What failed without anybody waiting for it. */
  errors: unknown[];
  /** Ends the program and removes its files. */
  stop(): Promise<void>;
}

/** The window layer over small pages of a test's own, by their file names. */
export async function startShellApp(
  pages: Record<string, string>,
  choices: Partial<ShellAppOptions> = {},
): Promise<TestShell> {
  const directory = await mkdtemp(join(tmpdir(), 'shell-'));
  const interfaceDirectory = join(directory, 'interface');
  await mkdir(interfaceDirectory);
  // Names must be plain: no folder is made below interfaceDirectory, so "a/b.html" would fail.
  await Promise.all(Object.entries(pages).map(([name, text]) => writeFile(join(interfaceDirectory, name), text)));
  const errors: unknown[] = [];
  const options: ShellAppOptions = {
    name: 'Trial',
    version: '1.2.3',
    host: 'trial.localhost',
    dataDirectory: join(directory, 'data'),
    interfaceDirectory,
    preloadFile: await buildPreload(directory),
    contentSecurityPolicy: "default-src 'self'; script-src 'self' 'unsafe-inline'",
    isHeadless: true,
    // A reportError among the choices replaces this one, and errors then stays empty.
    reportError: (_message, error) => errors.push(error),
    ...choices,
  };
  const app = createShellApp(options);
  return {
    app,
    directory,
    options,
    errors,
    // Quitting comes first, so that the files go only after the program has ended.
    stop: async () => {
      await app.quit();
      await rm(directory, { recursive: true, force: true });
    },
  };
}

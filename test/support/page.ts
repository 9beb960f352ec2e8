import { execFile } from 'node:child_process';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import type { Page } from 'playwright-core';
import { preview } from 'vite';
import { launchBrowser } from './window/openTab';

export interface BuiltPage {
  readonly page: Page;
  /** What went wrong on the page so far: uncaught errors, refused loads, everything logged as an error. */
  readonly problems: readonly string[];
  dispose(): Promise<void>;
}

export interface BuiltPageOptions {
  /** The vite configuration that builds the page, from the root of the project. */
  config: string;
  /** The page's file in the build. */
  file: string;
}

/** Builds a page as it is shipped, serves it from this computer and opens it in a Chromium of its own. */
export async function openBuiltPage({ config, file }: BuiltPageOptions): Promise<BuiltPage> {
  const folder = await mkdtemp(join(tmpdir(), 'sorvanta-page-'));
  await build(config, folder);
  const server = await preview({
    configFile: config,
    build: { outDir: folder },
    preview: { host: '127.0.0.1', port: 0, open: false },
    logLevel: 'error',
  });
  const browser = await launchBrowser();
  const page = await browser.newPage({ viewport: { width: 1200, height: 800 } });
  const problems: string[] = [];
  page.on('pageerror', error => problems.push(error.message));
  page.on('console', message => message.type() === 'error' && problems.push(message.text()));
  await page.goto(new URL(file, server.resolvedUrls?.local[0]).href);

  return {
    page,
    problems,
    async dispose() {
      await browser.close();
      await server.close();
      await rm(folder, { recursive: true, force: true });
    },
  };
}

/** In a process of its own: the test's environment would build React for tests. */
async function build(config: string, folder: string): Promise<void> {
  const { NODE_ENV: _, ...env } = process.env;
  // Several tests build at the same time, each into a folder of its own.
  const arguments_ = ['build', '--config', config, '--outDir', folder, '--logLevel', 'error', '--bypass-lock'];
  await promisify(execFile)(process.execPath, ['node_modules/vite/bin/vite.js', ...arguments_], { env });
}

import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { BrowserContext, Page } from 'playwright-core';
import { createHome, type Home, type HomeContent } from './home';
import { attachToWindows } from './window/attachToWindows';
import { startScreen, type TestScreen } from './window/startScreen';

/** The real program, built, in a real window, with a home of its own. */
export interface Program {
  readonly home: Home;
  readonly screen: TestScreen;
  /** The main window's page. */
  readonly page: Page;
  readonly windows: BrowserContext;
  /** What the program has logged so far. */
  log(): Promise<string>;
  /** Resolves with the exit code when the program has ended. */
  readonly ended: Promise<number | null>;
  /** Starts the program once more for the same user, and gives the exit code of that second process. */
  startAgain(): Promise<number | null>;
  /** Ends the program and not its browser, at once, as a crash would. */
  kill(): void;
  /** Ends the program as the system would, and starts it anew in the same home. */
  restart(): Promise<Page>;
  stop(): Promise<void>;
}

export interface ProgramOptions extends HomeContent {
  environment?: NodeJS.ProcessEnv;
}

export async function startProgram({ environment = {}, ...files }: ProgramOptions = {}): Promise<Program> {
  const [home, screen] = await Promise.all([createHome(files), startScreen()]);
  const run = () => runProgram({ ...home.environment, DISPLAY: screen.display, ...environment });
  let running = run();
  let windows = await attach(home, running.child);
  const end = async () => {
    await windows.browser()?.close();
    running.child.kill('SIGTERM');
    await running.exit;
  };
  return {
    home,
    screen,
    get windows() {
      return windows;
    },
    get page() {
      return mainPage(windows);
    },
    get ended() {
      return running.exit;
    },
    log: () => readFile(join(home.dataDirectory, 'logs', 'main.log'), 'utf8'),
    startAgain: () => run().exit,
    kill: () => void running.child.kill('SIGKILL'),
    restart: async () => {
      await end();
      running = run();
      windows = await attach(home, running.child);
      return mainPage(windows);
    },
    stop: async () => {
      await end();
      await screen.stop();
      await home.dispose();
    },
  };
}

/** Starts the built program, without waiting for its window. The launcher is a command that runs it. */
export function runProgram(
  environment: NodeJS.ProcessEnv,
  launcher: readonly string[] = [],
): {
  child: ChildProcess;
  exit: Promise<number | null>;
} {
  const program = fileURLToPath(new URL('../../dist/main.js', import.meta.url));
  const [command = '', ...words] = [...launcher, process.execPath, program];
  const child = spawn(command, words, {
    stdio: ['ignore', 'ignore', 'inherit'],
    env: { SORVANTA_BROWSER_ARGUMENTS: '--remote-debugging-port=0', ...environment },
  });
  return { child, exit: once(child, 'exit').then(([code]) => code) };
}

const ATTEMPTS = 200;

async function attach(home: Home, program: ChildProcess): Promise<BrowserContext> {
  for (let attempt = 0; attempt < ATTEMPTS && program.exitCode === null; attempt++) {
    const windows = await attachToWindows(home.dataDirectory).catch(() => undefined);
    if (windows?.pages().some(isShown)) return windows;
    await windows?.browser()?.close();
    await new Promise(resolve => setTimeout(resolve, 100));
  }
  throw new Error('The program did not open its window.');
}

/** A window begins with an empty page, until the program has joined it. */
const isShown = (page: Page) => new URL(page.url()).pathname === '/';

function mainPage(windows: BrowserContext): Page {
  const page = windows.pages().find(candidate => isShown(candidate) && !candidate.url().includes('editor=true'));
  if (!page) throw new Error('The main window is closed.');
  return page;
}

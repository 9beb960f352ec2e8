import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { dataDirectory } from '../backend/connections/settings/dataDirectory';
import { pagePolicy, policiesOfFiles } from './contentPolicies';
import { createShellApp } from './desktop/createShellApp';
import { createWindowStateKeeper } from './desktop/createWindowStateKeeper';
import { hasScreen } from './desktop/findBrowser';
import type { ShellWindow } from './desktop/types';
import { isDevelopmentMode } from './developmentMode';
import { keepMainWindow } from './keepMainWindow';
import type { ProgramSettings } from './ProgramSettings';
import type { Program } from './startProgram';

const DEVELOPMENT_SERVER = 'http://127.0.0.1:3000';

/** Beside this file when built: the interface, and the script that windows run before it. */
const builtFile = (name: string) => fileURLToPath(new URL(name, import.meta.url));

const manifest = JSON.parse(readFileSync(builtFile('../package.json'), 'utf8')) as {
  productName: string;
  version: string;
};
const data = dataDirectory();
const isDevelopment = isDevelopmentMode(true);

const app = createShellApp({
  name: manifest.productName,
  version: manifest.version,
  dataDirectory: data,
  host: 'sorvanta.localhost',
  interfaceDirectory: builtFile('./build'),
  preloadFile: builtFile('./preload.js'),
  contentSecurityPolicy: pagePolicy('ws://sorvanta.localhost'),
  // The user's scripts get modules only with the window's token.
  policiesOfFiles: policiesOfFiles('http://sorvanta.localhost/modules'),
  trustedOrigins: isDevelopment ? [DEVELOPMENT_SERVER] : [],
  browserPath: process.env.SORVANTA_BROWSER,
  // Lets tests look into the windows.
  browserArguments: process.env.SORVANTA_BROWSER_ARGUMENTS?.split(' ') ?? [],
  finishWork: async () => {
    const loaded = await program?.catch(() => undefined);
    await loaded?.finishWork();
  },
  reportError,
});

const settings: ProgramSettings = {
  name: manifest.productName,
  version: manifest.version,
  platform: process.platform,
  isDevelopment,
  pageAddress: isDevelopment ? `${DEVELOPMENT_SERVER}/` : '/',
  interfaceDirectory: builtFile('./build'),
  browserWorkerFile: builtFile('./browser-worker.js'),
  dataDirectory: data,
  logsDirectory: join(data, 'logs'),
  quit,
};

let program: Promise<Program> | undefined;

/** Milliseconds in which the browser is started. Node 24 does nothing else while it loads code. */
const HEAD_START = 30;

/** Everything that a window can open without. It loads while the browser starts, which takes longer. */
function loadProgram(): Promise<Program> {
  program ??= delay(HEAD_START)
    .then(() => import('./startProgram'))
    .then(({ startProgram }) => startProgram(app, settings));
  return program;
}

function createMainWindow(): ShellWindow {
  const keeper = createWindowStateKeeper({ width: 1440, height: 800, file: join(data, 'window-state.json') });
  const window = app.createWindow(keeper.state);
  keeper.manage(window);
  loadProgram().then(({ connect }) => connect(window), quit);
  return window;
}

let isEnding = false;

/** Ends the program in order. The user hears of a problem in the terminal and in a dialog. */
async function quit(problem?: Error): Promise<void> {
  if (isEnding) return;
  isEnding = true;
  if (problem) {
    process.exitCode = 1;
    console.error(problem.message);
    if (program) await reportError('The program cannot go on', problem);
  }
  await app.quit();
  if (problem) {
    const { showErrorBox } = await import('./desktop/services/dialogs/showErrorBox');
    await showErrorBox(`${manifest.productName} cannot go on`, problem.message);
  }
  process.exit();
}

/** Into the log, as soon as there is one. */
async function reportError(message: string, error: unknown): Promise<void> {
  const loaded = await program?.catch(() => undefined);
  (loaded?.logger ?? console).error(message, error);
}

for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.once(signal, () => void quit());
process.on('uncaughtException', error => reportError('An error was left unhandled', error));
process.on('unhandledRejection', error => reportError('A failure was left unhandled', error));

/** After an update, the program that runs is not the one that was started. */
async function tellOfOlderVersion(): Promise<void> {
  const { productName, version } = manifest;
  const text = `Another version of ${productName} is still running. Close it, then start ${productName} again to use version ${version}.`;
  console.error(text);
  const { showErrorBox } = await import('./desktop/services/dialogs/showErrorBox');
  await showErrorBox(`${productName} was updated`, text);
}

/** Opens the window or, where there is no screen for one, lets the user's browser elsewhere show the program. */
async function start(): Promise<void> {
  if (hasScreen()) {
    const showMainWindow = keepMainWindow(app, { platform: process.platform, createMainWindow, quit });
    if (await app.acquireLock()) showMainWindow();
    else if (app.runningVersion !== manifest.version) await tellOfOlderVersion();
  } else if (await app.acquireLock()) {
    const { serveFromTerminal } = await loadProgram();
    await serveFromTerminal();
  } else {
    console.log(`${manifest.productName} is running already. Go on where it was started, or end it there first.`);
  }
}

try {
  await start();
} catch (error) {
  await quit(error instanceof Error ? error : new Error(String(error)));
}

// Sets up what a fresh checkout lacks: packages, the build, a browser. Does nothing when all is there.
// Runs before anything is installed, so it uses nothing but Node.
import { spawnSync } from 'node:child_process';
import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

const root = fileURLToPath(new URL('..', import.meta.url));
const [major, minor] = process.versions.node.split('.').map(Number);

export function checkNode() {
  if (major > 20 || (major === 20 && minor >= 19)) return;
  fail(
    `Sorvanta needs Node 20.19 or newer; this is ${process.version}. Install it from https://nodejs.org and try again.`,
  );
}

/** Installs the packages of the lock file unless exactly these are there. */
export function ensurePackages() {
  if (arePackagesInstalled()) return;
  say('Installing packages (about half a minute)');
  run('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error']);
}

function arePackagesInstalled() {
  const [wantedFile, installedFile] = ['package-lock.json', 'node_modules/.package-lock.json'];
  // npm writes its own list last, so a newer one tells of an installation that is done.
  if (modifiedAt(join(root, installedFile)) > modifiedAt(join(root, wantedFile))) return true;
  try {
    const wanted = readLock(wantedFile);
    const installed = readLock(installedFile);
    return Object.entries(wanted).every(
      ([path, entry]) => path === '' || entry.optional || installed[path]?.version === entry.version,
    );
  } catch {
    return false;
  }
}

function readLock(path) {
  return JSON.parse(readFileSync(join(root, path), 'utf8')).packages;
}

/** Builds the program when a source is newer than the last build. */
export function ensureBuild() {
  const built = modifiedAt(join(root, 'dist/built'));
  const sources = ['src', 'scripts/build.mjs', 'vite.config.ts', 'package-lock.json'];
  if (built > Math.max(...sources.map(path => newestIn(join(root, path))))) return;
  say('Building Sorvanta');
  // In a process of its own: a build makes the environment that of a finished program, tests included.
  run(process.execPath, ['scripts/build.mjs']);
}

/** Asks once for every file: each start of the program waits for the answer. */
function newestIn(path) {
  const found = statSync(path, { throwIfNoEntry: false });
  if (!found?.isDirectory()) return found?.mtimeMs ?? 0;
  return readdirSync(path).reduce(
    (newest, name) => (isTest(name) ? newest : Math.max(newest, newestIn(`${path}/${name}`))),
    found.mtimeMs,
  );
}

const isTest = name => /\.test\.tsx?$/.test(name);

function modifiedAt(path) {
  return statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? 0;
}

/** The window of Sorvanta is a window of an installed browser. Where the system lets us, one is installed. */
export async function ensureBrowser() {
  const { findBrowser } = await import('../dist/findBrowser.js');
  const { SORVANTA_BROWSER, CHROME_PATH } = process.env;
  const find = () => findBrowser({ setting: SORVANTA_BROWSER });
  if (find().path) return;
  // Another browser would not mend a wrong choice.
  if (canInstall() && !SORVANTA_BROWSER && !CHROME_PATH) installPackages(['chromium']);
  const { path, problem } = find();
  if (!path) fail(problem);
}

/** Tests open real windows; without a screen they need a virtual one. */
export function ensureScreen() {
  if (process.platform !== 'linux' || process.env.DISPLAY || existsSync('/usr/bin/Xvfb')) return;
  if (canInstall()) installPackages(['xvfb']);
  else fail('The tests open windows and find no screen. Install Xvfb (package xvfb) or run them in a desktop session.');
}

/** One test installs the finished program into a clean Debian. Where none can be made, that test is left out. */
export function ensureCleanSystems() {
  if (canInstall() && !existsSync('/usr/bin/mmdebstrap')) installPackages(['mmdebstrap']);
}

const canInstall = () => process.getuid?.() === 0 && existsSync('/usr/bin/apt-get');

function installPackages(names) {
  say(`Installing ${names.join(', ')}`);
  run('apt-get', ['update', '-qq']);
  run('apt-get', ['install', '-y', '-qq', ...names], { DEBIAN_FRONTEND: 'noninteractive' });
}

export function run(command, args, environment = {}) {
  const { status, error } = spawnSync(command, args, {
    cwd: root,
    stdio: 'inherit',
    shell: process.platform === 'win32',
    env: { ...process.env, ...environment },
  });
  if (status !== 0) fail(`"${command} ${args.join(' ')}" failed${error ? `: ${error.message}` : ''}.`);
}

export function say(text) {
  console.log(`\x1b[2m${text} …\x1b[0m`);
}

function fail(text) {
  console.error(text);
  process.exit(1);
}

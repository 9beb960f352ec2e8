/*
 * Looks for a browser program on this computer and answers with its path or with a sentence for
 * the user. A path that was chosen outright is tested alone and ends the search either way.
 * Otherwise a list of candidate paths is built for the platform, best first, and the first one
 * that passes the test wins. Platform, environment, home folder and file test can all be handed
 * in, which lets one system be searched as if it were another.
 */
import { accessSync, constants, statSync } from 'node:fs';
import { homedir } from 'node:os';
import { posix, win32 } from 'node:path';

export interface BrowserSearch {
  /** The user's own choice, which comes before everything else. */
  setting?: string | undefined;
  platform?: NodeJS.Platform;
  environment?: NodeJS.ProcessEnv;
  home?: string;
  isProgram?: (path: string) => boolean;
}

/**
 * Exactly one of the two is set, so a check of `path` tells the compiler which case it has.
 */
export type FoundBrowser = { path: string; problem?: undefined } | { path?: undefined; problem: string };

/** Whether windows can be opened at all. A server, or a session from elsewhere, may have no screen. */
export function hasScreen(platform = process.platform, environment = process.env): boolean {
  // An empty variable counts as no screen, just like a missing one.
  return platform !== 'linux' || Boolean(environment.DISPLAY || environment.WAYLAND_DISPLAY);
}

/**
 * Order is preference, and it outweighs the folder: google-chrome in the last folder is found
 * before chromium in the first.
 */
const LINUX_COMMANDS = [
  'google-chrome',
  'google-chrome-stable',
  'chromium',
  'chromium-browser',
  'microsoft-edge',
  'microsoft-edge-stable',
  'brave-browser',
];
const LINUX_DIRECTORIES = ['/usr/local/bin', '/usr/bin', '/snap/bin'];
const MAC_PROGRAMS = ['Google Chrome', 'Chromium', 'Microsoft Edge', 'Brave Browser'];
const WINDOWS_PROGRAMS = [
  'Google\\Chrome\\Application\\chrome.exe',
  'Microsoft\\Edge\\Application\\msedge.exe',
  'Chromium\\Application\\chrome.exe',
  'BraveSoftware\\Brave-Browser\\Application\\brave.exe',
];

/**
 * Finds a Chromium-family browser: the setting, the environment variable CHROME_PATH, then the usual places.
 * Where there is none, the problem says what to do.
 */
export function findBrowser({
  setting,
  platform = process.platform,
  environment = process.env,
  home = homedir(),
  isProgram = isProgramFile,
}: BrowserSearch = {}): FoundBrowser {
  // With `||` an empty setting counts as none and lets CHROME_PATH decide.
  const chosen = setting || environment.CHROME_PATH;
  if (chosen) {
    if (isProgram(chosen)) return { path: chosen };
    return { problem: `There is no browser at "${chosen}". Correct the path of the browser, or remove it.` };
  }
  const path = usualPlaces(platform, environment, home).find(isProgram);
  if (path) return { path };
  return {
    problem:
      'No browser was found to show the window with. Install Google Chrome, Chromium, Microsoft Edge or Brave, ' +
      'or set the environment variable CHROME_PATH to the path of one.',
  };
}

function usualPlaces(platform: NodeJS.Platform, environment: NodeJS.ProcessEnv, home: string): string[] {
  if (platform === 'darwin') {
    // Each program is sought for all users first, then in the home folder, before the next program
    // has its turn.
    return MAC_PROGRAMS.flatMap(name =>
      ['/', home].map(base => posix.join(base, 'Applications', `${name}.app`, 'Contents/MacOS', name)),
    );
  }
  if (platform === 'win32') {
    // Any of these may be unset; such a base is left out below, since joining undefined would
    // throw.
    const bases = [environment.PROGRAMFILES, environment['PROGRAMFILES(X86)'], environment.LOCALAPPDATA];
    return WINDOWS_PROGRAMS.flatMap(program => bases.flatMap(base => (base ? [win32.join(base, program)] : [])));
  }
  // Drops empty and relative entries, whose meaning would depend on the current folder:
  // ".:/nix/bin" leaves only "/nix/bin".
  const searchPath = (environment.PATH ?? '').split(':').filter(directory => directory.startsWith('/'));
  const directories = [...searchPath, ...LINUX_DIRECTORIES];
  return LINUX_COMMANDS.flatMap(command => directories.map(directory => posix.join(directory, command)));
}

function isProgramFile(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    // Folders can carry the execute permission too, so the check above is not enough.
    return statSync(path).isFile();
  } catch {
    // Both calls throw for a path that does not exist, which here simply means no.
    return false;
  }
}

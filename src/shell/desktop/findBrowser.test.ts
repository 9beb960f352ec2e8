/*
 * Checks the order in which findBrowser tries its sources, on an invented machine. A list of paths
 * plays the part of the disk, and the environment and home folder are made up too, so the browsers
 * of the computer that runs the tests have no influence. The table covers searches that succeed;
 * the two tests after it cover the problems.
 */
import { expect, test } from 'vitest';
import { type BrowserSearch, findBrowser } from './findBrowser';

/**
 * The options come last, so a case can replace the empty environment with its own.
 */
function search(programs: string[], options: BrowserSearch) {
  return findBrowser({ environment: {}, home: '/home/ada', isProgram: path => programs.includes(path), ...options });
}

// The expected program must stand last in `programs`; those before it are there to be passed over.
// On PATH, "chromium" is what the entry "." would yield if relative folders counted.
test.each<BrowserSearch & { finds: string; programs: string[] }>([
  {
    finds: 'the setting before the environment',
    setting: '/opt/mine',
    environment: { CHROME_PATH: '/opt/other', PATH: '/usr/bin' },
    programs: ['/usr/bin/chromium', '/opt/other', '/opt/mine'],
  },
  {
    finds: 'the environment before the usual places',
    environment: { CHROME_PATH: '/opt/other', PATH: '/usr/bin' },
    programs: ['/usr/bin/chromium', '/opt/other'],
  },
  {
    finds: 'a program on PATH',
    platform: 'linux',
    environment: { PATH: '.:/nix/bin' },
    programs: ['chromium', '/nix/bin/chromium'],
  },
  { finds: 'a usual place without PATH', platform: 'linux', programs: ['/snap/bin/chromium'] },
  {
    finds: "a program in the user's own folder",
    platform: 'darwin',
    programs: ['/home/ada/Applications/Microsoft Edge.app/Contents/MacOS/Microsoft Edge'],
  },
  {
    finds: 'the browser that comes with Windows',
    platform: 'win32',
    environment: { PROGRAMFILES: 'C:\\Program Files', 'PROGRAMFILES(X86)': 'C:\\Program Files (x86)' },
    programs: ['C:\\Program Files (x86)\\Microsoft\\Edge\\Application\\msedge.exe'],
  },
])('finds $finds', ({ programs, finds: _, ...options }) => {
  expect(search(programs, options)).toEqual({ path: programs.at(-1) });
});

// A working Chromium is present, yet the answer must be a problem that names the missing path.
test('does not quietly use another browser than the chosen one', () => {
  const found = search(['/usr/bin/chromium'], { platform: 'linux', setting: '/opt/removed' });
  expect(found.problem).toContain('"/opt/removed"');
});

test('says what to install', () => {
  expect(search([], { platform: 'linux' }).problem).toContain('Install Google Chrome');
});

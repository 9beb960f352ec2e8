/*
 * Tests the lock with real sockets in a fresh temporary directory for each test. The helper notes
 * every lock it makes, so that the cleanup can release them before it removes the directory.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { InstanceLock } from './InstanceLock';

let directory: string;
let locks: InstanceLock[];

beforeEach(async () => {
  directory = await mkdtemp(join(tmpdir(), 'instance-'));
  locks = [];
});
afterEach(async () => {
  for (const lock of locks) lock.release();
  await rm(directory, { recursive: true });
});

function createLock(dataDirectory = directory, onActivate = () => {}, version = '1.0'): InstanceLock {
  const lock = new InstanceLock(dataDirectory, onActivate, version);
  locks.push(lock);
  return lock;
}

test.each([
  { path: 'an ordinary path', name: 'data' },
  { path: 'a path that is too long for a socket', name: 'long'.repeat(50) },
])('wakes up the first instance on $path', async ({ name }) => {
  let activations = 0;
  // The long name has 200 characters, more than the 100 bytes that reachSocket allows, so outside
  // Windows that case goes through the short symbolic link.
  const path = join(directory, name);
  expect(await createLock(path, () => ++activations).acquire()).toBe(true);
  expect(await createLock(path).acquire()).toBe(false);
  expect(activations).toBe(1);
  expect(await createLock(join(directory, 'other')).acquire()).toBe(true);
});

test('knows the version that runs already', async () => {
  await createLock().acquire();
  const updated = createLock(directory, undefined, '2.0');
  expect(await updated.acquire()).toBe(false);
  expect(updated.otherVersion).toBe('1.0');
});

test('takes over from an instance that crashed, and only one of many does', async () => {
  const socket = JSON.stringify(join(directory, 'instance.sock'));
  const crashed = spawn(process.execPath, [
    '-e',
    `require('net').createServer().listen(${socket}, () => console.log('up'))`,
  ]);
  await once(crashed.stdout, 'data');
  // A killed process cannot remove its socket file, so the next listen finds the address in use
  // although nobody answers there.
  crashed.kill('SIGKILL');
  await once(crashed, 'exit');

  const results = await Promise.all(Array.from({ length: 5 }, () => createLock().acquire()));
  expect(results.filter(Boolean)).toHaveLength(1);
});

test('waits for an instance that is ending', async () => {
  const first = createLock();
  await first.acquire();
  // From here the first lock answers with an empty text, which counts as ending, so the second
  // tries again about every 100 ms until the release after 300 ms frees the socket.
  first.startEnding();
  const second = createLock().acquire();
  setTimeout(() => first.release(), 300);
  expect(await second).toBe(true);
});

test('says which directory cannot be written', async () => {
  // A file in place of the parent directory makes mkdir fail for every user, even one whom
  // permissions do not hold back.
  const file = join(directory, 'file');
  await writeFile(file, '');
  await expect(createLock(join(file, 'data')).acquire()).rejects.toThrow(`"${join(file, 'data')}" cannot be written`);
});

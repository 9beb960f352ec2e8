import { createHash } from 'node:crypto';
import { mkdir, readdir, readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import writeFileAtomic from 'write-file-atomic';

/** Keeps one JSON value under each key, across restarts. Calls for one key take effect in their order. */
export interface KeyValueStore {
  /** Fails when the directory cannot be made; the next call of any kind tries again. */
  ready(): Promise<void>;
  /** The value, or undefined when there is none. */
  getItem(key: string): Promise<unknown>;
  setItem(key: string, value: unknown): Promise<void>;
  /** Nothing else reads or changes the value in between. One that cannot be read is taken for a missing one. */
  updateItem(key: string, change: (value: unknown) => unknown): Promise<void>;
  removeItem(key: string): Promise<void>;
  /** Removes every key that was set before, and nothing else that lies in the directory. */
  clear(): Promise<void>;
}

/** The store in a directory, which is made when it is first needed. Only the user can read its files. */
export function openKeyValueStore(directory: string | (() => string)): KeyValueStore {
  const locate = typeof directory === 'string' ? () => directory : directory;
  const lastCalls = new Map<string, Promise<unknown>>();

  const openDirectory = async () => {
    const place = locate();
    await mkdir(place, { recursive: true, mode: 0o700 });
    return place;
  };
  const inOrder = <Result>(key: string, task: (path: string) => Promise<Result>): Promise<Result> => {
    const run = async () => task(join(await openDirectory(), fileNameOf(key)));
    const result = (lastCalls.get(key) ?? Promise.resolve()).then(run, run);
    lastCalls.set(key, result);
    return result;
  };

  const textOf = (key: string, value: unknown) => JSON.stringify({ key, value });
  const write = (path: string, text: string) => writeFileAtomic(path, text, { mode: 0o600 });

  return {
    ready: async () => void (await openDirectory()),
    getItem: key => inOrder(key, path => readValue(path, key)),
    setItem: async (key, value) => {
      const text = textOf(key, value);
      await inOrder(key, path => write(path, text));
    },
    updateItem: (key, change) =>
      inOrder(key, async path => {
        const value = await readValue(path, key).catch(() => undefined);
        await write(path, textOf(key, change(value)));
      }),
    removeItem: key => inOrder(key, path => rm(path, { force: true })),
    clear: async () => {
      await Promise.allSettled(lastCalls.values());
      const place = await openDirectory();
      const names = (await readdir(place)).filter(name => FILE_NAME.test(name));
      await Promise.all(names.map(name => rm(join(place, name), { force: true })));
    },
  };
}

const FILE_NAME = /^[0-9a-f]{64}\.json$/;

function fileNameOf(key: string): string {
  return `${createHash('sha256').update(key).digest('hex')}.json`;
}

async function readValue(path: string, key: string): Promise<unknown> {
  const text = await readFile(path, 'utf8').catch((error: NodeJS.ErrnoException) => {
    if (error.code === 'ENOENT') return undefined;
    throw error;
  });
  if (text === undefined) return undefined;
  try {
    return JSON.parse(text).value;
  } catch {
    // The parser's own message quotes the text, which may hold a password.
    throw new Error(`The stored value of "${key}" is damaged.`);
  }
}

import { randomBytes } from 'node:crypto';
import { mkdir, readFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import writeFileAtomic from 'write-file-atomic';

const KEY_LENGTH = 32;

/** A place that keeps a key from one start of the program to the next. */
export interface KeySource {
  /** Stands in what was encrypted with its key. */
  readonly name: string;
  /** The key, which is made when there is none. Fails when the place cannot be used. */
  loadKey(): Promise<Buffer>;
}

/** The part of a key ring's entry that is used here. */
export interface KeyRingEntry {
  getPassword(): Promise<string | null>;
  setPassword(password: string): Promise<void>;
}

/** The system's key ring, which opens when the user signs in. */
export function keyRing(
  program: string,
  openEntry: (program: string) => Promise<KeyRingEntry> = openKeyRing,
): KeySource {
  return {
    name: 'key ring',
    async loadKey() {
      const entry = await openEntry(program);
      const kept = Buffer.from((await entry.getPassword()) ?? '', 'base64');
      if (kept.length === KEY_LENGTH) return kept;
      const key = randomBytes(KEY_LENGTH);
      await entry.setPassword(key.toString('base64'));
      return key;
    },
  };
}

/** A file that only the user can read. Whoever copies it along with the secrets can read these, too. */
export function keyFile(path: string): KeySource {
  return {
    name: 'key file',
    async loadKey() {
      const kept = await readFile(path).catch((error: NodeJS.ErrnoException) => {
        if (error.code === 'ENOENT') return Buffer.alloc(0);
        throw error;
      });
      if (kept.length === KEY_LENGTH) return kept;
      const key = randomBytes(KEY_LENGTH);
      await mkdir(dirname(path), { recursive: true, mode: 0o700 });
      await writeFileAtomic(path, key, { mode: 0o600 });
      return key;
    },
  };
}

async function openKeyRing(program: string): Promise<KeyRingEntry> {
  // Loaded late: few programs' starts need it, and where its binary is missing only secrets suffer.
  const { AsyncEntry } = await import('@napi-rs/keyring');
  const entry = new AsyncEntry(program, 'encryption key', {
    // The other store of Linux forgets everything when the computer restarts.
    linux: { store: 'secret-service' },
  });
  return {
    getPassword: () => entry.getPassword(),
    setPassword: password => entry.setPassword(password),
  };
}

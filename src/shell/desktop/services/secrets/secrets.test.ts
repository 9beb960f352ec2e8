/*
 * Runs the secret store on real files in a fresh directory, with a key ring that lives in memory.
 * A restart is played by building new stores over the same key ring or key file, so that no key
 * cached in an older object can help. The first tests use SecretStore alone, the last two use it
 * through NamedSecrets.
 */
import { mkdtemp, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openKeyValueStore } from '../../../../backend/connections/settings/openKeyValueStore';
import { type KeyRingEntry, keyFile, keyRing } from './keySources';
import { NamedSecrets } from './NamedSecrets';
import { SecretStore } from './SecretStore';

const reportError = vi.fn();
let directory: string;
let keyPath: string;

beforeEach(async () => {
  // The mock is shared by the tests, and two of them count its calls.
  reportError.mockClear();
  directory = await mkdtemp(join(tmpdir(), 'secrets-'));
  // The folder `data` does not exist yet; the key file's source makes it along with the first key.
  keyPath = join(directory, 'data', 'secret.key');
});
afterEach(() => rm(directory, { recursive: true, force: true }));

/** A key ring that outlives the program, as long as it is open. */
function fakeKeyRing() {
  let password: string | null = null;
  const ring = { isOpen: true };
  const entry: KeyRingEntry = {
    getPassword: async () => password,
    setPassword: async value => {
      password = value;
    },
  };
  // The ring is checked whenever a key is loaded, but a store that has its key does not load it
  // again. So closing the ring matters to stores started afterwards.
  const source = keyRing('Trial', async () => {
    if (!ring.isOpen) throw new Error('The key ring is locked.');
    return entry;
  });
  // `Object.assign` returns `ring` itself, so a test that sets `isOpen` changes what the closure
  // above reads.
  return Object.assign(ring, { start: () => new SecretStore([source, keyFile(keyPath)], reportError) });
}

test('a secret outlives the program, and needs the key ring that it was encrypted with', async () => {
  const ring = fakeKeyRing();
  const encrypted = await ring.start().encrypt('wörd');
  expect(encrypted).not.toContain('wörd');
  expect(await ring.start().decrypt(encrypted)).toBe('wörd');
  // Another ring makes another random key, and the authentication tag then does not match.
  await expect(fakeKeyRing().start().decrypt(encrypted)).rejects.toThrow();
  expect(reportError).not.toHaveBeenCalled();
});

test('without a key ring a private file holds the key, which is reported once', async () => {
  const ring = fakeKeyRing();
  const fromRing = await ring.start().encrypt('old');
  ring.isOpen = false;
  const store = ring.start();
  // Both calls share one search for a source, so there is one report and one new key.
  const encrypted = await Promise.all([store.encrypt('a'), store.encrypt('b')]);
  expect(reportError).toHaveBeenCalledTimes(1);
  // The mask drops the file type and leaves the permissions.
  expect((await stat(keyPath)).mode & 0o777).toBe(0o600);

  // What either key encrypted stays readable when the key ring is back.
  ring.isOpen = true;
  const later = ring.start();
  // The name before the colon picks the key, so `decrypt` finds the key file although the ring is
  // the better source again.
  expect(await Promise.all([fromRing, ...encrypted].map(text => later.decrypt(text)))).toEqual(['old', 'a', 'b']);
});

test('a changed text is refused', async () => {
  const store = new SecretStore([keyFile(keyPath)], reportError);
  const encrypted = await store.encrypt('secret');
  const [name, data = ''] = encrypted.split(':');
  const bytes = Buffer.from(data, 'base64');
  // Flips one bit of the encrypted text itself: 12 bytes of nonce, 16 of tag and 6 of text make
  // 34, and this is the last.
  bytes[bytes.length - 1]! ^= 1;
  // The other texts lack the data, or name no source that the store knows.
  for (const text of [`${name}:${bytes.toString('base64')}`, `${name}:`, 'secret', '']) {
    await expect(store.decrypt(text), text).rejects.toThrow();
  }
});

test('named secrets are kept encrypted, and removed', async () => {
  const place = join(directory, 'secrets');
  const start = () => new NamedSecrets(new SecretStore([keyFile(keyPath)], reportError), openKeyValueStore(place));
  const name = 'openaiApiKey';
  expect(await start().read({ name })).toEqual({ isProtected: true });
  expect(await start().write({ name, value: 'sk-123' })).toEqual({ isProtected: true });
  expect(await start().read({ name })).toEqual({ isProtected: true, value: 'sk-123' });
  const [file = ''] = await readdir(place);
  expect(await readFile(join(place, file), 'utf8')).not.toContain('sk-123');

  await rm(keyPath);
  // A new key is made in place of the lost one, so protection is still available, but the old text
  // no longer decrypts. The reply carries an error instead of a rejection.
  expect((await start().read({ name })).error).toMatch(/Enter it again/);
  // Writing without a value removes the entry, and with it the error.
  expect(await start().write({ name })).toEqual({ isProtected: true });
  expect(await start().read({ name })).toEqual({ isProtected: true });
});

test('where no key can be kept, a secret lasts as long as the program', async () => {
  // A file where the key's folder should be makes `loadKey` fail, and with no other source nothing
  // can be encrypted.
  await writeFile(join(directory, 'data'), '');
  // One object serves the whole test, since unprotected secrets live in its memory.
  const secrets = new NamedSecrets(new SecretStore([keyFile(keyPath)], reportError), openKeyValueStore(directory));
  const name = 'openaiApiKey';
  expect(await secrets.write({ name, value: 'sk-123' })).toEqual({ isProtected: false });
  expect(await secrets.read({ name })).toEqual({ isProtected: false, value: 'sk-123' });
  await secrets.write({ name });
  expect(await secrets.read({ name })).toEqual({ isProtected: false });
});

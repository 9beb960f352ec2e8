/*
 * The only place that touches the storage of the browser. Everybody else goes through `pageStorage`.
 * It may be full or forbidden: then the program goes on and remembers less.
 */

let reportFailure: (error: unknown) => void;

/** Settles when a text found no room for the first time. Whoever tells the user does so once. */
export const firstStorageFailure = new Promise<unknown>(resolve => {
  reportFailure = resolve;
});

export function readText(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

/** Without a text the entry is removed. Returns false when the entry stays as it was. */
export function writeText(key: string, text: string | undefined): boolean {
  try {
    if (text === undefined) localStorage.removeItem(key);
    else localStorage.setItem(key, text);
    return true;
  } catch (error) {
    console.warn(`Could not store ${key}`, error);
    reportFailure(error);
    return false;
  }
}

/** Every key there is, in the order of the storage. */
export function storedKeys(): string[] {
  try {
    return Array.from({ length: localStorage.length }, (_, index) => localStorage.key(index) ?? '');
  } catch {
    return [];
  }
}

/**
 * Writes all of the texts or, when they have no room together, none: then it returns false and nothing has changed.
 * Who keeps stored values in memory hears of it as of the writes of another window.
 */
export function writeTogether(changes: ReadonlyMap<string, string | undefined>): boolean {
  const before = [...changes.keys()].map(key => [key, readText(key) ?? undefined] as const);
  const isWritten = writeAll([...changes]);
  if (isWritten) dispatchEvent(new StorageEvent('storage'));
  else writeAll(before);
  return isWritten;
}

/** What is removed goes first, so that the new texts find its room. */
function writeAll(texts: readonly (readonly [key: string, text: string | undefined])[]): boolean {
  for (const [key] of texts) writeText(key, undefined);
  return texts.every(([key, text]) => text === undefined || writeText(key, text));
}

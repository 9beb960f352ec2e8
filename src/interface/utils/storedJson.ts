/**
 * The value that is kept as JSON under the key; nothing when there is none or the text cannot be read.
 * `warning` tells the console about an unreadable text.
 */
export function readStoredJson(key: string, warning?: string): unknown {
  const text = localStorage.getItem(key);
  if (text === null) return undefined;
  try {
    return JSON.parse(text);
  } catch (error) {
    if (warning) console.warn(warning, error);
    return undefined;
  }
}

/** Keeps what the program can do without: a full storage must not stop the work at hand. */
export function storeIfPossible(key: string, text: string): void {
  try {
    localStorage.setItem(key, text);
  } catch (error) {
    console.warn(`Could not store ${key}`, error);
  }
}

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

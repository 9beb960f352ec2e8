import { isRecord } from '../../shared/values/isRecord';

/*
 * Reading records that another program wrote, where every member may be missing or something else.
 */

/** What a JSON text stands for; undefined when it is none. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** The members of a record; none when the value is no record. */
export function membersOf(value: unknown): Readonly<Record<string, unknown>> {
  return isRecord(value) ? { ...value } : {};
}

/** Nothing for an empty text too. */
export function textOf(value: unknown): string | undefined {
  return typeof value === 'string' && value !== '' ? value : undefined;
}

/** Milliseconds since 1970, or NaN. Reads dates, milliseconds and the seconds that most tools write. */
export function timeOf(value: unknown): number {
  const number = typeof value === 'string' && /^\d+$/.test(value) ? Number(value) : value;
  if (typeof number === 'number') return number < 1_000_000_000_000 ? number * 1000 : number;
  // Older versions of the AWS tools write "UTC" in place of "Z".
  return typeof value === 'string' ? Date.parse(value.replace(/UTC$/, 'Z')) : Number.NaN;
}

import { isRecord } from '../../../../shared/values/isRecord';

/** A part of a file, of which nothing is known before somebody has looked. */
export type FileRecord = Readonly<Record<string, unknown>>;

/** Names such as "toString" are members only where the file has them. */
function memberOf(value: unknown, name: string): unknown {
  return isRecord(value) && Object.hasOwn(value, name) ? value[name] : undefined;
}

export function recordAt(value: unknown, name: string): FileRecord {
  const member = memberOf(value, name);
  return isRecord(member) ? member : {};
}

/** The records of a list; empty for anything else. */
export function recordsAt(value: unknown, name: string): readonly FileRecord[] {
  const member = memberOf(value, name);
  return Array.isArray(member) ? member.filter(isRecord) : [];
}

/** Nothing for an empty text. */
export function textAt(value: FileRecord, name: string): string | undefined {
  const member = memberOf(value, name);
  return typeof member === 'string' && member !== '' ? member : undefined;
}

/** Nothing for a blank text. */
export function filledTextAt(value: FileRecord, name: string): string | undefined {
  const text = textAt(value, name);
  return text?.trim() ? text : undefined;
}

/** The first of the members that says anything. */
export function firstOf(value: FileRecord, names: readonly string[]): unknown {
  for (const name of names) {
    const member = memberOf(value, name);
    if (member !== undefined && member !== null && member !== '') return member;
  }
  return undefined;
}

import { isRecord } from '../../../../shared/values/isRecord';

/** A part of a file, of which nothing is known before somebody has looked. */
export type FileRecord = Readonly<Record<string, unknown>>;

export function recordAt(value: unknown, name: string): FileRecord {
  const member = isRecord(value) && Object.hasOwn(value, name) ? value[name] : undefined;
  return isRecord(member) ? member : {};
}

/** The records of a list; empty for anything else. */
export function recordsAt(value: unknown, name: string): readonly FileRecord[] {
  const member = isRecord(value) && Object.hasOwn(value, name) ? value[name] : undefined;
  return Array.isArray(member) ? member.filter(isRecord) : [];
}

/** Nothing for an empty text. */
export function textAt(value: FileRecord, name: string): string | undefined {
  const member = Object.hasOwn(value, name) ? value[name] : undefined;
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
    const member = Object.hasOwn(value, name) ? value[name] : undefined;
    if (member !== undefined && member !== null && member !== '') return member;
  }
  return undefined;
}

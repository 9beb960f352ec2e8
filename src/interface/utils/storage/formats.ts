import { isRecord } from '../../../shared/values/isRecord';

/** How a value stands in the storage, which holds texts only. */
export interface Format<T> {
  /** What is missing or broken reads as the default; `warn` hears of a text that cannot be parsed. */
  read(text: string | null, warn: (error: unknown) => void): T;
  /** Without a text the entry is removed. */
  write(value: T): string | undefined;
}

export const plainText: Format<string> = {
  read: text => text ?? '',
  write: text => text || undefined,
};

/** A switch. Until somebody has moved it, it stands at its default. */
export function flag(on: string, off: string, isOnByDefault = false): Format<boolean> {
  return {
    read: text => (isOnByDefault ? text !== off : text === on),
    write: isOn => (isOn ? on : off),
  };
}

/** Something that has happened once; nothing is stored before. */
export function mark(text: string): Format<boolean> {
  return {
    read: Boolean,
    write: hasHappened => (hasHappened ? text : undefined),
  };
}

/** `check` gets undefined when nothing is stored, and null when the text cannot be parsed. */
export function json<T>(check: (stored: unknown) => T): Format<T> {
  return {
    read: (text, warn) => check(text ? parse(text, warn) : undefined),
    write: value => JSON.stringify(value),
  };
}

export const count = json(stored => (Number.isSafeInteger(stored) ? Number(stored) : 0));
export const record = json(stored => (isRecord(stored) ? stored : undefined));
/** Whoever knows the records names their type. */
export const records = listOf((value): value is object => isRecord(value));
export const lists = listOf((value): value is readonly unknown[] => Array.isArray(value));
export const texts = listOf(isText);

/** Undefined as long as nothing is stored. */
export const textsIfStored = json(stored => (stored === undefined ? undefined : elementsOf(stored, isText)));

export const textsByName = recordOf(isText);
export const countsByName = recordOf((value): value is number => Number.isSafeInteger(value));

/** A list without the elements that the check refuses. */
function listOf<T>(isElement: (value: unknown) => value is T): Format<readonly T[]> {
  return json(stored => elementsOf(stored, isElement));
}

/** A record without the members that the check refuses. One without members is not stored at all. */
function recordOf<T>(isValue: (value: unknown) => value is T): Format<Readonly<Record<string, T>>> {
  const format = json((stored): Readonly<Record<string, T>> => {
    const members = Object.entries(isRecord(stored) ? stored : {});
    return Object.fromEntries(members.filter((member): member is [string, T] => isValue(member[1])));
  });
  return { ...format, write: value => (Object.keys(value).length > 0 ? format.write(value) : undefined) };
}

function elementsOf<T>(stored: unknown, isElement: (value: unknown) => value is T): readonly T[] {
  return Array.isArray(stored) ? stored.filter(isElement) : [];
}

function isText(value: unknown): value is string {
  return typeof value === 'string';
}

function parse(text: string, warn: (error: unknown) => void): unknown {
  try {
    return JSON.parse(text);
  } catch (error) {
    warn(error);
    return null;
  }
}

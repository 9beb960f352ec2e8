/*
 * Builds a redacted, bounded plain copy of a value and turns that copy into JSON text. copySafely
 * and copyMembers work in turn through a callback that carries the depth and the set of objects
 * already seen, so both hold across the whole tree. A failure costs as little as possible: one
 * member, else one object, else the whole text.
 */
import { readMember } from '../../shared/text/causes';
import { isSecretName } from '../../shared/text/redaction';
import { redactForPage } from './redactForPage';

const MAXIMUM_DEPTH = 6;
const MAXIMUM_ELEMENTS = 50;
const MAXIMUM_MEMBERS = 100;

/** Any value as JSON text for people who look for a cause: without secrets and of bounded size. Never fails. */
export function formatSafeDiagnostics(value: unknown): string {
  try {
    // JSON.stringify gives undefined for undefined, which is why the fallback text is needed; null
    // becomes "null".
    return JSON.stringify(copySafely(value, 0, new Set()), null, 2) ?? 'No diagnostics';
  } catch {
    return 'Unable to format diagnostics safely.';
  }
}

function copySafely(value: unknown, depth: number, copied: Set<object>): unknown {
  if (typeof value === 'string') return redactForPage(value);
  if (typeof value === 'bigint') return String(value);
  if (typeof value === 'symbol' || typeof value === 'function') return `[${typeof value}]`;
  if (typeof value !== 'object' || value === null) return value;
  // The outermost value has depth 0, so objects down to depth 6 are copied and one at depth 7 is
  // cut.
  if (depth > MAXIMUM_DEPTH) return '[max depth]';
  // Objects stay in the set after their copy is done, so one that two members share is also marked
  // the second time.
  if (copied.has(value)) return '[circular]';
  copied.add(value);
  if (Array.isArray(value)) {
    return value.slice(0, MAXIMUM_ELEMENTS).map(element => copySafely(element, depth + 1, copied));
  }
  return copyMembers(value, member => copySafely(member, depth + 1, copied));
}

function copyMembers(value: object, copy: (member: unknown) => unknown): unknown {
  try {
    const names = Object.keys(value).slice(0, MAXIMUM_MEMBERS);
    const members = names.map(name => [name, copyMember(value, name, copy)]);
    // The error's texts come first, so an enumerable member of the same name replaces them.
    return Object.fromEntries([...errorMembers(value), ...members]);
  } catch {
    return '[unreadable object]';
  }
}

function copyMember(value: object, name: string, copy: (member: unknown) => unknown): unknown {
  if (isSecretName(name)) return '[redacted]';
  try {
    return copy((value as Record<string, unknown>)[name]);
  } catch {
    return '[unreadable]';
  }
}

/** An error keeps its texts out of its list of members. */
function errorMembers(value: object): [string, string][] {
  if (!(value instanceof Error)) return [];
  return ['name', 'message', 'stack'].map(name => [name, redactForPage(readMember(value, name))]);
}

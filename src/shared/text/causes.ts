/*
 * Reading what was thrown or received. It can be any value, of any library, so nothing is taken for granted:
 * a member that fails when it is read counts as absent.
 */

/** A member of anything. Returns undefined when there is none or when reading it fails. */
export function readMember(value: unknown, name: string): unknown {
  if ((typeof value !== 'object' && typeof value !== 'function') || value === null) return undefined;
  try {
    return Reflect.get(value, name);
  } catch {
    return undefined;
  }
}

/** What a thrown value says. It may hold secrets. */
export function messageOf(thrown: unknown): string {
  return thrown instanceof Error ? thrown.message : String(thrown);
}

/** The thrown value and the causes below it, outermost first: so many of them at most, and none twice. */
export function* walkCauses(value: unknown, limit: number): Generator<unknown> {
  const visited = new Set<unknown>();
  let current = value;
  while (visited.size < limit && !visited.has(current)) {
    visited.add(current);
    yield current;
    const next = ['originalError', 'originalErr', 'cause', 'error']
      .map(link => readMember(current, link))
      .find(cause => cause !== undefined && cause !== null);
    if (next === undefined) return;
    current = next;
  }
}

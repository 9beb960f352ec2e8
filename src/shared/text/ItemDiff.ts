import type { DiffEntry, Preview } from '../protocol/operationErrors';
import { attributeValuesEqual, type Item, type LosslessValue, mapMembersOf, ownMember } from '../values';
import { fromDifference, PreviewBudget, previewValue } from './preview';

const MAX_ENTRIES = 200;

/**
 * Where a stored item and an attempted write differ, up to 200 places.
 * Whole values are compared, only what is shown of them is cut.
 */
export class ItemDiff {
  readonly entries: DiffEntry[] = [];
  readonly #budget = new PreviewBudget();

  get isFull(): boolean {
    return this.entries.length >= MAX_ENTRIES;
  }

  /** Compares two maps; without the attempted one, everything in the stored one counts as removed. */
  addMembers(stored: Item, attempted: Item = {}, path = '$'): void {
    for (const name of new Set([...Object.keys(stored), ...Object.keys(attempted)])) {
      if (this.isFull) return;
      this.addValues(ownMember(stored, name), ownMember(attempted, name), memberPath(path, name));
    }
  }

  addValues(stored: LosslessValue | undefined, attempted: LosslessValue | undefined, path: string): void {
    if (this.isFull) return;
    const storedMembers = mapMembersOf(stored);
    const attemptedMembers = mapMembersOf(attempted);
    const isRemovedMap = attempted === undefined && storedMembers && Object.keys(storedMembers).length > 0;
    if (storedMembers && (attemptedMembers || isRemovedMap)) {
      this.addMembers(storedMembers, attemptedMembers, path);
    } else if (Array.isArray(stored) && Array.isArray(attempted)) {
      const length = Math.max(stored.length, attempted.length);
      for (let index = 0; index < length && !this.isFull; index++) {
        this.addValues(stored[index], attempted[index], `${path}[${index}]`);
      }
    } else if (typeof stored === 'string' && typeof attempted === 'string') {
      if (stored === attempted) return;
      const [serverText, attemptedText] = fromDifference(stored, attempted);
      this.addEntry(path, serverText, previewValue(attemptedText, this.#budget));
    } else if (!attributeValuesEqual(stored, attempted)) {
      this.addEntry(path, stored, attempted === undefined ? undefined : previewValue(attempted, this.#budget));
    }
  }

  /** Adds a difference whose attempted side is known only as it is shown. */
  addEntry(path: string, stored: LosslessValue | undefined, attemptedValue: Preview | undefined): void {
    if (this.isFull) return;
    if (stored === undefined) {
      if (attemptedValue !== undefined) this.entries.push({ path, type: 'added', attemptedValue });
      return;
    }
    const serverValue = previewValue(stored, this.#budget);
    this.entries.push(
      attemptedValue === undefined
        ? { path, type: 'removed', serverValue }
        : { path, type: 'changed', serverValue, attemptedValue },
    );
  }
}

/** The path of a map's member, such as $.address or $["street name"]. */
export function memberPath(path: string, name: string): string {
  return /^[A-Za-z_$][\w$]*$/.test(name) ? `${path}.${name}` : `${path}[${JSON.stringify(name)}]`;
}

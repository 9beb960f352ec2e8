import { type Item, keyFingerprint } from '../../../../shared/values';
import { halfBeside } from '../../history/otherHalfOf';
import type { ItemHistoryEntry } from '../../types';

/** An item came, went or got another key. */
interface KeyEvent {
  /** Of the entry. */
  id: string;
  /** The fingerprint of the key that it had; absent for one that came. */
  from?: string | undefined;
  /** Absent for one that went. */
  to?: Item | undefined;
  undoOf?: string | undefined;
}

/** Knows which keys the items of a table have had, by its change history. */
export class ItemKeys {
  /** The oldest first. */
  readonly #events: KeyEvent[] = [];
  /** How many events there were after a change, by the id of its entry. */
  readonly #counts = new Map<string, number>();

  /** The newest entry stands first. */
  constructor(entries: readonly ItemHistoryEntry[]) {
    const byId = new Map(entries.map(entry => [entry.id, entry]));
    for (const entry of entries.toReversed()) {
      const other = halfBeside(entry, id => byId.get(id));
      // The second half of a changed key tells of both.
      if (!other || this.#counts.has(other.id)) this.#add(entry, [entry, other]);
      this.#counts.set(entry.id, this.#events.length);
      if (other) this.#counts.set(other.id, this.#events.length);
    }
  }

  /** The key that the item of a change has now, or had when it was deleted. */
  latestKeyOf({ id, key }: ItemHistoryEntry): Item {
    let latest: Item | undefined = key;
    let last = key;
    let identity = keyFingerprint(key);
    let goneBy = '';
    for (const { id: eventId, from, to, undoOf } of this.#events.slice(this.#counts.get(id))) {
      // Other items may have had its key while it was gone.
      if (latest ? from !== identity : undoOf !== goneBy) continue;
      latest = to;
      if (to) {
        last = to;
        identity = keyFingerprint(to);
      } else {
        goneBy = eventId;
      }
    }
    return last;
  }

  /** Counts a change as taken back. */
  undo(entry: ItemHistoryEntry, other: ItemHistoryEntry | undefined): void {
    const halves = [entry, other].map(half => half && this.#takenBack(half));
    this.#add({ id: `undo ${entry.id}`, undoOf: entry.id }, halves);
  }

  #takenBack(entry: ItemHistoryEntry): ItemHistoryEntry {
    const { before, after, key } = entry;
    return { ...entry, key: after ? this.latestKeyOf(entry) : key, before: after, after: before };
  }

  #add({ id, undoOf }: Pick<ItemHistoryEntry, 'id' | 'undoOf'>, halves: readonly (ItemHistoryEntry | undefined)[]) {
    const gone = halves.find(half => half?.before && !half.after && !half.afterUnknown);
    const come = halves.find(half => half?.after && !half.before);
    if (gone || come) this.#events.push({ id, from: gone && keyFingerprint(gone.key), to: come?.key, undoOf });
  }
}

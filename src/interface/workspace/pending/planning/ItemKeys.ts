import { type Item, keyFingerprint } from '../../../../shared/values';
import { halfBeside, inOrder, writeIdOf } from '../../history/otherHalfOf';
import type { ItemHistoryEntry } from '../../types';

/** An item came, went or got another key. */
interface KeyEvent {
  writeId: string;
  /** The fingerprint of the key that it had; absent for one that came. */
  from?: string | undefined;
  /** Absent for one that went. */
  to?: Item | undefined;
  /** The write that had taken it away. */
  undoOf?: string | undefined;
  /** The write that has brought it back. */
  undoneBy?: string | undefined;
}

type Cause = Pick<ItemHistoryEntry, 'id' | 'undoOf' | 'undoneBy'>;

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
      if (!other) this.#addChange(entry, entry);
      // The second half of a changed key tells of both.
      else if (this.#counts.has(other.id)) this.#addMove(entry, inOrder(entry, other));
      this.#counts.set(entry.id, this.#events.length);
      if (other) this.#counts.set(other.id, this.#events.length);
    }
  }

  /** The key that the item of a change has now, or had when it was deleted. */
  latestKeyOf({ id, key }: ItemHistoryEntry): Item {
    let latest: Item | undefined = key;
    let last = key;
    let identity = keyFingerprint(key);
    let end: KeyEvent | undefined;
    for (const event of this.#events.slice(this.#counts.get(id))) {
      const { writeId, from, to, undoOf } = event;
      // Other items may have had its key while it was gone.
      if (latest ? from !== identity : undoOf !== end?.writeId && writeId !== end?.undoneBy) continue;
      latest = to;
      if (to) {
        last = to;
        identity = keyFingerprint(to);
      } else {
        end = event;
      }
    }
    return last;
  }

  /** Counts a change as taken back. */
  undo(entry: ItemHistoryEntry, other: ItemHistoryEntry | undefined): void {
    const cause = { id: `undo ${entry.id}`, undoOf: entry.id };
    if (!other) {
      this.#addChange(cause, this.#takenBack(entry));
      return;
    }
    const [came, went] = inOrder(entry, other);
    this.#addMove(cause, [this.#takenBack(went), this.#takenBack(came)]);
  }

  #takenBack(entry: ItemHistoryEntry): ItemHistoryEntry {
    const { before, after, key } = entry;
    return { ...entry, key: after ? this.latestKeyOf(entry) : key, before: after, after: before };
  }

  #addChange(cause: Cause, { key, before, after, afterUnknown }: ItemHistoryEntry): void {
    if (before && !after && !afterUnknown) this.#add(cause, { from: key });
    else if (after && !before) this.#add(cause, { to: key });
  }

  /** Another item may have to give way to the moved one, or may come back where that stood. */
  #addMove(cause: Cause, [came, went]: readonly [ItemHistoryEntry, ItemHistoryEntry]): void {
    if (came.before) this.#add(cause, { from: came.key });
    this.#add(cause, { from: went.key, to: came.key });
    if (went.after) this.#add(cause, { to: went.key });
  }

  #add({ id, undoOf, undoneBy }: Cause, { from, to }: { from?: Item; to?: Item }): void {
    this.#events.push({
      writeId: writeIdOf(id),
      from: from && keyFingerprint(from),
      to,
      undoOf: undoOf && writeIdOf(undoOf),
      undoneBy,
    });
  }
}

import { attributeValuesEqual, type Item, keyFingerprint, ownMember } from '../../../../shared/values';
import { halfBeside, inOrder } from '../../history/otherHalfOf';
import type { ItemHistoryEntry } from '../../types';
import { diffAttributes } from '../../updates/diffAttributes';
import { isOtherItem } from './isOtherItem';

/** An item, whatever keys it has had. */
interface KnownItem {
  /** The one that it has now, or had when it went. */
  key: Item;
  isHere: boolean;
  /** As the last write has left it, or found it when it went. */
  image?: Item | undefined;
  /** The writes that gave it another key or took it away, without those taken back. The oldest first. */
  moves: Write[];
  /** All writes of it, when it was added by one of them. */
  writes?: Write[];
}

interface Write {
  entryIds: string[];
  /** One for each entry. */
  places: Place[];
  /** Whether it gave an item another key and changed something else with it. */
  isMoveWithMore: boolean;
  /** The undo of an undo is a change again. */
  isUndo: boolean;
  isUndone?: boolean;
}

/** What a write did at one key. */
interface Place {
  identity: string;
  /** The item that stood there. */
  before: KnownItem | undefined;
  /** The one that stands there since; the same, when it was edited. */
  after: KnownItem | undefined;
}

type Change = Pick<ItemHistoryEntry, 'id' | 'key' | 'before' | 'after' | 'afterUnknown'>;

/**
 * Knows by the change history of a table which items there were, where they are now, and which writes have brought them
 * there. A key may have belonged to several, one after the other. What an undo takes back is decided here.
 */
export class KnownItems {
  /** By the fingerprints of their keys. */
  readonly #here = new Map<string, KnownItem>();
  /** By the ids of their entries. */
  readonly #writes = new Map<string, Write>();
  readonly #entriesById: ReadonlyMap<string, ItemHistoryEntry>;

  /** The items of changes that count as taken back, while the entries do not know it. */
  readonly #undone = new Set<object>();

  /** The newest entry stands first. */
  constructor(private readonly entries: readonly ItemHistoryEntry[]) {
    this.#entriesById = new Map(entries.map(entry => [entry.id, entry]));
    for (const entry of entries.toReversed()) {
      const other = halfBeside(entry, id => this.#entriesById.get(id));
      this.add(other ? inOrder(entry, other) : [entry], entry.undoOf);
    }
  }

  /** With the change beside it, when an item got another key: one without the other would double or remove the item. */
  halvesOf(entry: ItemHistoryEntry): [changed: ItemHistoryEntry, went?: ItemHistoryEntry] {
    const other = halfBeside(entry, id => this.#entriesById.get(id));
    return other && !other.undoneBy ? inOrder(entry, other) : [entry];
  }

  /**
   * The attributes in which an undo took values away that were newer than the change. It was taken back by this entry, whose
   * user does not expect to lose the same again.
   */
  newerValuesTaken({ undoOf, key }: ItemHistoryEntry): string[] {
    const chain = this.#chainFrom(undoOf);
    const [undo, change] = [chain[0], chain.at(-1)].map(entry => entry && this.#imagesOf(entry));
    // Every other one is an undo.
    const wasRedone = chain.length % 2 === 0;
    if (!undo?.before || !change?.after || !wasRedone) return [];
    return (
      diffAttributes(undo.before, undo.after)
        .filter(({ attribute, before }) => !attributeValuesEqual(before, ownMember(change.after!, attribute)))
        .map(({ attribute }) => attribute)
        // Only the user's own changes give an item another key.
        .filter(name => !Object.hasOwn(key, name))
    );
  }

  /** An undo, what it took back, and so on, as far as it is known. */
  #chainFrom(id = ''): ItemHistoryEntry[] {
    const entry = this.#entriesById.get(id);
    return entry ? [entry, ...this.#chainFrom(entry.undoOf)] : [];
  }

  /** The item before and after a change, which may have given it another key. */
  #imagesOf(entry: ItemHistoryEntry): Pick<ItemHistoryEntry, 'before' | 'after'> {
    const other = halfBeside(entry, id => this.#entriesById.get(id));
    if (!other) return entry;
    const [came, went] = inOrder(entry, other);
    return { before: went.before, after: came.after };
  }

  /** The item that a change is about. One that is gone has the key that it had last. */
  itemOf({ id, key }: ItemHistoryEntry): Readonly<Pick<KnownItem, 'key' | 'isHere'>> {
    const [place] = this.#writes.get(id)?.places ?? [];
    return place?.after ?? place?.before ?? { key, isHere: true };
  }

  /** The item of a change as it was known last, also when it is gone; nothing while an undo changes it. */
  lastImageOf({ id }: ItemHistoryEntry): Item | undefined {
    const [place] = this.#writes.get(id)?.places ?? [];
    const item = place?.after ?? place?.before;
    return item && !this.#undone.has(item) ? item.image : undefined;
  }

  /** The item that had the key at a time; nothing when no write has changed it since. */
  itemAt(key: Item, at: number): Readonly<Pick<KnownItem, 'key' | 'isHere'>> | undefined {
    const identity = keyFingerprint(key);
    const next = this.entries.findLast(entry => entry.at >= at && keyFingerprint(entry.key) === identity);
    return next && this.#writes.get(next.id)?.places.find(place => place.identity === identity)?.before;
  }

  hasItem(key: Item): boolean {
    return this.#here.has(keyFingerprint(key));
  }

  /**
   * Whether the change can be taken back in its place. One that let an item take that of another cannot follow them. One that
   * gave an item another key takes later keys back as well, but nothing that was changed together with them.
   */
  isWhereItWas({ id }: ItemHistoryEntry): boolean {
    const write = this.#writes.get(id);
    const places = write?.places ?? [];
    const [item, ...others] = itemsOf(places);
    if (!write || !item) return true;
    if (others.length === 0) {
      const start = item.moves.indexOf(write);
      const later = start < 0 ? [] : item.moves.slice(start + 1);
      return !later.some(move => move.isMoveWithMore && move.places.some(({ after }) => after === item));
    }
    const present = new Set(places.map(({ after }) => after));
    return places.every(
      ({ identity, before, after }) =>
        (!after || this.#here.get(identity) === after) && (!before || before.isHere === present.has(before)),
    );
  }

  /** Takes the entries of a new write, which are known already at times. Gives the ids of all that it has taken back. */
  add(changes: readonly Change[], undoOf: string | undefined): string[] {
    if (changes.length === 0 || changes.some(change => this.#writes.has(change.id) || !isKnown(change))) return [];
    const undone = undoOf === undefined ? undefined : this.#writes.get(undoOf);
    const isAddition = changes.length === 1 && !undone;
    const left = changes.map(change => this.#leave(change, { isAddition, undone }));
    const places = changes.map(({ key, after, afterUnknown }, index): Place => {
      // An item that gets another key comes to the first place from the last one. Its undo goes the other way.
      const comes = undone ? undone.places.at(-1 - index)?.before : left.at(-1 - index);
      const isTaken = after !== undefined || afterUnknown;
      return {
        identity: keyFingerprint(key),
        before: left[index],
        after: isTaken ? (comes ?? { key, isHere: true, moves: [], writes: [] }) : undefined,
      };
    });
    const write: Write = {
      entryIds: changes.map(({ id }) => id),
      places,
      isMoveWithMore: changes.length > 1 && (itemsOf(places).size > 1 || !isOnlyMove(changes)),
      isUndo: undoOf !== undefined && !undone?.isUndo,
    };
    for (const id of write.entryIds) this.#writes.set(id, write);
    const takenBack = Array.from(itemsOf(places), item => {
      const here = changes[places.findIndex(({ after }) => after === item)];
      item.image = here ? here.after : changes[places.findIndex(({ before }) => before === item)]?.before;
      item.writes?.push(write);
      const moves = this.#move(item, here?.key, { write, undone });
      // Nothing is left of an added item that an undo takes away.
      const all = write.isUndo && !here ? [...moves, ...(item.writes ?? []).filter(isOpenChange)] : moves;
      return all.filter(each => each !== write && itemsOf(each.places).size === 1);
    });
    const writes = new Set([...(undone ? [undone] : []), ...takenBack.flat()]);
    for (const each of writes) each.isUndone = true;
    return Array.from(writes).flatMap(({ entryIds }) => entryIds);
  }

  /** Counts a change as taken back, with the same result. */
  undo(entry: ItemHistoryEntry): string[] {
    const id = `undo ${entry.id}`;
    const item = this.itemOf(entry);
    this.#undone.add(item);
    const { key, isHere } = item;
    const [came, went] = this.halvesOf(entry);
    const { before, after } = went ?? came;
    if (went && isHere && keyFingerprint(key) !== keyFingerprint(went.key)) {
      const left = { id: `${id} left`, key, before: came.after, after: came.before };
      return this.add([{ id, key: went.key, before: after, after: before }, left], entry.id);
    }
    const place = went?.key ?? key;
    return this.add([{ id, key: place, before: isHere ? (came.after ?? {}) : undefined, after: before }], entry.id);
  }

  #leave(
    { key, before, after }: Change,
    { isAddition, undone }: { isAddition: boolean; undone: Write | undefined },
  ): KnownItem | undefined {
    const identity = keyFingerprint(key);
    const item = this.#here.get(identity);
    this.#here.delete(identity);
    const isOther = (now: Item) => item?.image && isOtherItem({ keyNames: Object.keys(key) }, item.image, now);
    if (before) {
      // An undo goes to the item of its change.
      const edited = undone?.places.find(place => place.before === place.after)?.after;
      if (edited?.isHere && keyFingerprint(edited.key) === identity) return edited;
      // Somebody else may have put another one there. Nobody knows where the first one is, so it keeps its key.
      return item && (undone || !isOther(before)) ? item : { key, isHere: true, moves: [] };
    }
    // Somebody else has taken it away. The user may bring it back with a change.
    if (item && isAddition && after && !isOther(after)) return item;
    if (item) item.isHere = false;
    return undefined;
  }

  /** Gives the writes that this one has taken back: also whatever has moved the item since the undone one. */
  #move(
    item: KnownItem,
    key: Item | undefined,
    { write, undone }: { write: Write; undone: Write | undefined },
  ): Write[] {
    const { isHere, moves } = item;
    const isMoved = !key || !isHere || keyFingerprint(key) !== keyFingerprint(item.key);
    item.isHere = key !== undefined;
    if (key) {
      item.key = key;
      this.#here.set(keyFingerprint(key), item);
    }
    const start = undone ? moves.indexOf(undone) : -1;
    if (start >= 0) return moves.splice(start).slice(1);
    // The last move is the deletion that it takes back, unless somebody else has deleted the item.
    if (undone && key && !isHere) {
      const deletion = moves.at(-1)?.places.some(({ after }) => after === item) ? [] : moves.splice(-1);
      // It may come to another place than that from which it was deleted.
      return deletion.filter(({ places }) => places.some(({ identity }) => identity === keyFingerprint(key)));
    }
    if (isMoved) moves.push(write);
    return [];
  }
}

function isOpenChange({ isUndo, isUndone }: Write): boolean {
  return !isUndo && !isUndone;
}

/** Whether the item that left one place came to the other with nothing but another key. */
function isOnlyMove(changes: readonly Change[]): boolean {
  const before = changes.find(change => change.before)?.before;
  const after = changes.find(change => change.after)?.after;
  return diffAttributes(before, after).every(({ attribute }) => Object.hasOwn(changes[0]!.key, attribute));
}

function itemsOf(places: readonly Place[]): Set<KnownItem> {
  return new Set(places.flatMap(({ before, after }) => [before, after].filter(item => item !== undefined)));
}

/** Of some writes only a note is left. */
function isKnown({ before, after, afterUnknown }: Change): boolean {
  return before !== undefined || after !== undefined || afterUnknown === true;
}

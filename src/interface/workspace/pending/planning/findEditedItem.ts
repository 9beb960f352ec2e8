import type { ItemOperation } from '../../../../shared/protocol/tables';
import { countOf } from '../../../../shared/text/countOf';
import { attributeValuesEqual, type Item, ownMember, valuesEqual } from '../../../../shared/values';
import { diffAttributes } from '../../updates/diffAttributes';
import { pendingImageOf } from '../pendingImageOf';
import { addedItemOf } from '../queuedWrites';
import type { EditedTable } from './EditedTable';
import { isOtherRow } from './isOtherItem';
import { transferChanges, withAttributesOf } from './transferChanges';
import { type Origin, refuseBeside } from './WritePlan';

/** What an edit tells of its item. */
export interface EditStart {
  /** The item as the user knows it to be stored; what the edit changes is as it was seen at first. */
  item: Item;
  /** The same as it was given, which may be a row. */
  row: Item;
  /** Whether that had all attributes. */
  isWhole: boolean;
  /** Of the attributes that the user changes. */
  names: readonly string[];
  /** The waiting write that it was new with. */
  addedBy?: string | undefined;
}

/** An item that the user edits. */
export interface EditedItem {
  /** The item as the table holds it, as far as is known; absent when the item is new. */
  stored?: Item | undefined;
  /** All of it, when that is known. */
  whole?: Item | undefined;
  /** Whether the tab has loaded all of it, so that it may get another key. */
  isComplete: boolean;
  /** The stored item with the changes that wait to be saved. Absent when there is nothing yet. */
  shown?: Item | undefined;
  /** The queued write that the edit takes the place of. */
  previous?: ItemOperation | undefined;
  /** The attributes whose stored values the user has decided against without having read them. */
  unseen?: readonly string[] | undefined;
}

/** Finds out what an edit is about. */
export function findEditedItem(table: EditedTable, start: EditStart | undefined): EditedItem {
  if (!start || !table.hasCompleteKey(start.item)) return { isComplete: true };
  table.requireEditableRows();
  const previous = writeOfRow(table, start.item, start);
  const change = previous?.replaces ?? previous;
  if (previous && change?.operationType !== 'DELETE') return pendingItem(table, previous, start);
  // Whatever else the user saw tells the item from another one that has come to its place.
  // An editor may have opened on other rows, with a part of a map or list.
  const isWhole = (name: string) => start.isWhole || typeof start.item[name] !== 'object';
  const wholeNames = Object.keys(start.item).filter(
    name => isWhole(name) && !table.source.partialAttributes.includes(name),
  );
  const found = storedItem(table, originOf(start, [...wholeNames, ...start.names]));
  return { previous, ...found, shown: found.stored };
}

/** Takes only some attributes from the edit. */
function originOf({ item, isWhole }: EditStart, names: readonly string[]): Origin {
  return { item: withAttributesOf(item, {}, names), whole: isWhole ? item : undefined };
}

/** The item as the table holds it: what the tab has not loaded is still as it was known before. */
function storedItem(table: EditedTable, { item, whole }: Origin) {
  const fetched = table.fetchedItem(item) ?? (table.isReadAgain ? whole : undefined);
  if (fetched && table.source.complete) return { stored: fetched, whole: fetched, isComplete: true };
  return { stored: { ...item, ...fetched }, whole, isComplete: false };
}

/** The queued write that a row, or a copy of it, is part of. */
export function writeOfRow(
  table: EditedTable,
  item: Item,
  { row, addedBy }: Pick<EditStart, 'row' | 'addedBy'> = { row: item },
): ItemOperation | undefined {
  const write = table.writeOf(item);
  const stored = write && isNewItem(table, write, item) && table.fetchedItem(item);
  if (stored && row !== addedItemOf(write) && addedBy !== write.id) {
    // The new item has the key of a stored one. Only the new one looks like this write, unless it is a copy.
    const added = pendingImageOf(write);
    const isOther = diffAttributes(item, added).length > 0 || diffAttributes(stored, added).length === 0;
    if (isOther) throw table.refusalOfKey(item, write, 'Discard it first.');
  }
  return write;
}

function isNewItem({ keyNames }: EditedTable, { isInsert, keyChange }: ItemOperation, row: Item): boolean {
  return Boolean(isInsert || (keyChange && keyNames.every(name => valuesEqual(keyChange.newKey[name], row[name]))));
}

function pendingItem(table: EditedTable, previous: ItemOperation, start: EditStart): EditedItem {
  const write = previous.replaces ?? previous;
  const first = table.state.origins.get(write.id);
  const image = pendingImageOf(write, first?.item);
  if (!first) return { previous, isComplete: true, shown: image };

  const added = originOf(
    start,
    start.names.filter(name => !Object.hasOwn(image, name)),
  );
  const from = { ...added.item, ...first.item };
  const { stored, whole, isComplete } = storedItem(table, { item: from, whole: first.whole ?? added.whole });
  // The item may have been fetched anew since it was edited.
  const { item: shown, conflicts } = transferChanges({ from, to: pendingImageOf(write, from), onto: stored });
  // Whoever types the attribute anew after that has decided.
  const { told, unseen = [] } = first;
  const isDecided = (name: string) =>
    start.names.includes(name) &&
    told !== undefined &&
    attributeValuesEqual(ownMember(stored, name), ownMember(told.item, name));
  if (!conflicts.every(isDecided)) {
    throw refuseBeside(
      previous,
      `The table holds something else for ${namesText(conflicts)} than you saw. Use "Save Changes" to decide whose value counts, or discard your change first.`,
    );
  }
  const isTypedAnew = diffAttributes(from, pendingImageOf(write, from)).every(({ attribute }) =>
    start.names.includes(attribute),
  );
  const isOther = isOtherRow(table, first.whole ?? first.item, { image: stored, isComplete });
  if (!isTypedAnew && isOther) {
    throw refuseBeside(
      previous,
      'Another item may have this key now. Save to decide about your change, or discard it first.',
    );
  }
  return {
    previous,
    stored,
    shown,
    // What is known of the first item tells nothing of this one.
    whole: isOther && !isComplete ? undefined : whole,
    isComplete: isComplete || write.keyChange !== undefined,
    unseen: told?.isSeen ? unseen : [...unseen, ...conflicts],
  };
}

export function namesText(names: readonly string[]): string {
  return names.map(name => `"${name}"`).join(', ');
}

/** Of an item that may be another one now: a notice has no room for all that differs. */
export function replacedText(names: readonly string[]): string {
  const others = names.length > MAX_NAMES ? ` and ${countOf(names.length - MAX_NAMES, 'other attribute')}` : '';
  return namesText(names.slice(0, MAX_NAMES)) + others || 'Much';
}

const MAX_NAMES = 3;

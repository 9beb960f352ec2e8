import type { ItemOperation } from '../../../../shared/protocol/tables';
import { messageOf } from '../../../../shared/text/causes';
import { DynamoValueError, type Item, normalizeItem, valuesEqual } from '../../../../shared/values';
import { rowsIdentity } from '../../rowSource';
import { diffAttributes } from '../../updates/diffAttributes';
import { EditedTable } from './EditedTable';
import { type EditedItem, findEditedItem, namesText, replacedText } from './findEditedItem';
import { comparedAttributes } from './guards';
import { isOtherRow } from './isOtherItem';
import { transferChanges, withAttributesOf } from './transferChanges';
import { noticeOfRefusal, type PendingState, RefusedEdit, refuse, type WritePlan } from './WritePlan';
import { insertItem, isPossible, moveItem, updateItem, type WriteForm } from './writeForms';

export interface ItemEdit {
  /** For a new write that may come of it. */
  id: string;
  /** The item as the user wants it. */
  item: unknown;
  /** The item or row that the user started from; absent for a new one. */
  unedited?: Item | undefined;
  /** The same with what the user has saved since, and without what only waited to be saved. */
  latest?: Item | undefined;
  /** Whether that had all attributes; without it, what the tab has loaded counts. */
  isWhole?: boolean;
  /** Whether it was left behind: where others have changed the same since, the save asks whose value counts. */
  isLate?: boolean;
  /** The id of the waiting write that the item was new with when the user began. */
  addedBy?: string | undefined;
  /** An attribute whose waiting value the user has typed once more. */
  retyped?: string | undefined;
  source: ItemOperation['source'];
}

/** Decides how an edited or added item is written, so that nothing is lost that the user did not mean to change. */
export function planEdit(state: PendingState, edit: ItemEdit): WritePlan {
  try {
    return planWrite(new EditedTable(state), edit);
  } catch (error) {
    return { id: '', queue: [], notices: [noticeOfRefusal(error)] };
  }
}

function planWrite(table: EditedTable, edit: ItemEdit): WritePlan {
  const { id: newId, unedited, isWhole = table.isReadAgain, isLate, addedBy, retyped, source } = edit;
  const wanted = readImage(table, edit.item);
  const before = unedited && normalizeItem(unedited);
  const changed = diffAttributes(before, wanted).map(({ attribute }) => attribute);
  const names = retyped === undefined ? changed : [...changed, retyped];
  const known = edit.latest ?? before;
  const item = before && known && withAttributesOf(before, known, names);
  const found = findEditedItem(table, item && { item, row: unedited, isWhole, names, addedBy });
  if (found.stored && !isWhole) refuseChangedParts(table, names);
  if (known && isReplaced(table, found, known)) {
    const replaced = diffAttributes(known, found.stored ?? {}).filter(({ type }) => type === 'changed');
    const reason = replacedText(replaced.map(({ attribute }) => attribute));
    throw refuse(`${reason} changed here, so another item may have this key now. Nothing was queued: open it again.`);
  }
  const edited = isLate && !found.previous ? asSeen(found, before, names) : found;
  const image = keepOtherChanges(edited, before, wanted);
  refuseOccupiedKey(table, edited, image);

  const { previous, stored, whole } = edited;
  const id = previous?.id ?? newId;
  const form = chooseForm(table, edited, image);
  if (!form) {
    const text =
      previous?.operationType === 'DELETE'
        ? 'This item was about to be deleted. It stays now.'
        : 'No attribute changed, so this item has nothing to save.';
    return { id, queue: previous ? [{ type: 'DISCARD', id: previous.id }] : [], notices: [{ kind: 'info', text }] };
  }
  // An undo may give the item the key that it was to get.
  const isWaiting = ({ enqueued }: PendingState) =>
    enqueued.some(write => write.id === id && !write.isLoading && write.operationType === form.operationType);
  const { tablePath, tab } = table.state;
  const madeAmong = previous?.madeAmong ?? (tab && rowsIdentity(tab));
  const options = { place: (previous ?? tab)?.place, source, madeAmong, ...form.options };
  return {
    id,
    queue: [{ type: 'ADD', tablePath, id, ...form, options }],
    notices: noticesOf(table, edited, form).map(text => ({ kind: 'info', text, isTrue: isWaiting })),
    ...(stored && { origin: { item: stored, whole, unseen: edited.unseen } }),
  };
}

function readImage(table: EditedTable, item: unknown): Item {
  const image = normalize(item);
  if (table.hasCompleteKey(image)) return image;
  throw refuse(table.source.reason ?? `An item needs a value for ${namesText(table.keyNames)}.`);
}

function normalize(item: unknown): Item {
  try {
    return normalizeItem(item);
  } catch (error) {
    const message = messageOf(error);
    const isValueError = error instanceof DynamoValueError;
    const text = isValueError
      ? `The item contains a value DynamoDB cannot store: ${message}`
      : `Invalid item: ${message}`;
    throw new RefusedEdit({ kind: 'error', title: 'Nothing was queued', text });
  }
}

/** Whether another item may have come to the place of the one that the user knew. */
function isReplaced(table: EditedTable, { stored, shown, isComplete }: EditedItem, known: Item): boolean {
  // The user's own changes that wait there may have been made before or since.
  return [stored, shown].every(image => image && isOtherRow(table, known, { image, isComplete }));
}

/** The rest of such an attribute would be lost. */
function refuseChangedParts(table: EditedTable, names: readonly string[]): void {
  const partial = names.filter(name => table.source.partialAttributes.includes(name));
  if (partial.length === 0) return;
  throw table.refusalOfRows(
    `Only a part of ${namesText(partial)} was asked for, so it cannot be changed. Load all of it first.`,
  );
}

/**
 * With the attributes that the user changes as they were then, so that the save finds what others have done to them.
 */
function asSeen(found: EditedItem, unedited: Item = {}, names: readonly string[]): EditedItem {
  const stored = found.stored && withAttributesOf(unedited, found.stored, names);
  return { ...found, stored, shown: stored };
}

/** The row may have changed since the user began: then only the user's own changes count. */
function keepOtherChanges({ shown }: EditedItem, unedited: Item = {}, wanted: Item): Item {
  if (!shown) return wanted;
  const { item, conflicts } = transferChanges({ from: unedited, to: wanted, onto: shown });
  if (conflicts.length === 0) return item;
  const isUnseen = conflicts.every(name => !Object.hasOwn(unedited, name));
  const event = isUnseen ? 'has a value that you did not see when' : 'changed since';
  throw refuse(`${namesText(conflicts)} ${event} you opened this item, so nothing was queued. Open it again.`);
}

/** Two writes of one item would be sent side by side, and nobody knows which comes last. */
function refuseOccupiedKey(table: EditedTable, { previous, stored }: EditedItem, image: Item): void {
  const other = table.writeOf(image);
  if (!other || other === previous) return;
  // The dialog of a new item lies over the rows, and closing it would cost what was typed.
  const isNew = !previous && !stored;
  const advice = isNew
    ? 'Give this item another key, or copy it and save or discard that change first.'
    : 'Save or discard it first.';
  throw table.refusalOfKey(image, other, advice);
}

/** Nothing when there is nothing to write. */
function chooseForm(table: EditedTable, { stored, whole, isComplete }: EditedItem, image: Item): WriteForm | undefined {
  if (!stored) return insertItem(table, image);
  if (table.keyNames.every(name => valuesEqual(stored[name], image[name]))) {
    const expected = comparedAttributes(stored, image, table.keyNames, { ...whole, ...stored });
    const update = updateItem(table, stored, image, expected);
    if (!update || isPossible(update)) return update;
    throw refuse('This changes more attributes than DynamoDB takes at once. Save some of the changes first.');
  }
  if (isComplete) return moveItem(table, stored, image);
  if (!table.fetchedItem(stored)) {
    throw refuse('The key of an item can only be changed while its table shows it. Find it there, then save it again.');
  }
  throw table.refusalOfRows(
    'Only some attributes of this item are loaded, so its key cannot be changed. Load whole items first.',
  );
}

function noticesOf({ source }: EditedTable, { isComplete, previous }: EditedItem, { options }: WriteForm): string[] {
  const texts: string[] = [];
  if (previous?.operationType === 'DELETE') {
    texts.push('This item was about to be deleted. It stays now, with your change.');
  }
  if (options?.keyChange) {
    texts.push(
      'Key change detected: the item will be re-created under the new key and the old one deleted in a single transaction.',
    );
  } else if (!isComplete && !source.complete && source.indexName) {
    texts.push(
      `Rows fetched through index "${source.indexName}" are a projection; only the changed attributes will be updated.`,
    );
  }
  return texts;
}

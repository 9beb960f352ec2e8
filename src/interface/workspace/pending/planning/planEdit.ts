import type { ItemOperation } from '../../../../shared/protocol/tables';
import { DynamoValueError, type Item, normalizeItem, valuesEqual } from '../../../../shared/values';
import { plainItemOf } from '../../paths/plainItemOf';
import { diffAttributes } from '../../updates/diffAttributes';
import { changedRow, deletedRow, newRow, type RowChanges, rowActions, unmarkRows } from '../rowMarks';
import { EditedTable } from './EditedTable';
import { type EditedItem, findEditedItem, namesText } from './findEditedItem';
import { transferChanges } from './transferChanges';
import { type Notice, noticeOfRefusal, type PendingState, RefusedEdit, refuse, type WritePlan } from './WritePlan';
import { insertItem, moveItem, replaceItem, updateItem, type WriteForm } from './writeForms';

export interface ItemEdit {
  /** For the write that may come of it. */
  id: string;
  /** The item as the user wants it. */
  item: unknown;
  /** The item or row that the user started from; absent for a new one. */
  unedited?: Item | undefined;
  source: ItemOperation['source'];
}

/** The form of a write, with what the user sees of it. */
interface ChosenWrite {
  form: WriteForm;
  rows: Partial<RowChanges>[];
  notices?: Notice[];
}

/** Decides how an edited or added item is written, so that nothing is lost that the user did not mean to change. */
export function planEdit(state: PendingState, edit: ItemEdit): WritePlan {
  try {
    return planWrite(new EditedTable(state), edit);
  } catch (error) {
    return { id: '', queue: [], rows: [], notices: [noticeOfRefusal(error)] };
  }
}

function planWrite(table: EditedTable, { id, item, unedited, source }: ItemEdit): WritePlan {
  const wanted = readImage(table, item);
  const edited = findEditedItem(table, unedited);
  const image = keepOtherChanges(edited, unedited, wanted);
  refuseOccupiedKey(table, edited, image);

  const { previous, stored } = edited;
  const dropped = previous ? [{ type: 'DISCARD' as const, id: previous.id }] : [];
  const marksBefore = previous ? unmarkRows(previous) : {};
  const chosen = chooseWrite(table, edited, image, id);
  if (!chosen) {
    const notices: Notice[] = [{ kind: 'info', text: 'No attribute changed; nothing to save.' }];
    return { id: '', queue: dropped, rows: rowActions(table.place, marksBefore), notices };
  }
  const { form, rows, notices = [] } = chosen;
  const { tablePath } = table.state;
  return {
    id,
    queue: [...dropped, { type: 'ADD', tablePath, id, ...form, options: { source, ...form.options } }],
    rows: rowActions(table.place, marksBefore, ...rows),
    notices,
    ...(stored && { origin: stored }),
  };
}

function readImage(table: EditedTable, item: unknown): Item {
  const image = normalize(item);
  if (table.hasCompleteKey(image)) return image;
  throw refuse(table.source.reason ?? `An item needs a value for ${namesText(table.keyNames)}.`);
}

function normalize(item: unknown): Item {
  try {
    return normalizeItem(item, { stripSorvantaMeta: true });
  } catch (error) {
    const message = error instanceof Error ? error.message : String(error);
    const isValueError = error instanceof DynamoValueError;
    const text = isValueError
      ? `The item contains a value DynamoDB cannot store: ${message}`
      : `Invalid item: ${message}`;
    throw new RefusedEdit({ kind: 'error', title: 'Nothing was queued', text });
  }
}

/** The row may have changed since the user began: then only the user's own changes count. */
function keepOtherChanges({ shown }: EditedItem, unedited: Item | undefined, wanted: Item): Item {
  if (!shown) return wanted;
  const { item, conflicts } = transferChanges({ from: plainItemOf(unedited), to: wanted, onto: shown });
  if (conflicts.length === 0) return item;
  throw refuse(`${namesText(conflicts)} changed since you opened this item, so nothing was queued. Open it again.`);
}

/** Two writes of one item would be sent side by side, and nobody knows which comes last. */
function refuseOccupiedKey(table: EditedTable, { previous }: EditedItem, image: Item): void {
  const other = table.writeOf(image);
  if (!other || other === previous) return;
  throw refuse('Another change of the item with this key is waiting. Save or discard it first.');
}

/** Nothing when there is nothing to write. */
function chooseWrite(table: EditedTable, edited: EditedItem, image: Item, id: string): ChosenWrite | undefined {
  const { stored, isComplete, isListed } = edited;
  if (!stored) return { form: insertItem(table, image), rows: [newRow(id, image)] };

  if (!table.keyNames.every(name => valuesEqual(stored[name], image[name]))) {
    if (!isComplete) {
      throw refuse(
        'Only some attributes of this item are loaded, so its key cannot be changed. Load whole items first.',
      );
    }
    const text =
      'Key change detected: the item will be re-created under the new key and the old one deleted in a single transaction.';
    return {
      form: moveItem(table, image, stored),
      rows: [deletedRow(id, stored), newRow(id, image)],
      notices: [{ kind: 'info', text }],
    };
  }

  const changedRows = isListed ? [changedRow(id, stored, image)] : [];
  if (isComplete) {
    return { form: replaceItem(table, image, stored), rows: isListed ? changedRows : [newRow(id, image)] };
  }

  const changes = diffAttributes(stored, image).filter(({ attribute }) => !table.keyNames.includes(attribute));
  if (changes.length === 0) return undefined;
  // A new row would look like a whole item later, and be written as one.
  return { form: updateItem(table, image, changes), rows: changedRows, notices: partialRowsNotice(table) };
}

function partialRowsNotice({ source: { indexName } }: EditedTable): Notice[] {
  if (!indexName) return [];
  const text = `Rows fetched through index "${indexName}" are a projection; only the changed attributes will be updated.`;
  return [{ kind: 'info', text }];
}

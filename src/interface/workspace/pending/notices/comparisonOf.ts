import type { ItemOperation, ItemOperationResult } from '../../../../shared/protocol/tables';
import type { Item } from '../../../../shared/values';
import type { ConflictReport, FailureChoice, ShowModal } from '../../../state/errorModal';
import { formatKeyText } from '../../history/entryTexts';
import { diffAttributes } from '../../updates/diffAttributes';
import { namesText } from '../planning/findEditedItem';
import { changedKeys } from '../queuedWrites';
import { conflictDetailsOf } from './conflictDetailsOf';
import { isItemGone, isKeyTaken, isOldItemChanged, isUndoOfAttributes } from './failureTexts';

/** More than anybody reads one after the other. */
const MAX_CONFLICTS = 50;

export interface ComparedWrite {
  failure: ItemOperationResult;
  /** As it waits now: the user may have typed other values since. */
  write?: ItemOperation;
  /** The attributes that somebody else has changed, as far as that is known. */
  names?: readonly string[] | undefined;
  /** The item as it was when the user changed it. */
  seen?: Item | undefined;
  /** The item as it is known now, where that is not from the failure. */
  stored?: Item | undefined;
  /** Whether another item may have the key now, so much has changed. */
  isOther?: boolean;
}

/** The details of failed writes: for each failed condition what the table holds against what the user wanted. */
export function comparisonOf(
  writes: readonly ComparedWrite[],
  choices: readonly FailureChoice[] = [],
  next = 'Discard your change to see the item as it is now.',
): ShowModal {
  const conflicts = writes.flatMap((write): ConflictReport[] => {
    const { failure, isOther, stored = failure.storedItem } = write;
    const details = conflictDetailsOf(write);
    const names = failure.undoOf ? write.names : changedNames({ ...write, stored });
    const nextStep = isOther ? `Another item may have the key now. ${next}` : next;
    const result = { ...failure, storedItem: stored };
    const advice = failure.undoOf
      ? undoAdviceOf(result, names)
      : adviceOf(result, { names, seen: write.seen }, nextStep);
    return details ? [{ details, item: keyText(failure), advice }] : [];
  });
  const [first] = writes;
  const isSingle = first !== undefined && writes.length === 1;
  return {
    type: 'SHOW_MODAL',
    ...(isSingle && { params: first.failure.params }),
    data: isSingle ? first.failure.error : { failures: writes.map(({ failure }) => summaryOf(failure)) },
    ...(conflicts.length > 0 && { conflicts: conflicts.slice(0, MAX_CONFLICTS), conflictCount: conflicts.length }),
    ...(choices.length > 0 && { choices }),
  };
}

/** The names of the attributes that are not as the user saw them. What was not loaded may have been there before. */
export function changedByOthers({ seen = {}, stored = {} }: Pick<ComparedWrite, 'seen' | 'stored'>): string[] {
  const changes = diffAttributes(seen, stored).filter(({ type }) => type !== 'added');
  return changes.map(({ attribute }) => attribute);
}

/** All that others have changed, also where the user has changed nothing. */
function changedNames(write: ComparedWrite): readonly string[] | undefined {
  const { names, isOther, seen } = write;
  if (isOther) return changedByOthers(write);
  return names && seen ? [...new Set([...names, ...changedByOthers(write)])] : names;
}

function adviceOf(
  failure: ItemOperationResult,
  { names = [], seen }: Pick<ComparedWrite, 'names' | 'seen'>,
  next: string,
): string {
  const { isInsert, keyChange, storedItem, error } = failure;
  if (isInsert)
    return 'An item with this key already exists. Discard yours to edit that one, or give yours another key.';
  if (keyChange && !isOldItemChanged(error)) {
    return 'An item with the new key already exists. Discard the change, or choose another key.';
  }
  if (!storedItem) return `This item is no longer in the table. ${next}`;
  if (names.length === 0) return `This item has changed since it was loaded. ${next}`;
  // It may have been there before, where only a part of the item was loaded.
  const unseen = names.filter(name => seen && !Object.hasOwn(seen, name));
  const changed = names.filter(name => !unseen.includes(name));
  const sentences = [
    changed.length > 0 && `Changed in the table since you loaded this item: ${namesText(changed)}.`,
    unseen.length > 0 && `The table has values that you did not see: ${namesText(unseen)}.`,
    next,
  ];
  return sentences.filter(Boolean).join(' ');
}

function undoAdviceOf(failure: ItemOperationResult, names: readonly string[] = []): string {
  const forced = '"Force undo"';
  if (isItemGone(failure)) {
    return `This item is no longer in the table. ${forced} brings it back without what this history entry did.`;
  }
  if (isKeyTaken(failure) && !failure.keyChange) {
    return `An item with this key is there again. ${forced} takes the change back all the same.`;
  }
  if (isKeyTaken(failure)) {
    return `Another item has the former key now. ${forced} overwrites it.`;
  }
  const event = names.length > 0 ? `Changed in the table since: ${namesText(names)}.` : 'This item has changed since.';
  if (isUndoOfAttributes(failure)) {
    return `${event} ${forced} writes only what is listed here, and leaves everything else as it is.`;
  }
  return `${event} ${forced} ${failure.operationType === 'DELETE' ? 'deletes it' : 'puts it back'} all the same.`;
}

/** The key of the item that the write changes. Nothing for a new item, which is shown as a whole. */
export function keyText(write: ItemOperation): string | undefined {
  const [key] = write.operationType === 'PUT' ? [] : changedKeys(write);
  return key && formatKeyText(key);
}

function summaryOf({ operationType, tablePath, error }: ItemOperationResult): object {
  const { message, code } = error ?? {};
  return { operationType, tablePath, code, message };
}

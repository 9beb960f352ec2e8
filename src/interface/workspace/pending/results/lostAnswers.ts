import type { ItemOperationResult, ItemWriteOutput } from '../../../../shared/protocol/tables';
import { attributeValuesEqual, type Item, ownMember, valuesEqual } from '../../../../shared/values';
import { notifyWarning } from '../../../state/Notifications';
import { diffAttributes } from '../../updates/diffAttributes';
import { isFailedCondition, isInDoubt, isOldItemGone } from '../notices/failureTexts';
import type { PendingContext } from '../PendingServices';
import { pendingImageOf } from '../pendingImageOf';
import { isOtherItem } from '../planning/isOtherItem';
import { transferChanges } from '../planning/transferChanges';
import type { Origin } from '../planning/WritePlan';

const NOT_SEEN =
  'The table holds the change already, probably since the first attempt, whose answer got lost. Should somebody else have changed the item just before, the history does not have those values.';

/**
 * Sees through answers to writes that were sent once before, when their first answer got lost: a condition that fails
 * because the table already holds the change means that the write has succeeded. An undo has, whoever did it.
 */
export function completeAnswer(context: PendingContext, answer: ItemOperationResult): ItemOperationResult {
  const { unanswered, unansweredUndos, origins, queue } = context;
  const { id, error, undoOf, keyChange } = answer;
  const isRepeated = unanswered.has(id);
  if (isInDoubt(answer)) {
    // An undo is never repeated, but the user may undo the same again.
    if (undoOf) unansweredUndos.set(undoOf, { isForced: answer.undoForce === true });
    // The write may be one of the page before this one, which nobody can repeat or discard.
    else if (queue.getState().enqueued.some(write => write.id === id)) unanswered.add(id);
  }
  // What was not sent this time tells nothing of the time before.
  if (!error || isFailedCondition(error)) unanswered.delete(id);

  // Without a lost answer, it may be another item that looks just as this one was to look.
  if (!isRepeated && !(error && undoOf)) return answer;
  const known = knownItemOf(answer, origins.get(id));
  // The new place may hold a mere copy, as long as the old one holds the item.
  const mayBeSaved = isFailedCondition(error) && (!keyChange || isOldItemGone(error));
  const result = error ? mayBeSaved && savedBefore(answer, known) : withOldItem(answer, known);
  if (result) return asSaved(context, { ...answer, result, isRepeated });
  return isRepeated && error ? { ...answer, isRepeated } : answer;
}

/** The answer to an undo that got none, when its stored item shows that it was done. */
export function lostAnswerTo(
  context: PendingContext,
  { undo, origin }: { undo: ItemOperationResult; origin: Origin | undefined },
): ItemOperationResult | undefined {
  const result = savedBefore(undo, knownItemOf(undo, origin));
  return result && asSaved(context, { ...undo, result });
}

/** The item before the write. One that was deleted could come back without the attributes that were not loaded. */
function knownItemOf({ operationType }: ItemOperationResult, origin: Origin | undefined): Item | undefined {
  return operationType === 'DELETE' ? origin?.whole : origin?.item;
}

function asSaved(
  { unansweredUndos }: PendingContext,
  { error, storedItem: _storedItem, isRepeated, ...saved }: ItemOperationResult,
): ItemOperationResult {
  const { operationType, undoOf = '' } = saved;
  const lostUndo = unansweredUndos.get(undoOf);
  // Without a condition on what the user saw, these take whatever is there.
  const isUnseen = operationType === 'DELETE' || (operationType === 'UPDATE' && !error);
  const isUncertain = lostUndo?.isForced === true || (isRepeated === true && isUnseen);
  if (isUncertain) notifyWarning(NOT_SEEN);
  const isDoneByOthers = undoOf !== '' && !lostUndo;
  return {
    ...saved,
    ...(isDoneByOthers && { isDoneByOthers }),
    ...(isUncertain && { isUncertain }),
  } as ItemOperationResult;
}

/** What the lost answer may have said; undefined when the table does not hold the change. */
function savedBefore(answer: ItemOperationResult, origin: Item | undefined): ItemWriteOutput | undefined {
  const { storedItem, operationType, keyChange } = answer;
  if (operationType === 'DELETE') return storedItem || !origin ? undefined : { Attributes: origin };
  if (!storedItem) return undefined;
  const wanted = pendingImageOf(answer, origin);
  // Another item may look as if it were changed only because it never had the attribute.
  if (operationType === 'UPDATE' && isOtherItem({ keyNames: Object.keys(answer.params.Key) }, wanted, storedItem)) {
    return undefined;
  }
  // An undo that brings an item back does so without a change, which the one that is there may have.
  if (operationType === 'PUT' && answer.undoForce && !attributeValuesEqual(storedItem, wanted)) return undefined;
  // Another item may have the key and some attributes in common with one that was written as a whole.
  const changes = diffAttributes(operationType === 'UPDATE' ? origin : {}, wanted);
  const isSaved = changes.every(({ attribute, after }) =>
    attributeValuesEqual(ownMember(storedItem, attribute), after),
  );
  if (!isSaved) return undefined;
  if (keyChange) return { oldItems: oldItemsOf(answer, origin) };
  if (!origin) return {};
  // Others may have changed the stored item since.
  return { Attributes: transferChanges({ from: wanted, to: origin, onto: storedItem }).item };
}

/** The first attempt has taken the old item away, so the second answer cannot tell of it. */
function withOldItem(answer: ItemOperationResult, origin: Item | undefined): ItemWriteOutput | undefined {
  const { operationType, keyChange, result } = answer;
  if (operationType === 'UPDATE') return withReplacedValues(answer, origin);
  if (keyChange) {
    return result?.oldItems?.some(({ Item }) => Item && isSameItem(Item, keyChange.oldKey))
      ? undefined
      : { ...result, oldItems: oldItemsOf(answer, origin) };
  }
  if (operationType !== 'DELETE' || result?.Attributes) return undefined;
  return origin && { ...result, Attributes: origin };
}

/** An update that the user has decided about has no condition on what it replaces, and succeeds a second time. */
function withReplacedValues(answer: ItemOperationResult, origin: Item | undefined): ItemWriteOutput | undefined {
  const replaced = answer.result?.Attributes;
  if (!replaced || !origin) return undefined;
  const written = pendingImageOf(answer, origin);
  const names = diffAttributes(origin, written).map(({ attribute }) => attribute);
  if (names.some(name => !attributeValuesEqual(ownMember(replaced, name), ownMember(written, name)))) return undefined;
  return { ...answer.result, Attributes: transferChanges({ from: written, to: origin, onto: replaced }).item };
}

function oldItemsOf({ params }: ItemOperationResult, origin: Item | undefined): ItemWriteOutput['oldItems'] {
  const entries = 'TransactItems' in params ? params.TransactItems : [];
  // The place that the item has left stands second.
  return entries.map((_, index) => (index === 1 && origin ? { Item: origin } : {}));
}

function isSameItem(item: Item, key: Item): boolean {
  return Object.entries(key).every(([name, value]) => valuesEqual(item[name], value));
}

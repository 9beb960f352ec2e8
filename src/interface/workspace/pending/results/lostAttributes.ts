import type { ItemOperationResult } from '../../../../shared/protocol/tables';
import { attributeValuesEqual, type Item, ownMember } from '../../../../shared/values';
import type { ItemHistoryEntry } from '../../types';
import { diffAttributes } from '../../updates/diffAttributes';
import { pendingImageOf } from '../pendingImageOf';
import { notifyLostAttributes } from './notifyLostAttributes';

export type UndoAll = (entries: readonly ItemHistoryEntry[]) => void;

/** A saved write that took values away which the user never saw. */
export interface Loss {
  entries: readonly ItemHistoryEntry[];
  /** Of the attributes. */
  names: readonly string[];
}

/** Tells of all losses together. They are all of saves, or all of undos. */
export function notifyLosses(losses: readonly Loss[], undoAll: UndoAll): void {
  if (losses.length === 0) return;
  const names = [...new Set(losses.flatMap(loss => loss.names))];
  const entries = losses.flatMap(loss => loss.entries).toReversed();
  notifyLostAttributes({ names, isUndo: entries.some(({ undoOf }) => undoOf) }, () => undoAll(entries));
}

/** Attributes whose values the write took away although the user never saw them. */
export function lostAttributes(result: ItemOperationResult, seen: Item | undefined): string[] {
  const replaced = replacedItem(result);
  const origin = seen ?? (result.undoOf ? keyOfUndone(result) : undefined);
  if (!origin || !replaced) return [];
  const written = result.operationType === 'DELETE' ? {} : pendingImageOf(result, replaced);
  return diffAttributes(replaced, origin)
    .map(({ attribute }) => attribute)
    .filter(name => !attributeValuesEqual(ownMember(replaced, name), ownMember(written, name)));
}

/** All that is known of an item that stands in the place of a deleted one, or whose change could not be computed. */
function keyOfUndone({ params }: ItemOperationResult): Item {
  return 'Key' in params ? params.Key : {};
}

function replacedItem({ keyChange, result }: ItemOperationResult): Item | undefined {
  return keyChange ? result?.oldItems?.find(({ Item }) => Item)?.Item : result?.Attributes;
}

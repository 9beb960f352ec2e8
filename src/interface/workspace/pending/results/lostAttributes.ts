import type { ItemOperationResult } from '../../../../shared/protocol/tables';
import { countOf } from '../../../../shared/text/countOf';
import { parseTablePath } from '../../../../shared/text/tablePath';
import { attributeValuesEqual, type Item, keyFingerprint, ownMember } from '../../../../shared/values';
import { formatKeyText } from '../../history/entryTexts';
import type { ItemHistoryEntry } from '../../types';
import { diffAttributes } from '../../updates/diffAttributes';
import { pendingImageOf } from '../pendingImageOf';
import { withAttributesOf } from '../planning/transferChanges';
import type { Origin } from '../planning/WritePlan';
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
  const isUndo = entries.some(({ undoOf }) => undoOf);
  const items = itemsText(losses.flatMap(placesOf).toReversed());
  notifyLostAttributes({ names, isUndo, items }, () => undoAll(entries));
}

/** An item that gets another key has two entries, and may have lost something at one of them only. */
function placesOf({ entries, names }: Loss): ItemHistoryEntry[] {
  const written = entries.find(({ after }) => after)?.after ?? {};
  return entries.filter(({ before = {} }) =>
    names.some(
      name => Object.hasOwn(before, name) && !attributeValuesEqual(ownMember(before, name), ownMember(written, name)),
    ),
  );
}

function itemsText([first, ...others]: readonly ItemHistoryEntry[]): string {
  if (!first) return 'an item';
  const { tableName } = parseTablePath(first.tablePath);
  const keys = new Set(others.map(({ key }) => keyFingerprint(key)));
  keys.delete(keyFingerprint(first.key));
  const more = keys.size > 0 ? ` and ${countOf(keys.size, 'other item')}` : '';
  return `${formatKeyText(first.key)}${more} in ${tableName}`;
}

/** Attributes whose values the write took away although the user never saw them. */
export function lostAttributes(write: ItemOperationResult, origin = originOfUndo(write)): string[] {
  if (!origin) return [];
  const { keyChange, result, operationType } = write;
  const { whole, unseen = [] } = origin;
  const item = withAttributesOf({}, origin.item, unseen);
  if (keyChange) {
    const [inTheWay, moved] = result?.oldItems?.map(({ Item }) => Item) ?? [];
    const written = pendingImageOf(write);
    return [...new Set([...lostFrom(inTheWay, {}, written), ...lostFrom(moved, item, written)])];
  }
  const replaced = result?.Attributes;
  if (operationType !== 'DELETE') return lostFrom(replaced, item, pendingImageOf(write, replaced));
  const names = lostFrom(replaced, { ...whole, ...item }, {});
  // Who deletes a row that has only some attributes does so without knowing the others.
  return whole ? names : names.filter(name => Object.hasOwn(item, name));
}

function lostFrom(replaced: Item | undefined, seen: Item, written: Item): string[] {
  if (!replaced) return [];
  return diffAttributes(replaced, seen)
    .map(({ attribute }) => attribute)
    .filter(name => !attributeValuesEqual(ownMember(replaced, name), ownMember(written, name)));
}

/** All that is known of an item that stands in the place of a deleted one, or whose change could not be computed. */
function originOfUndo({ params, undoOf }: ItemOperationResult): Origin | undefined {
  const key = 'Key' in params ? params.Key : {};
  return undoOf ? { item: key, whole: key } : undefined;
}

import type { ItemOperationResult } from '../../../../shared/protocol/tables';
import { countOf } from '../../../../shared/text/countOf';
import { parseTablePath } from '../../../../shared/text/tablePath';
import { attributeValuesEqual, type Item, keyFingerprint, ownMember } from '../../../../shared/values';
import { dismissToastWhen } from '../../../ui';
import { formatKeyText } from '../../history/entryTexts';
import { withoutUndone } from '../../history/useItemHistory';
import type { ItemHistoryEntry } from '../../types';
import { diffAttributes } from '../../updates/diffAttributes';
import { notifyLostAttributes } from '../notices/notifyLostAttributes';
import type { PendingContext } from '../PendingServices';
import { pendingImageOf } from '../pendingImageOf';
import { withAttributesOf } from '../planning/transferChanges';
import type { Origin } from '../planning/WritePlan';

export type UndoAll = (entries: readonly ItemHistoryEntry[]) => void;

/** A saved write that took values away which the user never saw. */
export interface Loss {
  entries: readonly ItemHistoryEntry[];
  /** Of the attributes. */
  names: readonly string[];
}

/** Tells of all losses together, as long as they can be taken back. They are all of saves, or all of undos. */
export function notifyLosses(
  { history }: Pick<PendingContext, 'history'>,
  told: readonly Loss[],
  undoAll: UndoAll,
): void {
  // Where somebody has removed an attribute, there was no value to lose.
  const losses = told.filter(loss => placesOf(loss).length > 0);
  if (losses.length === 0) return;
  const entries = losses.flatMap(loss => loss.entries).toReversed();
  const isUndo = entries.some(({ undoOf }) => undoOf);
  const id = notifyLostAttributes({ ...lossTexts(losses), isUndo }, () => undoAll(entries));
  // What was only dropped to make room can still be undone from here.
  const isCleared = () => history.getState().entries[entries[0]?.tablePath ?? ''] === undefined;
  dismissToastWhen(() => isCleared() || withoutUndone(entries, history.getState()).length === 0, id);
}

/** Names the attributes of one item. The others may have lost something else. */
function lossTexts(losses: readonly Loss[]): { names: readonly string[]; items: string } {
  const places = losses.flatMap(placesOf).toReversed();
  const [first, ...others] = new Map(places.map(place => [keyFingerprint(place.key), place])).values();
  const { key, tablePath, names } = first!;
  const areAlike = new Set(places.map(place => place.names.toSorted().join())).size === 1;
  const more = others.length > 0 ? ` and ${areAlike ? '' : 'values of '}${countOf(others.length, 'other item')}` : '';
  return { names, items: `${formatKeyText(key)}${more} in ${parseTablePath(tablePath).tableName}` };
}

/** An item that gets another key has two entries, and may have lost something at one of them only. */
function placesOf({ entries, names }: Loss) {
  const written = entries.find(({ after }) => after)?.after ?? {};
  const places = entries.map(({ key, tablePath, before = {} }) => {
    const isLost = (name: string) =>
      Object.hasOwn(before, name) && !attributeValuesEqual(ownMember(before, name), ownMember(written, name));
    return { key, tablePath, names: names.filter(isLost) };
  });
  return places.filter(place => place.names.length > 0);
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
  const names = lostFrom(replaced, { ...withAttributesOf({}, whole ?? {}, unseen), ...item }, {});
  // Who deletes a row that has only some attributes does so without knowing the others.
  return whole ? names : names.filter(name => Object.hasOwn(item, name));
}

/** Whether a deletion took away attributes that were not loaded. Nobody can tell which of them were new. */
export function hadMoreThanLoaded({ operationType, result }: ItemOperationResult, origin: Origin | undefined): boolean {
  if (operationType !== 'DELETE' || !origin || origin.whole) return false;
  return Object.keys(result?.Attributes ?? {}).some(name => !Object.hasOwn(origin.item, name));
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

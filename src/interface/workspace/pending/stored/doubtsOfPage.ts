import { attributeValuesEqual, type Item, keyFingerprint, keyOfItem, ownMember } from '../../../../shared/values';
import { ItemsByKey, keyAttributeNames, type TabRecord } from '../../../state/tabs';
import { asksForAllItems, rowSourceOf } from '../../rowSource';
import { diffAttributes } from '../../updates/diffAttributes';
import type { WrittenItem } from './writtenItems';

/** A state of an item that the page knows of. */
export interface Change extends WrittenItem {
  tablePath: string;
  /** When it was known. */
  at: number;
}

/** Where a page of items and the answers to writes do not agree. Each item is there with its last change. */
interface PageDoubts {
  /** Every item that the page may show wrongly, or not at all. */
  doubtful: Change[];
  /** Rows that look as they did before a change which was answered after the page was asked for. */
  outdated: Change[];
  /** New items that the page could not have, for the same reason. */
  missing: Change[];
}

/**
 * Compares the rows of a tab, which it has asked for at `start`, with changes of its table, the oldest first. With
 * `newRows`, only these are compared, and nothing is said of items that are missing.
 */
export function doubtsOfPage(
  tab: TabRecord,
  changes: readonly Change[],
  start: number,
  newRows?: readonly Item[],
): PageDoubts {
  const keyNames = keyAttributeNames(tab.schema);
  const histories = historiesOf(newRows ? changesOfRows(changes, newRows, keyNames) : changes, keyNames);
  const historyOfRow = new ItemsByKey(
    keyNames,
    Array.from(histories.values(), history => [history[0]!.key, history] as const),
  );
  const isLoaded = loadedNames(tab);
  const isLater = ({ at }: Change) => at >= start;
  const unlisted = new Set(histories.values());
  const unlike = new Set<Change>();
  const outdated = new Set<Change>();
  for (const row of newRows ?? tab.data?.Items ?? []) {
    const history = historyOfRow.get(row);
    const last = history?.at(-1);
    if (!history || !last) continue;
    unlisted.delete(history);
    // A row that has all that was changed is new enough, whatever others have done to the rest.
    const names = changedNames(history).filter(isLoaded);
    if (isSame(row, last.after, names)) continue;
    unlike.add(last);
    if (isLater(last) && history.some(({ before }) => isSame(row, before, names))) outdated.add(last);
  }
  const absent = newRows ? [] : Array.from(unlisted).filter(history => history.at(-1)?.after);
  const missing = absent.filter(history => history.some(change => !change.before && isLater(change)));
  const lastOf = (history: readonly Change[]) => history.at(-1)!;
  return {
    doubtful: [...unlike, ...(isWholeTable(tab) ? absent : missing).map(lastOf)],
    outdated: [...outdated],
    missing: missing.map(lastOf),
  };
}

/** Of thousands of saved changes hardly any is about one page. */
function changesOfRows(changes: readonly Change[], rows: readonly Item[], keyNames: readonly string[]): Change[] {
  const ofRows = ItemsByKey.of(keyNames, rows);
  return changes.filter(({ key }) => ofRows.get(key));
}

/** The changes of each item, by the fingerprint of its key. */
export function historiesOf(changes: readonly Change[], keyNames: readonly string[]): Map<string, Change[]> {
  const histories = new Map<string, Change[]>();
  for (const change of changes) {
    const key = keyFingerprint(keyOfItem(change.key, keyNames));
    const history = histories.get(key);
    if (history) history.push(change);
    else histories.set(key, [change]);
  }
  return histories;
}

/** Whether the rows should be all items of the table, so that each one that is missing needs an explanation. */
export function isWholeTable(tab: TabRecord): boolean {
  const { rowsRequest, isStreaming, lastEvaluatedKey } = tab;
  if (isStreaming || lastEvaluatedKey || !rowsRequest || rowsRequest.sql !== undefined) return false;
  return asksForAllItems(tab);
}

function changedNames(history: readonly Change[]): string[] {
  const changes = history.flatMap(({ before, after }) => diffAttributes(before, after));
  return [...new Set(changes.map(({ attribute }) => attribute))];
}

/** Tells which attributes the rows have as the items do. */
function loadedNames(tab: TabRecord): (name: string) => boolean {
  const { complete, partialAttributes } = rowSourceOf(tab);
  if (complete) return () => true;
  const names = new Set(tab.attributesList);
  return name => names.has(name) && !partialAttributes.includes(name);
}

function isSame(row: Item, item: Item | undefined, names: readonly string[]): boolean {
  return item !== undefined && names.every(name => attributeValuesEqual(ownMember(row, name), ownMember(item, name)));
}

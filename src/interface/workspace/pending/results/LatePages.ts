import type { ItemOperationResult } from '../../../../shared/protocol/tables';
import { parseTablePath } from '../../../../shared/text/tablePath';
import { type Item, keyFingerprint } from '../../../../shared/values';
import { ItemsByKey, keyAttributeNames, type StoredRecord, type TabRecord } from '../../../state/tabs';
import { keyOf } from '../../history/keyOf';
import { rowSourceOf } from '../../rowSource';
import { diffAttributes } from '../../updates/diffAttributes';
import type { PendingServices } from '../PendingServices';
import { pendingImageOf } from '../pendingImageOf';
import { showRecords } from './showStored';

/** DynamoDB reads are behind for a moment, and a slow line may bring a page long after it was read. */
const LATE_MS = 5_000;

/** What an answer tells of one item. */
interface WrittenItem {
  /** Has the key, and may be the whole item. */
  key: Item;
  /** Absent when the item is new. */
  before: Item | undefined;
  /** Absent when the item was deleted. */
  after: Item | undefined;
}

interface Change extends WrittenItem {
  tablePath: string;
  /** When the answer came. */
  at: number;
}

/** Notices pages that were read before a write and come after its answer: its change would seem to be lost. */
export class LatePages {
  /** The oldest first. */
  #changes: Change[] = [];
  /** Every page that arrives leaves new ones in its tab. */
  readonly #checked = new WeakSet<NonNullable<TabRecord['stats']>>();

  constructor(private readonly services: Pick<PendingServices, 'tabs'>) {}

  remember(answers: readonly ItemOperationResult[]): void {
    this.#forget();
    const at = Date.now();
    for (const answer of answers) {
      for (const change of changesOf(answer)) this.#changes.push({ ...change, tablePath: answer.tablePath, at });
    }
  }

  /** Must be called whenever tabs have changed. */
  check(): void {
    for (const tab of this.services.tabs.getState().tabs) {
      if (!tab.stats || this.#checked.has(tab.stats)) continue;
      this.#checked.add(tab.stats);
      this.#forget();
      const changes = this.#changes.filter(({ tablePath }) => tablePath === tab.tablePath);
      const records = changes.length > 0 ? outdatedRows(tab, changes) : [];
      if (records.length > 0) showRecords(this.services, tab.tablePath, records);
    }
  }

  #forget(): void {
    const limit = Date.now() - LATE_MS;
    const first = this.#changes.findIndex(({ at }) => at >= limit);
    if (first !== 0) this.#changes = first < 0 ? [] : this.#changes.slice(first);
  }
}

/** The rows that look just as they did before one of the changes, with what the last change has made of them. */
function outdatedRows(tab: TabRecord, changes: readonly Change[]): StoredRecord[] {
  if (!rowSourceOf(tab).complete) return [];
  const keyNames = keyAttributeNames(tab.schema);
  const changesOfItem = new Map<string, Change[]>();
  for (const change of changes) {
    const key = keyFingerprint(keyOf(change.key, keyNames));
    changesOfItem.set(key, [...(changesOfItem.get(key) ?? []), change]);
  }
  const changesOfRow = new ItemsByKey(
    keyNames,
    Array.from(changesOfItem.values(), list => [list[0]!.key, list] as const),
  );
  return Array.from(tab.data?.Items ?? []).flatMap((row): StoredRecord[] => {
    const list = changesOfRow.get(row);
    const last = list?.at(-1);
    if (!list || !last || isSame(row, last.after)) return [];
    return list.some(({ before }) => isSame(row, before)) ? [{ key: row, before: row, item: last.after }] : [];
  });
}

function isSame(row: Item, item: Item | undefined): boolean {
  return item !== undefined && diffAttributes(row, item).length === 0;
}

function changesOf(answer: ItemOperationResult): WrittenItem[] {
  const { error, operationType, result, tablePath, params } = answer;
  if (error) return [];
  if ('TransactItems' in params) {
    const { tableName } = parseTablePath(tablePath);
    return params.TransactItems.flatMap(({ Put, Delete }, index): WrittenItem[] => {
      const before = result?.oldItems?.[index]?.Item;
      if (Put?.TableName === tableName) return [{ key: Put.Item, before, after: Put.Item }];
      return Delete?.TableName === tableName ? [{ key: Delete.Key, before, after: undefined }] : [];
    });
  }
  const before = result?.Attributes;
  const key = 'Item' in params ? params.Item : params.Key;
  return [{ key, before, after: operationType === 'DELETE' ? undefined : pendingImageOf(answer, before) }];
}

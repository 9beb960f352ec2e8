import type { ItemOperationResult } from '../../../../shared/protocol/tables';
import { type Item, keyFingerprint, keyOfItem } from '../../../../shared/values';
import { findLoadedItems, keyAttributeNames, refetchLastQuery, type TabRecord } from '../../../state/tabs';
import type { ItemHistoryState } from '../../history/itemHistoryReducer';
import { asksForAllItems, rowSourceOf } from '../../rowSource';
import type { ItemHistoryEntry } from '../../types';
import type { PendingServices } from '../PendingServices';
import { type Change, doubtsOfPage, historiesOf } from './doubtsOfPage';
import { canBeReadAgain } from './LeftOutItems';
import { readStoredItems } from './readStoredItems';
import { showRecords, showRecordsIn } from './showStored';
import { writtenItemsOf } from './writtenItems';

/** For how long after a write DynamoDB may still answer with the old item; mostly it is less than a second. */
const LAG_MS = 30_000;

/** A read that took longer is not repeated unasked. */
const SHORT_READ_MS = 5_000;

/** What a tab has asked for last. */
interface Reading {
  requestKey: string | undefined;
  at: number;
  /** How many items of the tab have been compared. */
  compared: number;
}

/**
 * Notices pages that may have been read before a write and come after its answer: its change would seem to be lost.
 * Where such a page says something else than the answer did, the table is asked what it holds now.
 */
export class LatePages {
  /** The oldest first. */
  #changes: Change[] = [];
  /** Every page that arrives leaves new ones in its tab. */
  readonly #checked = new WeakSet<NonNullable<TabRecord['stats']>>();
  /** By the key of the tab. */
  #readings = new Map<string, Reading>();
  #learnedAt = Date.now();

  /** The keys of tabs whose rows may be older than what was saved, as long as nobody knows. */
  readonly #doubtful = new Set<string>();

  constructor(private readonly services: Pick<PendingServices, 'tabs' | 'channel'>) {}

  remember(answers: readonly ItemOperationResult[]): void {
    const at = performance.now();
    for (const answer of answers) {
      for (const change of writtenItemsOf(answer)) this.#changes.push({ ...change, tablePath: answer.tablePath, at });
    }
  }

  /** For changes that come into the history without having been queued. Must be called whenever it has changed. */
  learn({ entries }: ItemHistoryState): void {
    const since = this.#learnedAt;
    this.#learnedAt = Date.now();
    const at = performance.now();
    for (const ofTable of Object.values(entries)) {
      const end = ofTable.findIndex(entry => entry.at < since);
      const news = ofTable.slice(0, end < 0 ? undefined : end).filter(isWrittenElsewhere);
      for (const { tablePath, key, before, after } of news.toReversed()) {
        this.#changes.push({ tablePath, key, before, after, at });
      }
    }
  }

  /** Must be called whenever tabs have changed. */
  check(): void {
    const { tabs } = this.services.tabs.getState();
    this.#readings = new Map(tabs.map(tab => [tab.key, this.#readingOf(tab)]));
    for (const tab of tabs) {
      if (!tab.stats || tab.isDataLoading || this.#checked.has(tab.stats)) continue;
      this.#checked.add(tab.stats);
      const newRows = this.#newRowsOf(tab, tab.stats.items);
      this.#forget();
      if (this.#changes.length > 0 && rowSourceOf(tab).editable) this.#correct(tab, newRows);
    }
  }

  /** Whether the table is still asked about rows of the tab. */
  isInDoubt({ key }: TabRecord): boolean {
    return this.#doubtful.has(key);
  }

  #readingOf({ key, requestKey }: TabRecord): Reading {
    const known = this.#readings.get(key);
    return known && known.requestKey === requestKey ? known : { requestKey, at: performance.now(), compared: 0 };
  }

  /** Those that the latest page of a long read may have brought. At its beginning and its end, all are compared. */
  #newRowsOf(tab: TabRecord, count: number): readonly Item[] | undefined {
    const reading = this.#readingOf(tab);
    const { compared } = reading;
    reading.compared = count;
    const { Items: rows, addedItems = [] } = tab.data ?? {};
    if (!tab.isStreaming || compared === 0 || !rows) return undefined;
    // Items that came with a write stand first, and stay there when a page brings them again.
    return [...rows.slice(0, addedItems.length), ...rows.slice(Math.max(0, rows.length - (count - compared)))];
  }

  /** Keeps the changes that a page may contradict which is still to come. */
  #forget(): void {
    const running = this.services.tabs.getState().tabs.filter(tab => tab.isDataLoading || tab.isStreaming);
    const earliest = Math.min(performance.now(), ...running.map(tab => this.#readingOf(tab).at));
    this.#changes = this.#changes.filter(({ at }) => at + LAG_MS >= earliest);
  }

  #correct(tab: TabRecord, newRows: readonly Item[] | undefined): void {
    const start = this.#readingOf(tab).at;
    const changes = this.#changes.filter(({ tablePath, at }) => tablePath === tab.tablePath && at + LAG_MS >= start);
    const { doubtful, outdated, missing } = doubtsOfPage(tab, changes, start, newRows);
    // Most likely the changes are right: nobody needs to see the old values until the table has answered.
    const records = [...outdated.map(asStored), ...missing.map(asNew)];
    if (records.length > 0) showRecordsIn(this.services, tab, records);
    // Only the table can tell whether a new item belongs to what the user has asked for.
    const isRepeatable = !asksForAllItems(tab) && canBeReadAgain(tab) && performance.now() - start < SHORT_READ_MS;
    if (missing.length > 0 && isRepeatable && !tab.isStreaming) {
      refetchLastQuery(tab, this.services.tabs.dispatch, true);
    } else if (doubtful.length > 0) {
      void this.#askTable(tab, doubtful);
    }
  }

  async #askTable(tab: TabRecord, doubtful: readonly Change[]): Promise<void> {
    const { tablePath, schema } = tab;
    const at = performance.now();
    const keyNames = keyAttributeNames(schema);
    const keys = doubtful.map(({ key }) => keyOfItem(key, keyNames));
    this.#doubtful.add(tab.key);
    const items = await readStoredItems(this.services.channel, tablePath, keys);
    this.#doubtful.delete(tab.key);
    if (!items) return;
    const ofTable = this.#changes.filter(change => change.tablePath === tablePath);
    const histories = historiesOf(ofTable, keyNames);
    const news = keys.flatMap((key): Change[] => {
      const last = histories.get(keyFingerprint(key))?.at(-1);
      const isOvertaken = last !== undefined && last.at > at;
      return isOvertaken ? [] : [{ tablePath, key, before: last?.after, after: items.get(key), at }];
    });
    this.#changes.push(...news);
    showRecords(this.services, tablePath, news.map(asStored));
    this.#addAbsent(tab, news);
  }

  /** Shows items that are in the table after all, unless the tab has asked for something else since. */
  #addAbsent({ key, requestKey }: TabRecord, news: readonly Change[]): void {
    const tab = this.services.tabs.getState().tabs.find(each => each.key === key && each.requestKey === requestKey);
    if (!tab) return;
    const rows = findLoadedItems(
      tab,
      news.map(({ key }) => key),
    );
    const absent = news.filter(change => change.after && !rows.get(change.key));
    if (absent.length > 0) showRecordsIn(this.services, tab, absent.map(asNew));
  }
}

/** Whether it is a change with a known result that no answer to a queued write has told. */
function isWrittenElsewhere({ source, note, afterUnknown }: ItemHistoryEntry): boolean {
  return (source === 'bulk' || source === 'mcp') && note === undefined && !afterUnknown;
}

/** For rows that are there already. */
function asStored({ key, after }: Change) {
  return { key, before: after, item: after };
}

/** For rows that may be missing. */
function asNew({ key, after }: Change) {
  return { key, item: after };
}

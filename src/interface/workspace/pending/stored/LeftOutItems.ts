import type { ItemOperationResult } from '../../../../shared/protocol/tables';
import type { Item } from '../../../../shared/values';
import { findLoadedItems, getSelectedTab, refetchLastQuery, type TabRecord } from '../../../state/tabs';
import { asksForAllItems, rowSourceOf, rowsIdentity } from '../../rowSource';
import { diffAttributes } from '../../updates/diffAttributes';
import type { PendingServices } from '../PendingServices';
import { type WrittenItem, writtenItemsOf } from './writtenItems';

/** Rows that took longer to read, or cost more, are read again only by the user. */
const MAX_MS = 5_000;
const MAX_CAPACITY = 100;

/**
 * Reads rows again that may lack an item which was written, or still have one that has left them: only the table can tell
 * whether it belongs to what the user has asked for. Where nobody looks, that waits until somebody does.
 */
export class LeftOutItems {
  /** By the keys of the tabs to be read again, what these had asked for. */
  readonly #outdated = new Map<string, string | undefined>();

  constructor(private readonly tabs: PendingServices['tabs']) {}

  /** Takes answers to writes of one table. What the user has changed among the rows stays in sight there. */
  follow(answers: readonly ItemOperationResult[]): void {
    for (const tab of this.tabs.getState().tabs) {
      if (tab.tablePath !== answers[0]?.tablePath || this.#isOutdated(tab)) continue;
      if (!tab.data || !rowSourceOf(tab).editable) continue;
      const others = answers.filter(({ error, madeAmong }) => !error && madeAmong !== rowsIdentity(tab));
      const written = others.flatMap(writtenItemsOf);
      const decisive = written.filter(({ after }) => after).filter(decidesOn(tab));
      const mayBeGone = decisive.some(({ before }) => before) || others.some(({ keyChange }) => keyChange);
      const isAnyGone = mayBeGone && !asksForAllItems(tab);
      if (isAnyGone || lacksAny(tab, decisive)) this.#outdated.set(tab.key, tab.requestKey);
    }
    this.check();
  }

  /** Must be called whenever tabs have changed. */
  check(): void {
    const tab = getSelectedTab(this.tabs.getState());
    if (!tab || tab.isDataLoading || tab.isStreaming || !this.#outdated.has(tab.key)) return;
    const isMeant = this.#isOutdated(tab);
    this.#outdated.delete(tab.key);
    if (!isMeant || !canBeReadAgain(tab)) return;
    const { miliseconds = 0, consumedCapacity = 0 } = tab.stats ?? {};
    if (miliseconds <= MAX_MS && consumedCapacity <= MAX_CAPACITY) refetchLastQuery(tab, this.tabs.dispatch, true);
    else this.tabs.dispatch({ type: 'MARK_ROWS_OUTDATED', tabKey: tab.key });
  }

  #isOutdated({ key, requestKey }: TabRecord): boolean {
    return this.#outdated.has(key) && this.#outdated.get(key) === requestKey;
  }
}

/** Tells whether a write may have brought its item into what the tab has asked for, or out of it. */
function decidesOn(tab: TabRecord): (written: WrittenItem) => boolean {
  const condition = conditionOf(tab);
  const isForAll = asksForAllItems(tab);
  return ({ before, after }) =>
    before ? diffAttributes(before, after).some(({ attribute }) => condition.includes(attribute)) : !isForAll;
}

/** Whether the rows would be as many as before. */
export function canBeReadAgain({ isReadOn, error, stats }: TabRecord): boolean {
  return !isReadOn && !error && stats?.stopReason !== 'cancelled';
}

/** Has the name of every attribute that decides whether an item is among the rows. An index lacks items without its key. */
function conditionOf(tab: TabRecord): string {
  const { schema, rowsRequest: { sql, params } = {} } = tab;
  const { indexName } = rowSourceOf(tab);
  const indexes = [...(schema?.GlobalSecondaryIndexes ?? []), ...(schema?.LocalSecondaryIndexes ?? [])];
  const indexKey = indexes.find(({ IndexName }) => IndexName === indexName)?.KeySchema ?? [];
  const names = [...Object.values(params?.ExpressionAttributeNames ?? {}), ...indexKey.map(key => key.AttributeName)];
  return [sql, params?.FilterExpression, ...names].join(' ');
}

function lacksAny(tab: TabRecord, items: readonly { key: Item }[]): boolean {
  if (items.length === 0 || !tab.data?.Items) return false;
  const rows = findLoadedItems(
    tab,
    items.map(({ key }) => key),
  );
  return items.some(({ key }) => !rows.get(key));
}

import type { ItemOperation } from '../../../../shared/protocol/tables';
import type { Item } from '../../../../shared/values';
import { getSelectedTab, ItemsByKey, keyAttributeNames, type TabRecord } from '../../../state/tabs';
import type { PendingServices } from '../PendingServices';
import { changedKeys } from '../queuedWrites';
import { showRecordsIn } from './showStored';

/** Rows of items that somebody else has deleted. Each goes as soon as no change waits for it any more. */
export class GoneRows {
  /** By the keys of their tabs, as they were loaded: a row that is read again is another one. */
  readonly #rows = new Map<string, ReadonlySet<Item>>();

  constructor(private readonly services: Pick<PendingServices, 'tabs' | 'queue'>) {}

  /** Takes writes of one table that have found their items gone. */
  add(writes: readonly ItemOperation[]): void {
    const [first] = writes;
    for (const tab of this.services.tabs.getState().tabs) {
      if (tab.tablePath !== first?.tablePath) continue;
      const gone = itemsOf(writes, tab);
      const rows = Array.from(tab.data?.Items ?? []).filter(item => gone.get(item));
      this.#rows.set(tab.key, new Set([...(this.#rows.get(tab.key) ?? []), ...rows]));
    }
  }

  /** Must be called whenever the queue has changed. */
  check(): void {
    const { tabs, queue } = this.services;
    for (const [tabKey, rows] of this.#rows) {
      const tab = getSelectedTab(tabs.getState(), tabKey);
      const writes = queue.getState().enqueued.filter(write => write.tablePath === tab?.tablePath && !write.undoOf);
      const waiting = itemsOf(writes, tab);
      const rest = new Set([...rows].filter(item => waiting.get(item)));
      if (rest.size > 0) this.#rows.set(tabKey, rest);
      else this.#rows.delete(tabKey);
      if (!tab || rest.size === rows.size) continue;
      const removed = Array.from(tab.data?.Items ?? []).filter(item => rows.has(item) && !rest.has(item));
      const records = removed.map(key => ({ key }));
      showRecordsIn(this.services, tab, records);
    }
  }
}

function itemsOf(writes: readonly ItemOperation[], tab: TabRecord | undefined): ItemsByKey<Item> {
  return ItemsByKey.of(keyAttributeNames(tab?.schema), writes.flatMap(changedKeys));
}

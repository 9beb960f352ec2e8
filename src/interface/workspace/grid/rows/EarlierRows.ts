import type { TabRecord } from '../../../state/tabs';
import { wantedRowsOf } from './wantedRowsOf';

/**
 * Remembers what a tab has shown, for the time in which the same rows are read again page by page. Without it,
 * everything behind the first page would be gone for a moment, and with it the user's place.
 */
export class EarlierRows {
  #tab: TabRecord | undefined;
  #shown: TabRecord | undefined;
  /** The last tab that needed no earlier rows. */
  #complete: TabRecord | undefined;

  /** The tab with earlier rows in the places that the new ones do not reach yet. */
  fillUp(tab: TabRecord): TabRecord {
    if (tab !== this.#tab || !this.#shown) this.#shown = this.#fill(tab);
    this.#tab = tab;
    return this.#shown;
  }

  #fill(tab: TabRecord): TabRecord {
    const before = this.#complete;
    if (!before?.data?.Items || !tab.data?.Items || !isReadAgain(tab, before)) {
      this.#complete = tab;
      return tab;
    }
    const awaited = before.data.Items.slice(tab.data.Items.length);
    const known = this.#shown?.attributesList ?? [];
    const newNames = (tab.attributesList ?? []).filter(name => !known.includes(name));
    return {
      ...tab,
      data: awaited.length > 0 ? { ...tab.data, Items: tab.data.Items.slice().concat(awaited) } : tab.data,
      // Another list would draw every cell again.
      attributesList: newNames.length > 0 ? [...known, ...newNames] : known,
    };
  }
}

function isReadAgain(tab: TabRecord, before: TabRecord): boolean {
  const isFetching = tab.isDataLoading || tab.isStreaming;
  // Every read has a request of its own, which comes with its first page.
  return Boolean(isFetching) && tab.rowsRequest !== before.rowsRequest && wantedRowsOf(tab) === wantedRowsOf(before);
}

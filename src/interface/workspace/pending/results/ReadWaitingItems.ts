import type { Item } from '../../../../shared/values';
import { getSelectedTab } from '../../../state/tabs';
import { rowSourceOf } from '../../rowSource';
import { notifyRowless } from '../notices/notifyRowless';
import type { PendingContext } from '../PendingServices';
import type { LatePages } from '../stored/LatePages';
import { moveOntoStored } from '../stored/moveWaitingChanges';

/**
 * Moves changes that wait onto their items whenever these were read again: the user has seen what others have changed
 * there, and the next save must not fail because of it.
 */
export class ReadWaitingItems {
  /** The last read of each tab that has ended. */
  readonly #reads = new Map<string, string | undefined>();

  constructor(
    private readonly context: PendingContext,
    private readonly latePages: LatePages,
  ) {}

  check(): void {
    // What came into another tab is seen when the user goes there.
    const tab = getSelectedTab(this.context.tabs.getState());
    if (!tab || this.latePages.isInDoubt(tab)) return;
    const { key, tablePath, schema, requestKey, isDataLoading, isStreaming, data } = tab;
    if (isDataLoading || isStreaming || !data || this.#reads.get(key) === requestKey) return;
    this.#reads.set(key, requestKey);
    notifyRowless(this.context, tab);
    if (!schema || !rowSourceOf(tab).complete) return;
    const items = withKeys(data.Items ?? []);
    moveOntoStored(this.context, { tablePath, items });
  }
}

/** Thousands of rows are gone through only when something waits. */
function* withKeys(rows: Iterable<Item>): Generator<readonly [key: Item, stored: Item]> {
  for (const row of rows) yield [row, row];
}

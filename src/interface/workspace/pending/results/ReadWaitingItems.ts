import type { ItemOperation } from '../../../../shared/protocol/tables';
import { ItemsByKey, keyAttributeNames, type TabRecord } from '../../../state/tabs';
import { rowSourceOf } from '../../rowSource';
import { diffAttributes } from '../../updates/diffAttributes';
import type { PendingEdits } from '../createPendingEdits';
import type { PendingContext } from '../PendingServices';
import type { Rebase } from '../planning/planRebase';
import { changedKeys } from '../queuedWrites';

/**
 * Moves changes that wait onto their items whenever these were read again: the user has seen what others have changed
 * there, and the next save must not fail because of it. Where both have changed the same, the save asks.
 */
export class ReadWaitingItems {
  /** The last read of each tab that has ended. */
  readonly #reads = new Map<string, string | undefined>();

  constructor(
    private readonly context: PendingContext,
    private readonly edits: PendingEdits,
  ) {}

  check(): void {
    for (const tab of this.context.tabs.getState().tabs) {
      const { key, requestKey, isDataLoading, isStreaming, data } = tab;
      if (isDataLoading || isStreaming || !data || this.#reads.get(key) === requestKey) continue;
      this.#reads.set(key, requestKey);
      const rebases = this.#rebasesOnto(tab);
      if (rebases.length > 0) this.edits.rebase(tab.tablePath, rebases);
    }
  }

  #rebasesOnto(tab: TabRecord): Rebase[] {
    const { queue, origins, unanswered } = this.context;
    const isWaiting = ({ id, tablePath, isLoading }: ItemOperation) =>
      tablePath === tab.tablePath && !isLoading && origins.has(id) && !unanswered.has(id);
    const waiting = queue.getState().enqueued.filter(isWaiting);
    if (waiting.length === 0 || !tab.schema || !rowSourceOf(tab).complete) return [];
    const changes = new ItemsByKey(
      keyAttributeNames(tab.schema),
      waiting.flatMap(write => changedKeys(write).map(key => [key, write] as const)),
    );
    const rebases: Rebase[] = [];
    for (const stored of tab.data?.Items ?? []) {
      const write = changes.get(stored);
      if (!write || diffAttributes(origins.get(write.id), stored).length === 0) continue;
      if (write.operationType === 'DELETE') origins.set(write.id, stored);
      else rebases.push({ write, stored });
    }
    return rebases;
  }
}

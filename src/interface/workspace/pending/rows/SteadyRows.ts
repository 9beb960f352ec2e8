import type { ItemOperation } from '../../../../shared/protocol/tables';
import type { ItemOperationsState } from '../../../state/operations';
import type { ItemList, TabRecord } from '../../../state/tabs';
import { deletedSoFar } from './deletedSoFar';

interface StoredRows {
  tab: Pick<TabRecord, 'tablePath' | 'stats'>;
  items: ItemList;
  /** Another value for every order of the items. */
  order: unknown;
}

const NO_WRITES: readonly ItemOperation[] = [];

/**
 * Keeps deleted items in their places until the save that deletes them has ended: nobody can aim at rows that move all
 * the time. Whatever else happens to the rows is shown at once, and the deleted ones go then.
 */
export class SteadyRows {
  #rows: StoredRows | undefined;
  /** How many writes had succeeded when these rows were stored. */
  #completedCount = 0;

  /** Gives the items to show, and the deletions that some of them have behind them. */
  keep(rows: StoredRows, { enqueued, completed }: ItemOperationsState) {
    const news = completed.slice(this.#completedCount).filter(write => write.tablePath === rows.tab.tablePath);
    const deletions = news.length > 0 ? deletedSoFar({ enqueued, completed: news }, rows.tab.tablePath) : NO_WRITES;
    const known = this.#rows;
    if (known && deletions.length > 0 && deletions.length === news.length && isRest(rows, known, deletions.length)) {
      return { items: known.items, deletions };
    }
    this.#rows = rows;
    this.#completedCount = completed.length;
    return { items: rows.items, deletions: NO_WRITES };
  }
}

/** Whether the rows are the known ones without so many of them. */
function isRest({ tab, items, order }: StoredRows, known: StoredRows, deletedCount: number): boolean {
  const isSameRead = tab.tablePath === known.tab.tablePath && tab.stats === known.tab.stats;
  return isSameRead && order === known.order && items.length === known.items.length - deletedCount;
}

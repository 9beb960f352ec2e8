import type { ItemOperation } from '../../../../shared/protocol/tables';
import { type RowOrigin, rowSourceOf } from '../../rowSource';

const NO_WRITES: readonly ItemOperation[] = [];

/** The writes that show on the rows of a tab. Rows of another table may share a key without being the same item. */
export function writesOfRows(tab: RowOrigin, enqueued: readonly ItemOperation[]): readonly ItemOperation[] {
  const waiting = enqueued.filter(write => write.tablePath === tab.tablePath && !write.undoOf);
  return waiting.length > 0 && rowSourceOf(tab).editable ? waiting : NO_WRITES;
}

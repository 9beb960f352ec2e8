import type { ItemOperation } from '../../../../shared/protocol/tables';
import type { Item } from '../../../../shared/values';
import { type ItemAction, ItemsByKey, keyAttributeNames, type TabRecord } from '../../../state/tabs';
import { addedKeys } from '../queuedWrites';

/** A later page brings the items again that were added here before it was read. */
export function repeatedRows(tab: TabRecord, completed: readonly ItemOperation[], page: readonly Item[]): ItemAction[] {
  const { tablePath, key: tabKey } = tab;
  const added = completed.filter(write => write.tablePath === tablePath).flatMap(addedKeys);
  if (added.length === 0) return [];
  const known = new ItemsByKey(
    keyAttributeNames(tab.schema),
    added.map(key => [key, true]),
  );
  const keys = page.filter(row => known.get(row));
  return keys.length > 0 ? [{ type: 'DELETE_REPEATED_RECORDS', keys, tablePath, tabKey }] : [];
}

import type { ItemOperation } from '../../../../shared/protocol/tables';
import type { Item } from '../../../../shared/values';
import { type ItemAction, ItemsByKey, keyAttributeNames, type TabRecord } from '../../../state/tabs';
import { rowSourceOf } from '../../rowSource';
import { addedKeys } from '../queuedWrites';

/** A later page brings the items again that were added here before it was read. */
export function repeatedRows(tab: TabRecord, completed: readonly ItemOperation[], page: readonly Item[]): ItemAction[] {
  const added = completed.filter(write => write.tablePath === tab.tablePath).flatMap(addedKeys);
  if (added.length === 0) return [];
  const known = new ItemsByKey(
    keyAttributeNames(tab.schema),
    added.map(key => [key, true]),
  );
  return withoutRepeatedRows(
    tab,
    page.filter(row => known.get(row)),
  );
}

/** Leaves one row of each item. Rows of another table may share the key attributes without being the same item. */
export function withoutRepeatedRows(tab: TabRecord, keys: readonly Item[]): ItemAction[] {
  if (keys.length === 0 || !rowSourceOf(tab).editable) return [];
  return [{ type: 'DELETE_REPEATED_RECORDS', keys, tablePath: tab.tablePath, tabKey: tab.key }];
}

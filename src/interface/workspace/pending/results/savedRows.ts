import type { ItemOperation, ItemOperationResult } from '../../../../shared/protocol/tables';
import { type Item, keyFingerprint, normalizeItem } from '../../../../shared/values';
import { type ItemAction, type ItemPlace, ItemsByKey, keyAttributeNames, type TabRecord } from '../../../state/tabs';
import { keyOf } from '../../history/keyOf';
import { rowSourceOf } from '../../rowSource';
import { marksOfPage } from '../planning/marksOfPage';
import { addedKeys, keysOfWrite } from '../queuedWrites';
import { NO_MARKS, type RowChanges, rowActions } from '../rowMarks';

/** Shows the marked rows of a tab as the writes left them. */
export function savedRows(
  { tablePath, key: tabKey }: TabRecord,
  results: readonly ItemOperationResult[],
): ItemAction[] {
  const place: ItemPlace = { tablePath, tabKey };
  const moved = results.flatMap(({ keyChange }) => (keyChange ? [{ key: keyChange.newKey, data: NO_MARKS }] : []));
  const isGone = ({ operationType, keyChange }: ItemOperationResult) => operationType === 'DELETE' || keyChange;
  const gone = results.filter(isGone);
  const changed = results.filter(result => !isGone(result));
  const actions: ItemAction[] = [];
  if (moved.length > 0) actions.push({ type: 'CHANGE_RECORDS_BY_PK', records: moved, ...place });
  if (gone.length > 0) {
    actions.push({ type: 'DELETE_RECORDS_BY_OPERATION_ID', operationIds: gone.map(({ id }) => id), ...place });
  }
  if (changed.length > 0) {
    const operationIds = changed.map(({ id }) => id);
    actions.push({ type: 'EDIT_RECORDS_BY_OPERATION_ID', operationIds, updateData: NO_MARKS, ...place });
  }
  // The rows may have been fetched while the writes were on their way.
  const keys = results.flatMap(addedKeys);
  if (keys.length > 0) actions.push({ type: 'DELETE_REPEATED_RECORDS', keys, ...place });
  return actions;
}

/** Shows what writes have done to items whose rows have no marks of them. Other changes that wait stay marked. */
export function writtenRows(
  tab: TabRecord,
  results: readonly ItemOperationResult[],
  enqueued: readonly ItemOperation[],
): ItemAction[] {
  if (results.length === 0 || !tab.schema || !tab.data?.Items || !rowSourceOf(tab).editable) return [];
  const place: ItemPlace = { tablePath: tab.tablePath, tabKey: tab.key };
  const keyNames = keyAttributeNames(tab.schema);
  const stored = tab.data.Items.slice().filter(row => !row.__sorvanta__phantom);
  const rows = new ItemsByKey(
    keyNames,
    stored.map(row => [row, row]),
  );
  const changes: Required<RowChanges> = { removed: [], changed: [], added: [] };
  for (const result of latestOfEachItem(results, keyNames)) {
    if (result.operationType === 'DELETE') {
      const { id, params } = result;
      changes.removed.push(id);
      changes.changed.push({ key: params.Key, data: { ...NO_MARKS, __sorvanta__operationId: id } });
    } else if (result.operationType === 'PUT') {
      const item = normalizeItem(result.params.Item, { stripSorvantaMeta: true });
      const row = rows.get(item);
      if (row) changes.changed.push({ key: item, data: replacing(row, item) });
      else changes.added.push(item);
    }
  }
  const { removed, changed, added } = changes;
  return [
    ...rowActions(place, { changed, added }),
    ...(removed.length > 0
      ? [{ type: 'DELETE_RECORDS_BY_OPERATION_ID' as const, operationIds: removed, ...place }]
      : []),
    ...marksOfPage(tab, enqueued, { rows: added, isNewResult: false }),
  ];
}

/** Several changes of one item may have been taken back. */
function latestOfEachItem(results: readonly ItemOperationResult[], keyNames: readonly string[]): ItemOperationResult[] {
  const latest = new Map(
    results.flatMap(result => keysOfWrite(result).map(key => [keyFingerprint(keyOf(key, keyNames)), result])),
  );
  return [...latest.values()];
}

/** Takes away the attributes that only the old item has. */
function replacing(oldItem: Item, item: Item) {
  const removed = Object.keys(oldItem).filter(name => !name.startsWith('__sorvanta_') && !Object.hasOwn(item, name));
  return { ...Object.fromEntries(removed.map(name => [name, undefined])), ...item };
}

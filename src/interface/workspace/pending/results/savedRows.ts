import type { ItemOperation, ItemOperationResult } from '../../../../shared/protocol/tables';
import { type Item, normalizeItem } from '../../../../shared/values';
import { hasKey, type ItemAction, type ItemPlace, keyAttributeNames, type TabRecord } from '../../../state/tabs';
import { keyOf } from '../../history/keyOf';
import { rowSourceOf } from '../../rowSource';
import { marksOfPage } from '../planning/marksOfPage';
import { addedKeys } from '../queuedWrites';
import { NO_MARKS } from '../rowMarks';

/** Shows the rows of a tab as the writes left them. */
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

/** Shows the item that an undo has put back, or that it is gone again. Changes that wait for a save stay marked. */
export function restoredRow(
  tab: TabRecord,
  result: ItemOperationResult,
  enqueued: readonly ItemOperation[],
): ItemAction[] {
  if (!tab.schema || !tab.data?.Items || !rowSourceOf(tab).editable) return [];
  const place: ItemPlace = { tablePath: tab.tablePath, tabKey: tab.key };
  const keyNames = keyAttributeNames(tab.schema);
  const [partitionKey = '', sortKey = ''] = keyNames;

  if (result.operationType === 'DELETE') {
    const { id, params } = result;
    const data = { ...NO_MARKS, __sorvanta__deleted: true, __sorvanta__operationId: id };
    return [
      { type: 'CHANGE_RECORDS_BY_PK', records: [{ key: params.Key, data }], ...place },
      { type: 'DELETE_RECORDS_BY_OPERATION_ID', operationIds: [id], ...place },
    ];
  }
  if (result.operationType !== 'PUT') return [];
  const item = normalizeItem(result.params.Item, { stripSorvantaMeta: true });
  const isSame = hasKey(tab.schema, item[partitionKey], item[sortKey]);
  const row = [...tab.data.Items].find(candidate => !candidate.__sorvanta__phantom && isSame(candidate));
  if (!row) {
    const marks = marksOfPage(tab, enqueued, { rows: [item], isNewResult: false });
    return [{ type: 'ADD_PHANTOM_RECORD', item, ...place }, ...marks];
  }
  return [
    { type: 'CHANGE_RECORDS_BY_PK', records: [{ key: keyOf(row, keyNames), data: replacing(row, item) }], ...place },
  ];
}

/** Takes away the attributes that only the old item has. */
function replacing(oldItem: Item, item: Item) {
  const removed = Object.keys(oldItem).filter(name => !name.startsWith('__sorvanta_') && !Object.hasOwn(item, name));
  return { ...Object.fromEntries(removed.map(name => [name, undefined])), ...item };
}

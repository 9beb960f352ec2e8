import type { ItemOperation, ItemOperationResult } from '../../../../shared/protocol/tables';
import { keyFingerprint, normalizeItem } from '../../../../shared/values';
import {
  type ItemAction,
  type ItemPlace,
  keyAttributeNames,
  type StoredRecord,
  type TabRecord,
} from '../../../state/tabs';
import { keyOf } from '../../history/keyOf';
import { rowSourceOf } from '../../rowSource';
import { marksOfPage } from '../planning/marksOfPage';
import { addedKeys, keysOfWrite } from '../queuedWrites';
import { NO_MARKS } from '../rowMarks';
import { withoutRepeatedRows } from './repeatedRows';

/** Shows the marked rows of a tab as the writes left them. */
export function savedRows(tab: TabRecord, results: readonly ItemOperationResult[]): ItemAction[] {
  const place: ItemPlace = { tablePath: tab.tablePath, tabKey: tab.key };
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
  return [...actions, ...withoutRepeatedRows(tab, results.flatMap(addedKeys))];
}

/** Shows what writes have done to items whose rows have no marks of them. Other changes that wait stay marked. */
export function writtenRows(
  tab: TabRecord,
  results: readonly ItemOperationResult[],
  enqueued: readonly ItemOperation[],
): ItemAction[] {
  const records = latestOfEachItem(results, keyAttributeNames(tab.schema)).flatMap(storedRecord);
  if (records.length === 0 || !tab.schema || !rowSourceOf(tab).editable) return [];
  const rows = records.flatMap(({ item }) => (item ? [item] : []));
  return [
    { type: 'SHOW_STORED_RECORDS', records, tablePath: tab.tablePath, tabKey: tab.key },
    ...marksOfPage(tab, enqueued, { rows, isNewResult: false }),
  ];
}

/** What the table holds after the write, where the write itself says it. */
function storedRecord({ operationType, params }: ItemOperationResult): StoredRecord[] {
  if (operationType === 'DELETE') return [{ key: params.Key }];
  if (operationType !== 'PUT') return [];
  const item = normalizeItem(params.Item, { stripSorvantaMeta: true });
  return [{ key: item, item }];
}

/** Several changes of one item may have been taken back. */
function latestOfEachItem(results: readonly ItemOperationResult[], keyNames: readonly string[]): ItemOperationResult[] {
  const latest = new Map(
    results.flatMap(result => keysOfWrite(result).map(key => [keyFingerprint(keyOf(key, keyNames)), result])),
  );
  return [...latest.values()];
}

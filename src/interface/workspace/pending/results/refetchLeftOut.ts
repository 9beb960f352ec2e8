import type { ItemOperationResult } from '../../../../shared/protocol/tables';
import type { Item } from '../../../../shared/values';
import { ItemsByKey, keyAttributeNames, refetchLastQuery, type TabRecord } from '../../../state/tabs';
import { asksForAllItems, rowSourceOf } from '../../rowSource';
import { diffAttributes } from '../../updates/diffAttributes';
import type { PendingServices } from '../PendingServices';
import { writtenItemsOf } from './writtenItems';

/**
 * Reads rows of a table again that may lack an item whose change was undone: only the table can tell whether it belongs
 * to what the user has asked for.
 */
export function refetchLeftOut(
  { tabs }: Pick<PendingServices, 'tabs'>,
  tablePath: string,
  answers: readonly ItemOperationResult[],
): void {
  const isEdit = ({ operationType }: ItemOperationResult) => operationType === 'UPDATE';
  const edited = answers.filter(isEdit).flatMap(writtenItemsOf);
  const restored = answers.filter(answer => !isEdit(answer)).flatMap(writtenItemsOf);
  const changes = edited.map(({ key, before, after }) => ({
    key,
    names: diffAttributes(before, after).map(({ attribute }) => attribute),
  }));
  const { selectedTabKey } = tabs.getState();
  for (const tab of tabs.getState().tabs) {
    if (tab.tablePath !== tablePath || !canBeReadAgain(tab)) continue;
    const condition = conditionOf(tab);
    const decisive = changes.filter(({ names }) => names.some(name => condition.includes(name)));
    // Where nobody looks, it can wait.
    const isAwaited = tab.key === selectedTabKey && !asksForAllItems(tab);
    const returned = isAwaited ? restored.filter(({ after }) => after) : [];
    if (lacksAny(tab, [...decisive, ...returned])) refetchLastQuery(tab, tabs.dispatch, true);
  }
}

/** Whether the rows would be as many as before. */
export function canBeReadAgain({ isReadOn, error, stats }: TabRecord): boolean {
  return !isReadOn && !error && stats?.stopReason !== 'cancelled';
}

/** Has the name of every attribute that decides whether an item is among the rows. An index lacks items without its key. */
function conditionOf(tab: TabRecord): string {
  const { schema, rowsRequest: { sql, params } = {} } = tab;
  const { indexName } = rowSourceOf(tab);
  const indexes = [...(schema?.GlobalSecondaryIndexes ?? []), ...(schema?.LocalSecondaryIndexes ?? [])];
  const indexKey = indexes.find(({ IndexName }) => IndexName === indexName)?.KeySchema ?? [];
  const names = [...Object.values(params?.ExpressionAttributeNames ?? {}), ...indexKey.map(key => key.AttributeName)];
  return [sql, params?.FilterExpression, ...names].join(' ');
}

function lacksAny(tab: TabRecord, items: readonly { key: Item }[]): boolean {
  if (items.length === 0 || !tab.data?.Items || !rowSourceOf(tab).editable) return false;
  const rows = new ItemsByKey(
    keyAttributeNames(tab.schema),
    Array.from(tab.data.Items, item => [item, true] as const),
  );
  return items.some(({ key }) => !rows.get(key));
}

import { useMemo, useState } from 'react';
import type { Item } from '../../../shared/values';
import { getSelectedTab, ItemsByKey, keyAttributeNames, type TabRecord, TabsContext } from '../../state/tabs';
import { useStoreSelector } from '../../utils/createReducerContext';
import type { NewHistoryEntry } from '../history/itemHistoryReducer';
import type { BuiltExpression } from './buildBulkUpdateExpression';
import { previewBulkEdit } from './previewBulkEdit';
import type { BulkScope } from './useBulkTarget';

const PREVIEWED_ROWS = 5;

/** What the edit would do to the first rows, as they are after the edits that this dialog has made. */
export function useBulkPreview(
  tab: TabRecord,
  scope: BulkScope,
  items: readonly Item[],
  { request, problems }: BuiltExpression,
) {
  const current = useStoreSelector(TabsContext, state => getSelectedTab(state, tab.key));
  const { data } = current?.tablePath === tab.tablePath ? current : tab;
  const [chosenRows, setChosenRows] = useState(() => items.slice(0, PREVIEWED_ROWS));
  const keyNames = keyAttributeNames(tab.schema);
  const rows = useMemo(
    () => (scope === 'selected' ? chosenRows : (data?.Items?.slice(0, PREVIEWED_ROWS) ?? [])),
    [scope, chosenRows, data],
  );
  const isReady = problems.length === 0 && request.UpdateExpression !== '';

  function follow(entries: readonly NewHistoryEntry[]): void {
    const images = new ItemsByKey(
      keyNames,
      entries.flatMap(({ key, after }) => (after ? [[key, after] as const] : [])),
    );
    setChosenRows(rows => rows.map(row => images.get(row) ?? row));
  }
  return { rows: isReady ? previewBulkEdit(rows, request, keyNames) : [], follow };
}

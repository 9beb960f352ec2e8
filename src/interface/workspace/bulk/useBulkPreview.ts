/*
 * Picks up to five rows and previews the edit on them. Items left over from an earlier run come
 * first; otherwise the rows are the chosen ones or the first loaded ones, depending on the scope.
 * While a run goes on, follow puts the written images into the chosen rows, and finish then drops
 * those that no longer qualify. It also remembers the first loaded row, which tells whether the
 * table has been read again since.
 */
import { useContext, useMemo, useState } from 'react';
import type { Item } from '../../../shared/values';
import { type ItemList, ItemsByKey, keyAttributeNames, type TabRecord, TabsContext } from '../../state/tabs';
import type { NewHistoryEntry } from '../history/itemHistoryReducer';
import { rowSourceOf } from '../rowSource';
import { latestOf, loadedRowsOf } from '../useLoadedRows';
import type { BuiltExpression } from './buildBulkUpdateExpression';
import { previewBulkEdit } from './previewBulkEdit';
import type { BulkOutcome } from './runBulkUpdate';
import type { BulkScope } from './useBulkTarget';
import type { RestOfEdit } from './useRestOfEdit';

const PREVIEWED_ROWS = 5;

interface PreviewOptions {
  tab: TabRecord;
  scope: BulkScope;
  items: readonly Item[];
  loadedRows: ItemList;
  expression: BuiltExpression;
  rest: RestOfEdit;
}

/** What the edit would do to the first rows, as they are after the edits that this dialog has made. */
export function useBulkPreview({ tab, scope, items, loadedRows, expression, rest }: PreviewOptions) {
  const tabs = useContext(TabsContext.storeContext);
  // Taken once, when the dialog mounts; later changes of items do not alter the choice.
  const [chosenRows, setChosenRows] = useState(() => items.slice(0, PREVIEWED_ROWS));
  /** The first loaded row when an edit ended. As long as it is there, the rows are those from before the edit. */
  const [oldRow, setOldRow] = useState<Item>();
  const keyNames = useMemo(() => keyAttributeNames(tab.schema), [tab.schema]);
  const isSelection = scope === 'selected';
  const rows = useMemo(() => {
    if (rest.keys) {
      // The rows were read again since; the chosen ones may have left them.
      const now = rowsWithKeys(loadedRows, rest.keys, keyNames);
      // When none of the left items is among the loaded rows, the ones handed to the dialog serve
      // instead.
      return now.length > 0 ? now : rowsWithKeys(items, rest.keys, keyNames);
    }
    if (rest.isInDoubt) return [];
    // Compares by identity: a reload that brings new row objects ends this state even if their
    // values are equal. Before the first run oldRow is undefined and nothing counts as old.
    const areOld = oldRow !== undefined && loadedRows.at(0) === oldRow;
    // Old loaded rows lack the edit just made, so previewing on them would show it as still to
    // come.
    if (!isSelection) return areOld ? [] : loadedRows.slice(0, PREVIEWED_ROWS);
    // These have been kept current by follow, unlike the loaded rows, so they must not be replaced
    // by those yet.
    if (areOld) return chosenRows;
    return latestOf(chosenRows, loadedRows, tab.schema);
  }, [rest.keys, rest.isInDoubt, isSelection, items, loadedRows, keyNames, tab.schema, chosenRows, oldRow]);
  const { request, problems } = expression;
  const isReady = problems.length === 0 && request.UpdateExpression !== '';

  function follow(entries: readonly NewHistoryEntry[]): void {
    const images = new ItemsByKey(
      keyNames,
      entries.flatMap(({ key, after }) => (after ? [[key, after] as const] : [])),
    );
    // Rows without a new image stay as they are. The updater form matters, as several batches may
    // arrive before the next render.
    setChosenRows(rows => rows.map(row => images.get(row) ?? row));
  }
  function finish({ failures }: BulkOutcome): void {
    // Read from the store now, because loadedRows belongs to the render that created this function
    // and a run may outlast it.
    setOldRow(loadedRowsOf(tab, tabs.getState()).at(0));
    // Drops just the rows whose condition failed; those that failed for another reason stay in the
    // preview.
    const gone = new ItemsByKey(
      keyNames,
      failures.flatMap(({ key, conditionFailed }) => (conditionFailed ? [[key, true] as const] : [])),
    );
    setChosenRows(rows => rows.filter(row => !gone.get(row)));
  }

  const { partialAttributes } = rowSourceOf(tab);
  return { rows: isReady ? previewBulkEdit(rows, request, { keyNames, partialAttributes }) : [], follow, finish };
}

/** The first of them. */
function rowsWithKeys(rows: ItemList, keys: readonly Item[], keyNames: readonly string[]): Item[] {
  // The result follows the order of the rows, not that of the keys.
  const wanted = ItemsByKey.of(keyNames, keys);
  const found: Item[] = [];
  for (const row of rows) {
    if (wanted.get(row)) found.push(row);
    if (found.length === PREVIEWED_ROWS) break;
  }
  return found;
}

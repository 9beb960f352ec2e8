import { useContext, useEffect, useMemo, useRef } from 'react';
import type { Item } from '../../../shared/values';
import { notifyWarning, withdrawNotice } from '../../state/Notifications';
import { ItemOperationsContext, type ItemOperationsState } from '../../state/operations';
import type { TabRecord } from '../../state/tabs';
import { ContextMenu, DataGrid, type GridHandle, type GridSort } from '../../ui';
import { useSameList } from '../../utils/useSameList';
import { hasMoreItems } from '../data/hasMoreItems';
import type { EditItem } from '../data/useEditedItem';
import { keysOfWrite } from '../pending/queuedWrites';
import type { ShownRows } from '../pending/rows/ShownRows';
import { tableIndexes } from '../query/request/tableIndexes';
import { rowSourceOf } from '../rowSource';
import type { RowSource, UpdatesManager } from '../types';
import { JsonColumnsBar } from './columns/JsonColumnsBar';
import { useItemColumns } from './columns/useItemColumns';
import { useJsonColumns } from './columns/useJsonColumns';
import { useValueFilters } from './filter/useValueFilters';
import type { ItemMenuActions } from './menu/itemMenu';
import { useItemMenu } from './menu/useItemMenu';
import { ReadOnlyNote, TerminalNote } from './ReadOnlyNote';
import { rowLook } from './rowLook';
import type { RowIdentities } from './rows/useRowIdentities';
import type { RowSelection } from './rows/useRowSelection';
import { useCellEditing } from './useCellEditing';
import { useGridGestures } from './useGridGestures';
import { useInspection } from './useInspection';
import { useItemActions } from './useItemActions';
import { useRefetch } from './useRefetch';
import { useStartOfRows } from './useStartOfRows';

export interface DataTableProps {
  tab: TabRecord;
  /** The rows to show, in their order. */
  dataSorted: ShownRows;
  identities: RowIdentities;
  /** Of all attributes that the rows have. */
  attributeNames: readonly string[];
  selection: RowSelection;
  excludedAttributes: readonly string[];
  sortingOrder: GridSort | undefined;
  setSortingOrder: (order: GridSort | undefined) => void;
  updatesManager: UpdatesManager;
  /** The rows are the output of the terminal and cannot be edited. */
  isTerminalVisible?: boolean;
  /** Opens the item editor. */
  onEdit: EditItem;
  /** Absent where the program has no windows of its own. */
  onEditInNewWindow: EditItem | undefined;
  /** Told when the editor of a cell opens and closes. */
  onCellEditing: (isOpen: boolean) => void;
  /** What the owner does with chosen rows, or with the one that the menu is opened on. Each has its entry there. */
  menuActionsFor: (chosenRows: readonly Item[], row: Item) => ItemMenuActions;
}

const SORT_HINT = 'changed and new rows keep their places until you refresh or sort again';
const TEXT_LOST =
  'This text went nowhere, since no cell was open. Press Enter or click a cell first, then type or paste. Lists, maps and sets open in the item editor only.';
const TEXT_LOST_TO_SCRIPT = 'This text went nowhere: no cell can be edited while the terminal is open.';

/** The items of a tab: to read, select, edit and act on. */
export function DataTable(props: DataTableProps) {
  const { tab, dataSorted: rows, selection, identities, attributeNames, isTerminalVisible = false } = props;
  const grid = useRef<GridHandle>(null);
  const source = useMemo(() => rowSourceOf(tab), [tab]);
  const { editable, complete, partialAttributes, reason: whyReadOnly } = source;
  // Whoever was told it may have changed the query since.
  useEffect(() => (whyReadOnly ? () => withdrawNotice('warning', whyReadOnly) : undefined), [whyReadOnly]);
  const jsonColumns = useJsonColumns(tab.tablePath);
  useStartOfRows(tab, () => {
    grid.current?.showFirstRow();
    // It may be among the new rows too, but out of sight, and the keyboard would delete it.
    selection.setSelectedRows([]);
  });
  const columns = useItemColumns({
    schema: tab.schema,
    attributeNames,
    excludedAttributes: props.excludedAttributes,
    jsonPaths: jsonColumns.paths,
    areItemsWhole: complete || isTerminalVisible,
    // These are made anew with every page, and the columns must not be.
    partialAttributes: useSameList(partialAttributes),
    missingAttributes: useSameList(isTerminalVisible ? [] : missingAttributes(tab, source, attributeNames)),
    isEditable: editable && !isTerminalVisible,
  });
  const selectedRows = useMemo(() => new Set(selection.selectedRows), [selection.selectedRows]);

  const items = useItemActions({ ...props, rows, whyReadOnly });
  const { deleteSelected } = items;
  const cells = useCellEditing({
    ...props,
    rows,
    columns,
    grid,
    whyReadOnly,
    deleteSelected,
    onOpenChange: props.onCellEditing,
  });
  const filters = useValueFilters(tab);
  const inspection = useInspection({
    isPartial: !isTerminalVisible && !complete,
    partialAttributes: isTerminalVisible ? [] : partialAttributes,
    isChanged: row => rows.changeOf(row) !== undefined,
    onFilter: filters.addFilterFromValue,
    onAddColumn: jsonColumns.add,
  });
  const { refetchAll: refresh } = useRefetch(tab);
  const operations = useContext(ItemOperationsContext.storeContext);

  const gestures = useGridGestures({
    rows,
    columns,
    selection,
    editCell: cells.edit,
    explorePaths: inspection.explorePaths,
    copy: items.copy,
    // The terminal's rows are no items of the table.
    editRow: row => !isTerminalVisible && items.edit(row),
    deleteSelected: () => !isTerminalVisible && items.deleteSelected(),
  });
  const menu = useItemMenu({
    rows,
    identities,
    columns,
    filters,
    selection,
    actionsFor: target => ({
      ...items.menuActionsFor(target),
      explorePaths: () => inspection.explorePaths(target.row),
      compareSelected: () => inspection.compare(target.chosenRows),
      refresh,
      ...props.menuActionsFor(target.chosenRows, target.row),
    }),
  });

  return (
    <>
      {isTerminalVisible ? <TerminalNote /> : whyReadOnly && <ReadOnlyNote>{whyReadOnly}</ReadOnlyNote>}
      {jsonColumns.paths.length > 0 && <JsonColumnsBar paths={jsonColumns.paths} onRemove={jsonColumns.remove} />}
      <ContextMenu
        aria-label="Item actions"
        items={menu.entries}
        isDisabled={isTerminalVisible}
        onOpenChange={menu.onOpenChange}
      >
        <DataGrid
          ref={grid}
          aria-label={`Items of ${tab.title}`}
          columns={columns}
          rows={rows}
          rowKeys={identities}
          isRowRemoved={rowKey => wasDeleted(operations.getState(), identities.of, rowKey)}
          selectedRows={selectedRows}
          rowClassName={row => rowLook(rows.changeOf(row))}
          sort={props.sortingOrder}
          sortHint={isTerminalVisible ? undefined : SORT_HINT}
          onSortChange={order => {
            props.setSortingOrder(order);
            // The keyboard goes to the first row, and would delete the one where it was before.
            if (selection.selectedRows.length === 1) selection.setSelectedRows([]);
          }}
          onContextMenu={menu.openAt}
          popup={cells.popup}
          onTextLost={() => notifyWarning(isTerminalVisible ? TEXT_LOST_TO_SCRIPT : (whyReadOnly ?? TEXT_LOST))}
          emptyText={tab.isDataLoading || tab.isStreaming ? undefined : emptyTextOf(tab, isTerminalVisible)}
          {...gestures}
          onKeyDown={(event, active) => {
            cells.passOn(event, active);
            if (!event.defaultPrevented) gestures.onKeyDown(event, active);
          }}
        />
      </ContextMenu>
      {inspection.dialog}
    </>
  );
}

/** Those of the names that were not asked for: what is known of them has been written since. */
function missingAttributes(tab: TabRecord, source: RowSource, names: readonly string[]): readonly string[] {
  if (source.complete) return [];
  const index = tableIndexes(tab).find(({ IndexName }) => IndexName === source.indexName);
  const loaded = source.attributes ?? index?.attributes;
  return loaded ? names.filter(name => !loaded.includes(name)) : [];
}

/** Whether the user has deleted the item, and not brought it back. Who has changed it may still mean this item. */
function wasDeleted({ completed }: ItemOperationsState, identify: RowIdentities['of'], identity: string): boolean {
  const last = completed.findLast(write => keysOfWrite(write).some(key => identify(key) === identity));
  return last?.operationType === 'DELETE' && !last.keyChange;
}

/** The user may have deleted all that was read so far. */
function emptyTextOf(tab: TabRecord, isTerminalVisible: boolean): string {
  if (isTerminalVisible && tab.data?.Items?.length) return 'The script returned no rows';
  if (tab.rowsRequest?.params?.Select === 'COUNT') return 'Items were only counted';
  if (hasMoreItems(tab)) return 'No items here, but there may be more to read';
  return tab.stats?.items ? 'No rows are left. Search again to see what is there now.' : 'No items found';
}

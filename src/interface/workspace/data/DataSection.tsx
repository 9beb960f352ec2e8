import { useState } from 'react';
import { platform } from '../../platform';
import { type ItemList, keyAttributeNames, type TabRecord } from '../../state/tabs';
import { Spinner } from '../../ui';
import { ItemEditor } from '../editor/ItemEditor';
import { FilterBar } from '../filters/FilterBar';
import { DataTable } from '../grid/DataTable';
import { newItemText } from '../grid/menu/newItemText';
import { EarlierRows } from '../grid/rows/EarlierRows';
import { RowSorter } from '../grid/rows/RowSorter';
import { useColumnSorting } from '../grid/rows/useColumnSorting';
import { useRowIdentities } from '../grid/rows/useRowIdentities';
import { useRowSelection } from '../grid/rows/useRowSelection';
import { ItemHistoryModal } from '../history/ItemHistoryModal';
import type { UpdatesManager } from '../types';
import { codegenEntries } from './codegen/codegenEntries';
import { DataFooter } from './footer/DataFooter';
import { openEditorWindow, useEditedItem } from './useEditedItem';
import { usePartiqlHistory } from './usePartiqlHistory';
import { useRowExports } from './useRowExports';

export interface DataSectionProps {
  tab: TabRecord;
  /** Whether the user sees the section; it lives on behind other tabs and screens. */
  isShown: boolean;
  updatesManager: UpdatesManager;
  isFilteringUIVisible: boolean;
}

const NO_NAMES: string[] = [];
const NO_ROWS: ItemList = [];

/** The body of a tab that shows a table: its filters, its items and what can be done with them. */
export function DataSection({ tab, isShown, updatesManager, isFilteringUIVisible }: DataSectionProps) {
  const { schema, tablePath } = tab;
  const { sortingOrder, setSortingOrder, sorting } = useColumnSorting();
  const [sorter] = useState(() => new RowSorter());
  const [earlierRows] = useState(() => new EarlierRows());
  const shownTab = earlierRows.fillUp(tab);
  const rows = sorter.sort(shownTab.data?.Items ?? NO_ROWS, sorting);
  const selection = useRowSelection(useRowIdentities(tab, rows), tab.isDataLoading || tab.isStreaming);
  const editor = useEditedItem();
  const [isCellEdited, setCellEdited] = useState(false);
  const [isHistoryOpen, setHistoryOpen] = useState(false);
  const exports = useRowExports(tab, rows, selection.selectedRows);
  usePartiqlHistory(tab);

  return (
    <>
      <div hidden={!isFilteringUIVisible}>
        <FilterBar tab={tab} isShown={isShown && isFilteringUIVisible} />
      </div>
      {tab.data?.Items ? (
        <DataTable
          key={tablePath}
          tab={shownTab}
          dataSorted={rows}
          isAwaiting={rows => earlierRows.isAwaiting(rows)}
          selection={selection}
          excludedAttributes={tab.excludedColumns ?? NO_NAMES}
          sortingOrder={sortingOrder}
          setSortingOrder={setSortingOrder}
          updatesManager={updatesManager}
          onEdit={editor.open}
          onEditInNewWindow={platform.kind === 'desktop' ? text => openEditorWindow(tab, text) : undefined}
          onCellEditing={setCellEdited}
          menuActionsFor={rows => ({ ...exports.actionsFor(rows), codegen: codegenEntries(rows) })}
        />
      ) : (
        <div className="flex min-h-0 flex-1 items-center justify-center text-soft">
          {tab.isDataLoading ? <Spinner label="Fetching data..." /> : 'Nothing here yet, run a query to see data'}
        </div>
      )}
      <DataFooter
        tab={tab}
        isEditing={editor.isOpen || isCellEdited}
        onAddRow={() => editor.open(newItemText(keyAttributeNames(schema)), true)}
        onHistory={() => setHistoryOpen(true)}
        exports={exports.entries}
      />
      <ItemEditor
        isVisible={editor.isOpen}
        isAddingNewItem={editor.isAdding}
        data={editor.text}
        keySchema={schema?.KeySchema}
        attributeDefinitions={schema?.AttributeDefinitions}
        onClose={editor.close}
        onSave={(item, original) => {
          if (updatesManager.enqueue(tablePath, 'PUT', item, true, original, 'editor')) editor.close();
        }}
      />
      <ItemHistoryModal
        isVisible={isHistoryOpen}
        onClose={() => setHistoryOpen(false)}
        tab={tab}
        updatesManager={updatesManager}
      />
    </>
  );
}

/*
 * Lays out the body of a table's tab: filters, optional terminal, grid, footer, item editor and
 * history dialog. The grid shows the table's own items until an open terminal has output, which
 * then takes their place together with its selection, and the row exports follow the same choice.
 * The filter bar and the item area are hidden instead of removed, so their state outlasts a switch
 * to the details. New and edited items pass through one editor, and its save is handed to the
 * updates manager, which decides whether the editor may close.
 */
import { type ReactNode, useCallback, useState } from 'react';
import type { Item } from '../../../shared/values';
import { platform } from '../../platform';
import type { TabRecord } from '../../state/tabs';
import { type MenuEntry, PanelBoundary, Spinner } from '../../ui';
import { ItemEditor } from '../editor/ItemEditor';
import { FilterBar } from '../filters/FilterBar';
import { OtherQueryNote } from '../filters/result/OtherQueryNote';
import { ResultNotes } from '../filters/result/ResultNotes';
import { DataTable } from '../grid/DataTable';
import { newItemText } from '../grid/menu/newItemText';
import { useTableRows } from '../grid/rows/useTableRows';
import { ItemHistoryModal } from '../history/ItemHistoryModal';
import { manyItemActions } from '../manyItemActions';
import { Terminal } from '../terminal/Terminal';
import { useTerminal } from '../terminal/useTerminal';
import { useTerminalRows } from '../terminal/useTerminalRows';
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
  /**
   * Only a wish: the filters stay hidden while the tab shows its details instead of its items.
   */
  isFilteringUIVisible: boolean;
  /** What there is to know of the table besides its items, which live on behind it. */
  details: ReactNode;
  /** Looks for items that mean much the same as a given one. Not offered without it. */
  onFindSimilar?: (item: Item) => void;
  /** Ways to export the whole table, for the menu of the exports. */
  tableExports?: MenuEntry[];
  /**
   * Without it the grid's menu gets no import action and the footer draws no Import menu.
   */
  tableImports?: TableImports;
}

/** Ways to fill the table from elsewhere. */
export interface TableImports {
  fromFile: () => void;
  /** The menu of all ways. */
  entries: MenuEntry[];
}

/** The body of a tab that shows a table: its filters, its items and what can be done with them. */
export function DataSection(props: DataSectionProps) {
  const { tab, isShown, updatesManager, details, onFindSimilar } = props;
  const { schema, tablePath, showData } = tab;
  // Filters apply to items, so they go out of sight with them whatever the caller asks. Everything
  // below uses this narrowed value and not the prop of the same name.
  const isFilteringUIVisible = props.isFilteringUIVisible && showData;
  const { shownTab, storedItems, items } = useTableRows(tab);
  const editor = useEditedItem();
  // Counts as editing just like the open editor does. The footer gets both as one flag, which
  // holds the auto-refresh up so that a refetch can't replace rows under the user's hands.
  const [isCellEdited, setCellEdited] = useState(false);
  const [isHistoryOpen, setHistoryOpen] = useState(false);
  // Taken out by itself so that `addRow` depends on this one function and not on the whole
  // `editor` object. The footer's Add button is memoised and is drawn again whenever its callback
  // changes.
  const { add: addItem } = editor;
  const addRow = useCallback(() => addItem(newItemText(schema)), [addItem, schema]);
  // Keeps one identity for the life of the section, which the memoised History button of the
  // footer relies on to skip drawings.
  const openHistory = useCallback(() => setHistoryOpen(true), []);
  const [isTerminalOpen, setTerminalOpen] = useState(false);
  // The last argument is true only when all three hold: the section is seen, it shows items and
  // the terminal is open. Closing the terminal or going to another tab turns it false, while the
  // hook itself keeps running as hooks must.
  const terminal = useTerminal(tab, storedItems, isShown && showData && isTerminalOpen);
  const output = useTerminalRows(tab, terminal.output);
  // Tests for undefined, not for emptiness: output without rows still replaces the table's items,
  // while a terminal that has just been opened leaves them in place.
  const isOutputShown = isTerminalOpen && terminal.output !== undefined;
  // Both sources must have the same form, as the rest of the chosen one is spread into the grid's
  // props. Rows are taken out under another name because the menus and exports need them too. The
  // footer goes on counting `items.rows` in either case.
  const { rows: dataSorted, ...shown } = isOutputShown ? output : items;
  const { selectedRows } = shown.selection;
  // Works on what the grid shows, so with output shown the exports hold its rows and selection,
  // not those of the table.
  const exports = useRowExports({ tab, rows: dataSorted, selectedRows, isOutput: isOutputShown });
  usePartiqlHistory(tab);

  return (
    <>
      <div hidden={!isFilteringUIVisible}>
        <FilterBar
          tab={tab}
          isShown={isShown && isFilteringUIVisible}
          isTerminalVisible={isTerminalOpen}
          onTerminalToggle={setTerminalOpen}
        />
      </div>
      {!showData && details}
      <div hidden={!showData} className="flex min-h-0 flex-1 flex-col">
        <ResultNotes tab={tab} hasFilterBar={isFilteringUIVisible} />
        {isTerminalOpen && <Terminal tab={tab} terminal={terminal} />}
        {tab.data?.Items || isOutputShown ? (
          <PanelBoundary resetKeys={[tab.data, tab.schema]}>
            <DataTable
              key={tablePath}
              tab={shownTab}
              {...shown}
              dataSorted={dataSorted}
              isTerminalVisible={isTerminalOpen}
              updatesManager={updatesManager}
              onEdit={editor.edit}
              onEditInNewWindow={
                platform.kind === 'desktop' ? (text, opened) => openEditorWindow(tab, text, opened) : undefined
              }
              onCellEditing={setCellEdited}
              menuActionsFor={(rows, row) => ({
                addRow,
                ...exports.actionsFor(rows),
                ...manyItemActions(shownTab, dataSorted, rows),
                codegen: codegenEntries(rows),
                importItems: props.tableImports?.fromFile,
                findSimilar: onFindSimilar && (() => onFindSimilar(row)),
              })}
            />
          </PanelBoundary>
        ) : (
          <div className="flex min-h-0 flex-1 items-center justify-center text-soft">
            {tab.isDataLoading ? <Spinner label="Fetching data..." /> : 'Nothing here yet, run a query to see data'}
          </div>
        )}
        {isFilteringUIVisible && <OtherQueryNote tab={tab} />}
      </div>
      <DataFooter
        tab={tab}
        rowCount={items.rows.length}
        isEditing={editor.isOpen || isCellEdited}
        onAddRow={addRow}
        onHistory={openHistory}
        imports={props.tableImports?.entries}
        exports={[...exports.entries, ...(props.tableExports ?? [])]}
      />
      <ItemEditor
        isVisible={editor.isOpen}
        isAddingNewItem={editor.isAdding}
        data={editor.text}
        isPartial={!editor.opened.isWhole}
        keySchema={schema?.KeySchema}
        attributeDefinitions={schema?.AttributeDefinitions}
        onClose={editor.close}
        onSave={(item, unedited) => {
          // `opened` tells what the editor started from and goes along with the new item and the
          // `unedited` value. It has to be read before the editor closes.
          const edit = { item, unedited, opened: editor.opened, source: 'editor' as const };
          // Closes only when the manager accepts the edit. Otherwise the editor stays open and the
          // user's text isn't lost.
          if (updatesManager.editElsewhere({ tablePath }, edit)) editor.close();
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

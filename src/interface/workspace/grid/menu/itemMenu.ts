/*
 * Builds the entries of a row's menu from the actions that the caller supplies and a few facts
 * about the row. The list is written out in full and in fixed order, then offered drops the
 * entries that have nothing to do. A missing action therefore hides an entry, while the facts only
 * disable one or change its label.
 */
import type { MenuEntry } from '../../../ui';
import { formatShortcut } from '../../../utils/shortcuts';
import type { FilterOperator } from '../../query/operators';

/**
 * Undefined is part of the type, so a caller may set a key to undefined as well as leave it out.
 * useItemMenu does so for copyValue.
 */
type Action = (() => void) | undefined;

/** Everything that can be done with a row. What has no action here is not offered. */
export interface ItemMenuActions {
  findSimilar?: Action;
  filterByValue?: Action;
  excludeValue?: Action;
  explorePaths?: Action;
  compareSelected?: Action;
  /**
   * Gets just the operator; the caller has already bound the path and the value.
   */
  filterWith?: ((operator: FilterOperator) => void) | undefined;
  editItem?: Action;
  editInNewWindow?: Action;
  addRow?: Action;
  copy?: Action;
  copyToTable?: Action;
  editSelected?: Action;
  editAllMatching?: Action;
  copyValue?: Action;
  refresh?: Action;
  /**
   * Serves both From CSV and From JSON, and is not told which of them was picked.
   */
  importItems?: Action;
  exportAsCSV?: Action;
  exportAsJSON?: Action;
  /**
   * Finished entries of a submenu instead of a callback. An empty list hides Codegen just as
   * undefined does.
   */
  codegen?: MenuEntry[] | undefined;
  deleteRows?: Action;
  discardChanges?: Action;
}

export interface ItemMenuFacts {
  /** The cell that the menu was opened on, as it reads. */
  cell?: { columnName: string; text: string } | undefined;
  /** Comparisons that make sense for the cell's value. */
  operators: readonly FilterOperator[];
  /**
   * Only disables the entry; whether it is there at all depends on compareSelected.
   */
  canCompare: boolean;
  /** How many of the chosen rows have a change that is not saved. */
  modifiedCount: number;
}

/**
 * Sets the order in the submenu and its extent: an operator that is missing here is not shown,
 * even if the facts name it.
 */
const OPERATORS: readonly FilterOperator[] = ['Contains', 'Not Contains', '=', '!=', '<', '<=', '>', '>='];

export function itemMenu(actions: ItemMenuActions, facts: ItemMenuFacts): MenuEntry[] {
  const entries: MenuEntry[] = [
    { label: 'Find similar…', onSelect: actions.findSimilar },
    { label: 'Filter by this value', onSelect: actions.filterByValue },
    { label: 'Exclude this value', onSelect: actions.excludeValue },
    { label: 'Explore JSON paths…', onSelect: actions.explorePaths },
    { label: 'Compare selected items…', onSelect: actions.compareSelected, isDisabled: !facts.canCompare },
    { label: 'Filter with...', items: filterEntries(actions, facts), isDisabled: facts.operators.length === 0 },
    { type: 'separator' },
    { label: 'Edit Item', shortcut: formatShortcut('Alt+Click'), onSelect: actions.editItem },
    { label: 'Edit Item in a new window', onSelect: actions.editInNewWindow },
    { label: 'Add Row', onSelect: actions.addRow },
    { type: 'separator' },
    { label: 'Copy', onSelect: actions.copy },
    { label: 'Copy to table...', onSelect: actions.copyToTable },
    { label: 'Bulk edit selected...', onSelect: actions.editSelected },
    { label: 'Bulk edit all matching...', onSelect: actions.editAllMatching },
    { label: 'Copy Attribute Value', onSelect: actions.copyValue },
    { type: 'separator' },
    { label: 'Refresh', onSelect: actions.refresh },
    {
      label: 'Import',
      items: offered([
        { label: 'From CSV', onSelect: actions.importItems },
        { label: 'From JSON', onSelect: actions.importItems },
      ]),
    },
    {
      label: 'Export',
      items: offered([
        { label: 'As CSV', onSelect: actions.exportAsCSV },
        { label: 'As JSON', onSelect: actions.exportAsJSON },
      ]),
    },
    { label: 'Codegen', items: actions.codegen },
    { type: 'separator' },
    { label: 'Delete', shortcut: formatShortcut('CmdOrCtrl+Delete'), danger: true, onSelect: actions.deleteRows },
    {
      label: facts.modifiedCount > 1 ? 'Discard these changes' : 'Discard this change',
      onSelect: actions.discardChanges,
      isDisabled: facts.modifiedCount === 0,
    },
  ];
  return offered(entries);
}

/**
 * Without a cell or a handler the list is empty, and offered then drops the whole submenu.
 * Otherwise each operator is listed and those that do not suit the value are disabled, so the
 * places stay the same from cell to cell. For a column total that reads 5, one label is: total not
 * contains '5'.
 */
function filterEntries({ filterWith }: ItemMenuActions, { cell, operators }: ItemMenuFacts): MenuEntry[] {
  if (!filterWith || !cell) return [];
  return OPERATORS.map(operator => ({
    id: operator,
    label: `${cell.columnName} ${operator.toLowerCase()} '${cell.text}'`,
    isDisabled: !operators.includes(operator),
    onSelect: () => filterWith(operator),
  }));
}

/**
 * Looks at one level only, which is why Import and Export pass their own items through it first.
 * With just exportAsCSV set, Export keeps one item; with neither export action its items have
 * length 0 and Export goes too. Disabled entries stay, and separators pass without a check.
 */
function offered(entries: readonly MenuEntry[]): MenuEntry[] {
  return entries.filter(({ type, onSelect, items }) => type === 'separator' || onSelect || items?.length);
}

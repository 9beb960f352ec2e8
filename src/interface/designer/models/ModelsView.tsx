/*
 * Shows the sample items in a read-only grid, either as a flat list or under headings of their
 * entity types. The columns are worked out from the model and the lines from the rows passed in,
 * so the two can differ without columns coming and going. A click or a key on a heading changes
 * the set of open types, and the next render builds the lines anew from it.
 */
import ChevronDown from 'lucide-react/icons/chevron-down';
import ChevronRight from 'lucide-react/icons/chevron-right';
import { type KeyboardEvent, useMemo, useState } from 'react';
import { type CellPosition, Checkbox, DataGrid, type GridColumn, renderIcon } from '../../ui';
import { DesignerCell } from '../cells/DesignerCell';
import { columnWidths } from '../grid/columnWidths';
import { cellOf, type DesignerModel, type DesignerRow, entityTypeOf } from '../model';
import { useUnchanged } from '../useUnchanged';
import { entityAttributeNames, groupedLines, itemLines, type ModelsLine } from './modelsTable';

interface ModelsViewProps {
  model: DesignerModel;
  rows: readonly DesignerRow[];
}

/**
 * One shared set, so that the grid does not get a new object at every render.
 */
const NO_SELECTION: ReadonlySet<number> = new Set();

/** The items by their entity types, to read and not to edit. */
export function ModelsView({ model, rows }: ModelsViewProps) {
  const { entityTypeAttributeName } = model;
  const [isGrouped, setGrouped] = useState(true);
  // Holds the names of types, not positions, so a group stays open when the rows change. All
  // groups start closed.
  const [openTypes, setOpenTypes] = useState<ReadonlySet<string>>(new Set());
  const names = useUnchanged(useMemo(() => entityAttributeNames(model), [model]));
  const widths = useUnchanged(useMemo(() => columnWidths(model.data, names), [model.data, names]));
  // The columns are rebuilt when one of these three changes identity, which is why names and
  // widths are steadied first.
  const columns = useMemo(
    () => [typeColumn(entityTypeAttributeName), ...names.map(name => attributeColumn(name, widths[name]))],
    [entityTypeAttributeName, names, widths],
  );
  // The grid gets this very array, and `pressKey` looks lines up in it by index.
  const lines = isGrouped ? groupedLines(rows, entityTypeAttributeName, openTypes) : itemLines(rows);

  function toggle(line: ModelsLine | undefined): void {
    // Item lines cannot be opened, and a position without a line arrives here as undefined.
    if (line?.kind !== 'group') return;
    // A new set is made each time, because React would ignore a changed set that is still the same
    // object.
    setOpenTypes(types => new Set(line.isOpen ? [...types].filter(type => type !== line.type) : [...types, line.type]));
  }
  function pressKey(event: KeyboardEvent, { rowIndex }: CellPosition): void {
    if (event.key !== 'Enter' && event.key !== ' ') return;
    // Keeps the space bar from scrolling.
    event.preventDefault();
    toggle(lines[rowIndex]);
  }

  return (
    <>
      <div className="shrink-0 border-line border-b px-3 py-2">
        <Checkbox label="Group by entity type" isSelected={isGrouped} onChange={setGrouped} />
      </div>
      <DataGrid
        aria-label="Models"
        columns={columns}
        rows={lines}
        selectedRows={NO_SELECTION}
        emptyText="No items yet."
        onCellClick={({ row }) => toggle(row)}
        onKeyDown={pressKey}
      />
    </>
  );
}

function typeColumn(entityTypeAttributeName: string): GridColumn<ModelsLine> {
  return {
    key: 'type',
    name: 'Type',
    width: 200,
    isFrozen: true,
    renderCell: line => {
      if (line.kind === 'item') {
        return (
          <span className="block truncate px-2.5 text-soft leading-[25px]">
            {entityTypeOf(line.row, entityTypeAttributeName) ?? 'nothing'}
          </span>
        );
      }
      // `groupedLines` files a missing type under the empty string, so the heading needs `||` to
      // catch it.
      return (
        <span className="flex h-full items-center gap-1 px-1.5 font-medium">
          {renderIcon(line.isOpen ? ChevronDown : ChevronRight, 'size-3.5 text-faint')}
          <span className="truncate">{line.type || 'nothing'}</span>
          <span className="text-faint">({line.count})</span>
        </span>
      );
    },
  };
}

function attributeColumn(name: string, width = 160): GridColumn<ModelsLine> {
  // The prefix in the key keeps an attribute called "type" apart from the first column.
  return {
    key: `attribute ${name}`,
    name,
    width,
    // A heading, or an item without this attribute, yields a value that React does not draw, so
    // the cell stays empty.
    renderCell: line =>
      line.kind === 'item' &&
      cellOf(line.row, name) && (
        <DesignerCell row={line.row} position={0} attribute={name} disableTypeSelector disableValueEditor />
      ),
  };
}

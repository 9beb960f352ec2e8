// biome-ignore-all lint/a11y/useFocusableInteractive: the focus moves among the fields and buttons in it
// biome-ignore-all lint/a11y/useSemanticElements: a table element lays out every row it has
import { type FocusEvent, type MouseEvent, useMemo, useRef, useState } from 'react';
import { ContextMenu, type MenuEntry } from '../../ui';
import type { DesignerRow } from '../model';
import { DesignerGridHeader } from './DesignerGridHeader';
import { DesignerGridRow } from './DesignerGridRow';
import './designerGrid.css';
import { layOutColumns } from './gridLayout';
import { partitionRowSpans } from './partitionRowSpans';
import { positionsToDraw } from './positionsToDraw';
import type { ColumnGroup, ColumnRole, ContextMenuTarget, HorizontalPart, PlacedColumn } from './types';
import { useVisiblePart } from './useVisiblePart';

/**
 * Shown until a right click has found its first target.
 */
const NO_ACTIONS: MenuEntry[] = [{ id: 'none', label: 'No actions', isDisabled: true }];

interface DesignerTableProps {
  groups: readonly ColumnGroup[];
  /** Sorted by the partition key. */
  rows: readonly DesignerRow[];
  partitionKey: string;
  /** In pixels. */
  rowHeight: number;
  contextMenuItems: (target: ContextMenuTarget) => MenuEntry[];
}

/** The sheet: one row for each item, of which only those in view are drawn. */
export function DesignerTable({ groups, rows, partitionKey, rowHeight, contextMenuItems }: DesignerTableProps) {
  const scroller = useRef<HTMLDivElement>(null);
  const layout = useMemo(() => layOutColumns(groups), [groups]);
  // Holds one number per row. For partitions a, a, b the spans are 2, 0, 1: the first cell covers
  // both rows of a, and the second row draws none. This relies on equal keys standing together.
  const spans = useMemo(() => partitionRowSpans(rows, partitionKey), [rows, partitionKey]);
  const part = useVisiblePart(scroller, rowHeight);
  const [menu, setMenu] = useState<{ target: ContextMenuTarget; items: MenuEntry[] }>();
  // Where the focus was last. Leaving the grid does not clear it, while focusing a heading does,
  // as that lies in no row or cell.
  const [active, setActive] = useState<{ rowId?: string | undefined; column?: string | undefined }>({});

  // What the user is typing stays, wherever the grid is scrolled to, and Tab leads to the next column.
  const farIndex = layout.others.findIndex(place => place.column.key === active.column && !isInPart(place, part));
  // With the two edges taken out, the memo below depends on their numbers and not on the identity
  // of part.
  const { left, right } = part;
  // If the focused column 7 is out of view, columns 6 to 8 are drawn as well. The test for
  // farIndex >= 0 matters: at -1, column 0 would count as a neighbour and be drawn wherever the
  // grid is scrolled to. Keeping the same array between renders also lets the memoized rows skip
  // theirs.
  const others = useMemo(
    () =>
      layout.others.filter(
        (place, index) => isInPart(place, { left, right }) || (farIndex >= 0 && Math.abs(index - farIndex) < 2),
      ),
    [layout, left, right, farIndex],
  );
  // It is -1 when no row has the focus, and also when the focused row is no longer among the rows.
  const activePosition = active.rowId === undefined ? -1 : rows.findIndex(({ __id }) => __id === active.rowId);
  const positions = positionsToDraw({ part, spans, activePosition });

  function followFocus({ target }: FocusEvent<HTMLElement>): void {
    const rowId = target.closest<HTMLElement>('[data-row-id]')?.dataset.rowId;
    const column = target.closest<HTMLElement>('[role=cell]')?.dataset.column;
    // Moving the focus within one cell changes neither value, and the comparison spares a render
    // then.
    if (rowId !== active.rowId || column !== active.column) setActive({ rowId, column });
  }

  /** A click beside the cells is about the last one. */
  function chooseMenu(event: MouseEvent): void {
    const target = targetOf(event) ?? menu?.target;
    // The items are worked out at the click, for its target. Without any target so far, the menu
    // keeps its placeholder entry.
    if (target) setMenu({ target, items: contextMenuItems(target) });
  }

  // The row count includes the two heading rows, which is why the first item has aria-rowindex 3.
  // The body has the height of all rows although few are drawn, so the scrollbar fits the whole
  // sheet: at 32 pixels, position 10 stands at 320. An empty sheet keeps the height of one row for
  // its message.
  return (
    <ContextMenu aria-label="Cell actions" items={menu?.items ?? NO_ACTIONS}>
      <div
        ref={scroller}
        id="table"
        role="table"
        aria-label="Items of the model"
        aria-rowcount={rows.length + 2}
        className="designer-grid"
        onFocus={followFocus}
        onContextMenuCapture={chooseMenu}
      >
        <DesignerGridHeader layout={layout} others={others} />
        <div
          role="rowgroup"
          className="relative min-w-full"
          style={{ width: layout.width, height: Math.max(1, rows.length) * rowHeight }}
        >
          {rows.length === 0 && <EmptyRow />}
          {positions.map(position => (
            <DesignerGridRow
              key={rows[position]!.__id}
              row={rows[position]!}
              position={position}
              top={position * rowHeight}
              height={rowHeight}
              span={spans[position]!}
              keys={layout.keys}
              others={others}
              partLeft={left}
              partRight={right}
            />
          ))}
        </div>
      </div>
    </ContextMenu>
  );
}

/**
 * Touching an edge is not enough: a column from 100 to 150 is outside a part that starts at 150.
 */
function isInPart({ column, left }: PlacedColumn, part: HorizontalPart): boolean {
  return left < part.right && left + column.width > part.left;
}

function EmptyRow() {
  return (
    <div role="row">
      <div role="cell" className="px-3 py-2 text-soft">
        No items yet.
      </div>
    </div>
  );
}

/**
 * Index headings are recognized first, by the name they carry. A cell needs both an attribute and
 * a row, so a click on an attribute's heading gives undefined. The check is for Element because
 * the click may hit an icon, which is SVG and no HTMLElement.
 */
function targetOf({ target }: MouseEvent): ContextMenuTarget | undefined {
  if (!(target instanceof Element)) return undefined;
  const indexName = target.closest<HTMLElement>('[data-index-name]')?.dataset.indexName;
  if (indexName !== undefined) return { kind: 'gsi', indexName };
  const { attribute, role } = target.closest<HTMLElement>('[data-attribute]')?.dataset ?? {};
  const rowId = target.closest<HTMLElement>('[data-row-id]')?.dataset.rowId;
  if (attribute === undefined || rowId === undefined) return undefined;
  // The dataset only knows strings; DesignerGridRow wrote this one from the column's role.
  return { kind: 'cell', rowId, attribute, role: role as ColumnRole };
}

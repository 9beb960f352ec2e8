// biome-ignore-all lint/a11y/useSemanticElements: it belongs to the grid, which is no table element
// biome-ignore-all lint/a11y/useFocusableInteractive: the focus moves among the cells and the buttons of the headings
import ChevronDown from 'lucide-react/icons/chevron-down';
import ChevronUp from 'lucide-react/icons/chevron-up';
import { memo, type ReactNode } from 'react';
import { renderIcon } from '../icons';
import type { ColumnLayout, PlacedColumn } from './columnLayout';
import { ROW_HEIGHT } from './gridWindow';
import { ResizeHandle } from './ResizeHandle';
import type { GridSort } from './types';

/**
 * `layout` holds the place of every column, while `free` is the part of its free columns to draw
 * now. The frozen ones are taken from `layout` and drawn whatever the scroll position.
 */
interface GridHeaderProps<Row> {
  layout: ColumnLayout<Row>;
  /** Those of the free columns that are drawn. */
  free: readonly PlacedColumn<Row>[];
  /** The Tab key reaches the heading above the active cell. */
  activeColumn: number;
  sort: GridSort | undefined;
  sortHint: string | undefined;
  onSortChange: ((sort: GridSort | undefined) => void) | undefined;
  onResize: (columnKey: string, width: number) => void;
}

/**
 * `memo` compares each prop by identity, so a new `layout`, `free` or callback draws all headings
 * again. Its type drops the parameter `Row`, which the cast at the end gives back to the callers.
 */
export const GridHeader = memo(function GridHeader<Row>({
  layout,
  free,
  activeColumn,
  sort,
  sortHint,
  onSortChange,
  onResize,
}: GridHeaderProps<Row>) {
  // Frozen and free headings share this function, because `left` counts from the edge of the row
  // for both. With row numbers 48 wide and one frozen column of 100, that column stands at 48 and
  // the first free one at 148. `index` counts through all columns, so it can be compared with
  // `activeColumn` even when `free` starts far to the right.
  const drawHeading = ({ column, index, left, width }: PlacedColumn<Row>) => (
    <ColumnHeading
      key={column.key}
      name={column.name}
      title={sort?.columnKey === column.key && sortHint ? `${column.name}: ${sortHint}` : column.name}
      icon={renderIcon(column.icon, 'size-3 text-faint')}
      index={index}
      left={left}
      width={width}
      isTabStop={index === activeColumn}
      direction={sort?.columnKey === column.key ? sort.direction : undefined}
      onSort={column.isSortable ? () => onSortChange?.(nextSort(sort, column.key)) : undefined}
      onResize={width => onResize(column.key, width)}
    />
  );
  // The row sticks to the top and its first part to the left as well. That part lies above the
  // free headings and inherits the ground of the row, otherwise they would show through while they
  // scroll beneath it.
  return (
    <div
      role="row"
      aria-rowindex={1}
      className="sticky top-0 z-3 border-line border-b bg-panel"
      style={{ height: ROW_HEIGHT }}
    >
      <div role="presentation" className="sticky left-0 z-1 h-full bg-inherit" style={{ width: layout.frozenWidth }}>
        <span
          aria-hidden
          className="absolute inset-y-0 left-0 border-line border-r"
          style={{ width: layout.rowNumbersWidth }}
        />
        {layout.frozen.map(drawHeading)}
      </div>
      {free.map(drawHeading)}
    </div>
  );
}) as <Row>(props: GridHeaderProps<Row>) => ReactNode;

/** Rising, then falling, then as it was. */
function nextSort(sort: GridSort | undefined, columnKey: string): GridSort | undefined {
  // A heading that is not the sorted one starts at the beginning, whatever order another column
  // had. Repeated clicks on `c1` give ASC, DESC and then undefined, which stands for no sorting.
  if (sort?.columnKey !== columnKey) return { columnKey, direction: 'ASC' };
  return sort.direction === 'ASC' ? { columnKey, direction: 'DESC' } : undefined;
}

interface ColumnHeadingProps {
  name: string;
  title: string;
  icon: ReactNode;
  /**
   * Counted from 0. The attribute `aria-colindex` counts from 1, and the grid reads it back to
   * learn which column has the focus.
   */
  index: number;
  left: number;
  width: number;
  isTabStop: boolean;
  direction: GridSort['direction'] | undefined;
  onSort: (() => void) | undefined;
  onResize: (width: number) => void;
}

/**
 * Without `onSort` the heading is plain text and takes no focus, so the Tab key finds no stop
 * above an active column that cannot be sorted.
 */
function ColumnHeading(props: ColumnHeadingProps) {
  const { name, title, icon, index, left, width, isTabStop, direction, onSort, onResize } = props;
  const label = (
    <>
      {icon}
      <span className="truncate">{name}</span>
      {direction && renderIcon(direction === 'ASC' ? ChevronUp : ChevronDown, 'size-3.5 text-accent-soft')}
    </>
  );
  const labelLook = 'flex size-full items-center gap-1.5 px-2.5 font-semibold text-bar text-soft';
  return (
    <div
      role="columnheader"
      aria-colindex={index + 1}
      aria-sort={direction && (direction === 'ASC' ? 'ascending' : 'descending')}
      className="absolute inset-y-0 border-line border-r"
      style={{ left, width }}
    >
      {onSort ? (
        <button
          type="button"
          tabIndex={isTabStop ? 0 : -1}
          title={title}
          className={`${labelLook} cursor-default hover:bg-hover hover:text-normal`}
          onClick={onSort}
        >
          {label}
        </button>
      ) : (
        <span title={title} className={labelLook}>
          {label}
        </span>
      )}
      <ResizeHandle width={width} onResize={onResize} />
    </div>
  );
}

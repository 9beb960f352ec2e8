/*
 * Draws one line of the region tree, whichever kind of row it is given. The outer element is the
 * same for every kind and carries the place, the focus and the tree semantics, while `contentOf`
 * picks the inside by `row.kind`. Lines lie absolutely in the container that `RegionTree` sizes,
 * so `top` alone decides where one appears.
 */
import Table2 from 'lucide-react/icons/table-2';
import { memo, type ReactNode } from 'react';
import { classNames, renderIcon, ShortenedName, Spinner } from '../../../ui';
import { Chevron, RowNote, rowLook, selectedLook } from '../rows/rowParts';
import { RegionHeader, regionHint } from './RegionHeader';
import type { TreeRow } from './treeRows';

export interface TreeItemProps {
  row: TreeRow;
  /** Pixels from the first row. */
  top: number;
  /** Takes part in the Tab order. */
  isActive: boolean;
  /** Its table is the one in the tab. */
  isSelected: boolean;
  /** Writes to its table wait to be saved. */
  isAffected: boolean;
  onRequestRegion: (region: string, force: boolean) => void;
}

/**
 * Indexed by `row.level`, which starts at 1, so the first entry is only a filler. A table inside a
 * group has level 3 and gets `pl-12`.
 */
const indentOfLevel = ['', 'pl-2', 'pl-7', 'pl-12'];

/**
 * Scrolling and moving the focus redraw the tree but keep the same row objects, so `memo` skips
 * the lines whose props did not change. That holds only while the caller also passes the same
 * `onRequestRegion`.
 */
export const TreeItem = memo(function TreeItem(props: TreeItemProps) {
  const { row, top, isActive, isSelected, isAffected, onRequestRegion } = props;
  return (
    <div
      data-row={row.id}
      tabIndex={isActive ? 0 : -1}
      role="treeitem"
      aria-level={row.level}
      aria-posinset={row.position}
      aria-setsize={row.siblings}
      aria-expanded={'isExpanded' in row ? row.isExpanded : undefined}
      aria-selected={isSelected}
      aria-label={row.text || undefined}
      title={row.kind === 'region' ? regionHint(row.region) : row.text}
      data-table-path={row.kind === 'table' ? row.tablePath : undefined}
      style={{ top }}
      className={classNames(
        rowLook,
        'absolute inset-x-1.5 flex h-6.5 items-center gap-1.5 pr-2',
        indentOfLevel[row.level],
        isSelected && selectedLook,
        isAffected && 'bg-warn-tint hover:bg-warn-tint',
      )}
    >
      {contentOf(row, onRequestRegion)}
    </div>
  );
});

/**
 * A kind without a case here would return undefined, which React draws as an empty line.
 */
function contentOf(row: TreeRow, onRequestRegion: TreeItemProps['onRequestRegion']): ReactNode {
  switch (row.kind) {
    case 'region':
      return <RegionHeader row={row} onRequestRegion={onRequestRegion} />;
    case 'group':
      return (
        <>
          <Chevron isExpanded={row.isExpanded} />
          <ShortenedName name={row.text} className="flex-1" />
          <RowNote>{row.tableCount}</RowNote>
        </>
      );
    case 'table':
      return (
        <>
          {renderIcon(Table2, 'size-3 text-faint')}
          <ShortenedName name={row.text} className="flex-1" />
        </>
      );
    // This row has an empty `text`, so it gets no `aria-label` and the words here are what names
    // it.
    case 'loading':
      return (
        <span className="flex items-center gap-2 text-faint">
          <Spinner className="size-3" />
          Loading tables…
        </span>
      );
  }
}

// biome-ignore-all lint/a11y/useFocusableInteractive: the focus moves among the fields and buttons in it
// biome-ignore-all lint/a11y/useSemanticElements: a table element lays out every row it has
import { memo } from 'react';
import type { DesignerRow } from '../model';
import type { PlacedColumn } from './types';

interface DesignerGridRowProps {
  row: DesignerRow;
  position: number;
  top: number;
  height: number;
  /** Rows that the partition cell covers; 0 when that of an earlier row covers this one. */
  span: number;
  keys: readonly PlacedColumn[];
  /** Those of the other columns that are drawn. */
  others: readonly PlacedColumn[];
  /** What is drawn of the grid, in pixels. */
  partLeft: number;
  partRight: number;
}

/** One item. An edit draws its own row again and no other. */
export const DesignerGridRow = memo(function DesignerGridRow({
  row,
  position,
  top,
  height,
  span,
  keys,
  others,
  partLeft,
  partRight,
}: DesignerGridRowProps) {
  const partOf = (left: number) => ({ left: partLeft - left, right: partRight - left });
  return (
    <div
      role="row"
      aria-rowindex={position + 3}
      data-row-id={row.__id}
      data-position={position}
      data-highlighted={row.__highlighted ? '' : undefined}
      className="designer-row"
      style={{ top, height }}
    >
      {keys.map(({ column, left }, index) => {
        const isPartition = index === 0;
        if (isPartition && span === 0) return null;
        return (
          <div
            key={column.key}
            role="cell"
            aria-rowspan={isPartition && span > 1 ? span : undefined}
            data-column={column.key}
            data-attribute={column.attribute}
            data-role={column.role}
            data-highlighted={isPartition && row.__highlightedPk ? '' : undefined}
            className={isPartition ? 'designer-cell designer-partition' : 'designer-cell designer-key'}
            style={{
              left,
              width: column.width,
              height: isPartition ? span * height : height,
              marginLeft: !isPartition && span === 0 ? left : undefined,
            }}
          >
            <div className="designer-cell-content" style={{ height }}>
              {column.cell(row, position, partOf(left))}
            </div>
          </div>
        );
      })}
      {others.map(({ column, left }) => (
        <div
          key={column.key}
          role="cell"
          data-column={column.key}
          data-attribute={column.attribute}
          data-role={column.role}
          className="designer-cell designer-free"
          style={{ left, width: column.width, height }}
        >
          {column.cell(row, position, partOf(left))}
        </div>
      ))}
    </div>
  );
});

// biome-ignore-all lint/a11y/useSemanticElements: a table element lays out every row it has
// biome-ignore-all lint/a11y/useFocusableInteractive: only the types can be changed
import { useVirtualizer } from '@tanstack/react-virtual';
import { useEffect, useMemo, useRef } from 'react';
import type { ImportColumnType } from '../../../../shared/protocol/transfer';
import type { Item } from '../../../../shared/values';
import { ImportHeaderCell, ImportPreviewCell, ImportTypeCell, ROW_HEIGHT, TYPE_HEIGHT } from './PreviewCells';
import { previewColumn } from './previewColumns';

export interface ImportPreviewGridProps {
  rows: readonly Item[];
  columns: readonly string[];
  /** Of the columns, at the same places. */
  types: readonly ImportColumnType[];
  onTypeChange: (index: number, type: ImportColumnType) => void;
  isReadOnly: boolean;
}

const HEAD_HEIGHT = TYPE_HEIGHT + ROW_HEIGHT;

/** The first rows of the file under the types that their columns will have. Draws only what is in view. */
export function ImportPreviewGrid({ rows, columns, types, onTypeChange, isReadOnly }: ImportPreviewGridProps) {
  const scrollArea = useRef<HTMLDivElement>(null);
  const shown = useMemo(
    () => columns.map((name, index) => previewColumn(name, types[index] ?? 'string', rows)),
    [columns, types, rows],
  );
  const getScrollElement = () => scrollArea.current;
  const across = useVirtualizer({
    horizontal: true,
    count: shown.length,
    getScrollElement,
    estimateSize: index => shown[index]!.width,
    overscan: 3,
  });
  const down = useVirtualizer({ count: rows.length, getScrollElement, estimateSize: () => ROW_HEIGHT, overscan: 6 });
  // The dialog has grown around the focus: whoever works with the keyboard begins here.
  useEffect(() => scrollArea.current!.focus({ preventScroll: true }), []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: other columns have other widths
  useEffect(() => across.measure(), [across, shown]);
  const inView = across.getVirtualItems().map(({ index, start, size }) => {
    return { index, column: shown[index]!, place: { left: start, width: size } };
  });

  return (
    <div
      ref={scrollArea}
      role="table"
      aria-label="Example records"
      aria-rowcount={rows.length + 2}
      aria-colcount={shown.length}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls it
      tabIndex={0}
      className="relative max-h-72 shrink-0 overflow-auto rounded-control border border-line bg-ground text-normal outline-none focus-visible:outline-2 focus-visible:outline-focus"
    >
      <div
        role="presentation"
        className="relative"
        style={{ width: across.getTotalSize(), height: HEAD_HEIGHT + down.getTotalSize() }}
      >
        <div role="rowgroup" className="sticky top-0 z-1 bg-panel" style={{ height: HEAD_HEIGHT }}>
          <div role="row">
            {inView.map(({ index, ...cell }) => (
              <ImportTypeCell
                key={cell.column.name}
                {...cell}
                number={index + 1}
                onChange={type => onTypeChange(index, type)}
                isReadOnly={isReadOnly}
              />
            ))}
          </div>
          <div role="row">
            {inView.map(({ index: _index, ...cell }) => (
              <ImportHeaderCell key={cell.column.name} {...cell} />
            ))}
          </div>
        </div>
        {down.getVirtualItems().map(({ index: rowIndex, start }) => (
          <div key={rowIndex} role="row" aria-rowindex={rowIndex + 3}>
            {inView.map(({ index: _index, ...cell }) => (
              <ImportPreviewCell key={cell.column.name} {...cell} rowIndex={rowIndex} top={HEAD_HEIGHT + start} />
            ))}
          </div>
        ))}
      </div>
    </div>
  );
}

/*
 * Keeps the widths from resizing in state under their column keys, so that each change of them
 * places the columns anew.
 */
import { useCallback, useMemo, useState } from 'react';
import { type ColumnLayout, clampColumnWidth, placeColumns, rowNumbersWidthFor } from './columnLayout';
import type { GridColumn } from './types';

/** The places of the columns, with the widths that the user gave them. */
export function useColumnLayout<Row>(
  columns: readonly GridColumn<Row>[],
  rowCount: number,
): { layout: ColumnLayout<Row>; resize: (columnKey: string, width: number) => void } {
  const [widths, setWidths] = useState<ReadonlyMap<string, number>>(new Map());
  const rowNumbersWidth = rowNumbersWidthFor(rowCount);
  // A caller that passes a new `columns` array at every render gets a new layout every time.
  const layout = useMemo(() => placeColumns(columns, widths, rowNumbersWidth), [columns, widths, rowNumbersWidth]);
  // Copies the map, because React skips an update that returns the same object.
  const resize = useCallback(
    (columnKey: string, width: number) => setWidths(old => new Map(old).set(columnKey, clampColumnWidth(width))),
    [],
  );
  return { layout, resize };
}

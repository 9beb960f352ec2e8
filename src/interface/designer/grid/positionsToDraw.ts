import type { VisiblePart } from './useVisiblePart';

interface DrawnRows {
  part: Pick<VisiblePart, 'firstRow' | 'endRow'>;
  /** Of every row, as `partitionRowSpans` gives them. */
  spans: readonly number[];
  /** A row that is always drawn; -1 for none. */
  activePosition: number;
}

/** The rows that are drawn, in their order. */
export function positionsToDraw({ part, spans, activePosition }: DrawnRows): number[] {
  const end = Math.min(part.endRow, spans.length);
  const start = Math.max(0, Math.min(part.firstRow, end - 1));
  const positions = Array.from({ length: end - start }, (_, offset) => start + offset);
  // The first item of a partition draws the cell that names it for all of them.
  let firstOfPartition = start;
  while (spans[firstOfPartition] === 0) firstOfPartition -= 1;
  const others = [firstOfPartition, activePosition].filter(position => position >= 0 && position < spans.length);
  return [...new Set([...others, ...positions])].sort((a, b) => a - b);
}

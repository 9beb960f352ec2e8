import type { DesignerRow } from '../model';
import { cellOf, cellText } from '../model';

/** How many rows the partition cell of each row covers: all of its partition on the first row, none on the others. */
export function partitionRowSpans(rows: readonly DesignerRow[], partitionKey: string): number[] {
  const spans: number[] = [];
  let first = 0;
  rows.forEach((row, position) => {
    const isNext =
      position > 0 && cellText(cellOf(row, partitionKey)) === cellText(cellOf(rows[position - 1]!, partitionKey));
    if (!isNext) first = position;
    spans.push(0);
    spans[first]! += 1;
  });
  return spans;
}

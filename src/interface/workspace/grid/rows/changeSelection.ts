/** Held while the user points at a row. */
export interface SelectionKeys {
  /** Command or Control: the row joins or leaves the selection. */
  isMeta: boolean;
  /** The selection grows up to the row. */
  isShift: boolean;
}

/** The selected rows after one more was pointed at. The last of them is where a range starts. */
export function changeSelection(
  selected: readonly number[],
  rowIndex: number,
  { isMeta, isShift }: SelectionKeys,
): number[] {
  const last = selected.at(-1);
  if (isShift) return last === undefined ? [rowIndex] : [...new Set([...selected, ...rangeOf(last, rowIndex)])];
  const isSelected = selected.includes(rowIndex);
  // Of several rows, a click means this one: what is deleted next must be no other.
  if (!isMeta) return isSelected && selected.length === 1 ? [] : [rowIndex];
  return isSelected ? selected.filter(index => index !== rowIndex) : [...selected, rowIndex];
}

/** Every index from the one to the other, in that direction. */
export function rangeOf(from: number, to: number): number[] {
  const step = to < from ? -1 : 1;
  return Array.from({ length: Math.abs(to - from) + 1 }, (_, offset) => from + step * offset);
}

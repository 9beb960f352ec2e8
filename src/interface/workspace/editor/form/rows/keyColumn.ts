const INDENT = 18;
const WIDTH = 240;
/** Keys deep inside an item take room from the values. */
const MIN_KEY_WIDTH = 130;

/** A thin line below the first letter of every key that the entry is inside of. */
const guideLines =
  'bg-[repeating-linear-gradient(to_right,transparent_0_3px,var(--line)_3px_4px,transparent_4px_18px)] bg-no-repeat';

/** The look of the cells for keys. All values stand below each other, however deep their entries are. */
export function keyColumn(level: number, width = WIDTH) {
  const indent = (level - 1) * INDENT;
  return {
    className: `flex shrink-0 items-start self-stretch pr-2 ${guideLines}`,
    style: {
      paddingLeft: indent,
      width: Math.max(width, indent + MIN_KEY_WIDTH),
      backgroundSize: `${indent}px 100%`,
    },
  };
}

// Ten times as fast as "toLocaleString", which finds out about the country every time.
const counts = new Intl.NumberFormat();

/** A number of things as the user's country writes it: "1,800". */
export function formatCount(count: number): string {
  return counts.format(count);
}

/** "1 region", "1,800 items". */
export function countOf(count: number, noun: string): string {
  return `${formatCount(count)} ${noun}${count === 1 ? '' : 's'}`;
}

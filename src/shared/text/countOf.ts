let counts: Intl.NumberFormat | undefined;

/** A number of things as the user's country writes it: "1,800". */
export function formatCount(count: number): string {
  // Ten times as fast as "toLocaleString", which finds out about the country every time. Doing so takes milliseconds, so
  // it waits until there is something to count.
  counts ??= new Intl.NumberFormat();
  return counts.format(count);
}

/** "1 region", "1,800 items". */
export function countOf(count: number, noun: string): string {
  return `${formatCount(count)} ${noun}${count === 1 ? '' : 's'}`;
}

/*
 * Nearly all numbers in items are short decimals, such as 12 or 3.25. `String` takes most of the time in which an item
 * is written; to write its numbers digit by digit takes a fraction of it.
 */

const MAX_DECIMALS = 3;
const POWERS_OF_TEN = Array.from({ length: 16 }, (_, exponent) => 10 ** exponent);

/** How many digits a short decimal has behind its point. Gives -1 for every other number; `size` has no sign. */
export function decimalsOf(size: number): number {
  for (let decimals = 0; decimals <= MAX_DECIMALS; decimals++) {
    const digits = digitsOf(size, decimals);
    // Texts of up to 15 digits all stand for different doubles, so that this is the one that `String` gives.
    if (digits < 1e15 && digits / POWERS_OF_TEN[decimals]! === size) return decimals;
  }
  return -1;
}

/** All digits of a short decimal as one integer. */
export function digitsOf(size: number, decimals: number): number {
  return Math.round(size * POWERS_OF_TEN[decimals]!);
}

/** How many of them are written: at least one stands before the point. */
export function countDigits(digits: number, decimals: number): number {
  let count = decimals + 1;
  while (digits >= POWERS_OF_TEN[count]!) count += 1;
  return count;
}

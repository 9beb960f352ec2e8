/*
 * Makes wide items for the grid: seven values of different kinds repeat over 200 columns, and the
 * first two columns tell the items apart.
 */
import type { Item, LosslessValue } from '../../src/shared/values';

const COLUMNS = 200;

const VALUES: LosslessValue[] = [
  'Leave the parcel with the neighbour',
  12345,
  true,
  { street: 'Long Road', number: 12, city: 'Springfield' },
  ['gift', 'express'],
  null,
  { $set: ['new', 'fragile'] },
];

/** Copied by spreading, which keeps items of this width small and fast to read. */
const TEMPLATE: Item = JSON.parse(
  JSON.stringify(
    Object.fromEntries(
      Array.from({ length: COLUMNS }, (_, column) => [`attribute${column}`, VALUES[column % VALUES.length]]),
    ),
  ),
);

/**
 * benchItems(100_000, 100) gives CUSTOMER#100000 to CUSTOMER#100099. The spread is shallow, so all
 * items share the template's nested lists and objects.
 */
export function benchItems(start: number, count: number): Item[] {
  return Array.from({ length: count }, (_, offset) => ({
    ...TEMPLATE,
    attribute0: `CUSTOMER#${start + offset}`,
    attribute1: start + offset,
  }));
}

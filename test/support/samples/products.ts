/*
 * Turns a short catalogue into the products table. Each row becomes one product or several colour
 * variants, and each of these gets its own stock and optional details from a seeded generator. The
 * orders copy sku, name and price from the result.
 */
import { SampleRandom } from './SampleRandom';
import { defineTable, type SampleTable } from './SampleTable';

/** Category, name and price in cents. */
const CATALOGUE: readonly [category: string, name: string, cents: number][] = [
  ['coffee', 'Pour-over dripper', 2890],
  ['coffee', 'Hand grinder', 8450],
  ['coffee', 'House blend, 1 kg', 2400],
  ['coffee', 'Gooseneck kettle', 6990],
  ['coffee', 'Paper filters, 100 pieces', 590],
  ['ceramics', 'Stoneware mug', 1850],
  ['ceramics', 'Espresso cups, set of 4', 4200],
  ['ceramics', 'Serving bowl', 3975],
  ['ceramics', 'Bud vase', 2225],
  ['kitchen', 'Walnut cutting board', 5400],
  ['kitchen', 'Linen apron', 3690],
  ['kitchen', 'Kitchen scale', 3299],
  ['kitchen', 'Cast-iron pan', 7450],
  ['garden', 'Herb planter', 2799],
  ['garden', 'Copper watering can', 4850],
  ['garden', 'Bypass secateurs', 3120],
  ['stationery', 'Dotted notebook', 1475],
  ['stationery', 'Brass pen', 3800],
  ['stationery', 'Desk calendar', 1690],
  ['travel', 'Canvas weekender', 12_900],
  ['travel', 'Insulated bottle', 2950],
  ['travel', 'Packing cubes, set of 3', 3450],
];
/** They come in one kind only. */
const WITHOUT_COLOUR = ['House blend, 1 kg', 'Paper filters, 100 pieces', 'Desk calendar'];
const COLOURS = ['chalk', 'moss', 'ink', 'clay', 'sand', 'rust'];

export interface SampleProduct extends Record<string, unknown> {
  sku: string;
  name: string;
  price: number;
}

/**
 * The catalogue's order matters: moving a row shifts the draws of those after it.
 */
const random = new SampleRandom(23);

export const PRODUCTS: SampleProduct[] = CATALOGUE.flatMap(([category, name, cents], row) => {
  // The number is the row's position plus 100: row 0 gives COF-100, and its moss variant
  // COF-100-MOSS. A row inserted higher up renumbers those below.
  const sku = `${category.slice(0, 3).toUpperCase()}-${100 + row}`;
  // A product without colours keeps the plain sku and draws nothing here. The others get two to
  // five different colours, so no sku occurs twice.
  const kinds = WITHOUT_COLOUR.includes(name)
    ? [{ sku, name }]
    : random
        .some(COLOURS, random.integer(2, 5))
        .map(colour => ({ sku: `${sku}-${colour.toUpperCase()}`, name: `${name} (${colour})` }));
  // Variants of a row share category and price; the rest is drawn for each.
  return kinds.map(kind => ({
    ...kind,
    category,
    price: cents / 100,
    stock: random.chance(10) ? 0 : random.integer(3, 640),
    isDiscontinued: random.chance(8),
    packageSizesCm: new Set(random.some([12, 18.5, 24, 36, 50], 3)),
    ...(random.chance(50) && { rating: { average: random.integer(32, 50) / 10, votes: random.integer(3, 900) } }),
    ...(random.chance(40) && { thumbnail: random.bytes(24) }),
  }));
});

/**
 * The index sorts by price within a category, which is why the price is stored as a number.
 */
export const productsTable: SampleTable = {
  definition: defineTable('products', { sku: 'S' }, { 'by-category': { category: 'S', price: 'N' } }),
  items: PRODUCTS,
};

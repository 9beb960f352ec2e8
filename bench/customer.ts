/*
 * Makes the item that stands for a given index, for the servers of the benchmarks to send. Nothing
 * in it is random, so the same index gives the same content in every process and every run.
 */
import type { Item } from '../src/shared/values';

/** About 1 KB; every tenth item has an attribute that the others lack. */
export function customer(index: number): Item {
  // Index 9, for example, gives a balance of 712.71, isActive false and a discount of 5. For index
  // 10 the last spread gets false, which adds no attribute at all.
  return {
    pk: `CUSTOMER#${index}`,
    sk: 'PROFILE',
    name: `Customer number ${index}`,
    email: `customer${index}@example.com`,
    createdAt: 1_700_000_000_000 + index * 977,
    balance: (index * 7919) / 100,
    isActive: index % 3 > 0,
    referredBy: null,
    tags: { $set: ['new', 'gift', 'fragile'] },
    address: { street: 'Long Road', number: index % 200, city: 'Springfield', location: { lat: 48.137, lon: 11.575 } },
    orders: [
      { sku: `SKU-${index % 999}`, price: 12.5, count: 2 },
      { sku: `SKU-${index % 777}`, price: 3.25, count: index % 9 },
    ],
    note: 'Leave the parcel with the neighbour, please, and ring the bell twice. '.repeat(7),
    ...(index % 10 === 9 && { discount: 5 }),
  };
}

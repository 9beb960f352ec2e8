// Saves items to a JSON and to a CSV file, against turning the same items into one JSON text without saving it.
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { writeExportFile } from '../src/backend/tables/exportFile';
import type { ExportFormat } from '../src/shared/protocol/tables';
import { compare, conclude } from './harness';

const ITEMS = 200_000;

/** About 1 KB; every tenth item has an attribute that the others lack. */
function customer(index: number) {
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

const items = Array.from({ length: ITEMS }, (_, index) => customer(index));
const directory = await mkdtemp(join(tmpdir(), 'sorvanta-save-'));

async function measure(format: ExportFormat): Promise<void> {
  const ratio = await compare({
    ours: () => writeExportFile({ destination: join(directory, format), format, batches: [{ items }] }),
    reference: () => JSON.stringify(items),
  });
  conclude({ name: `save ${format}`, ratio, limit: 1.7 });
}

try {
  await measure('json');
  await measure('csv');
} finally {
  await rm(directory, { recursive: true });
}

// Saves items to a JSON and to a CSV file, against turning each of the same items into JSON text without saving it.
// One text for all of them would be an easier match: it takes longer to make.
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { writeExportFile } from '../src/backend/tables/exportFile';
import type { ExportFormat } from '../src/shared/protocol/tables';
import { customer } from './customer';
import { compare, conclude } from './harness';

const ITEMS = 200_000;

const items = Array.from({ length: ITEMS }, (_, index) => customer(index));
const directory = await mkdtemp(join(tmpdir(), 'sorvanta-save-'));

async function measure(format: ExportFormat): Promise<void> {
  const ratio = await compare({
    ours: () => writeExportFile({ destination: join(directory, format), format, batches: [{ items }] }),
    reference: () => {
      for (const item of items) JSON.stringify(item);
    },
  });
  conclude({ name: `save ${format}`, ratio, limit: 1.7 });
}

try {
  await measure('json');
  await measure('csv');
} finally {
  await rm(directory, { recursive: true });
}

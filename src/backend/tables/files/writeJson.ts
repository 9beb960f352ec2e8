import type { LosslessValue } from '../../../shared/values';
import type { CreateFile } from './replaceFile';
import type { TemporaryTextFile } from './TemporaryTextFile';

/** Writes a JSON list with each item on a line of its own. */
export async function writeJson(
  create: CreateFile,
  batches: AsyncIterable<LosslessValue[]>,
): Promise<TemporaryTextFile> {
  const file = create();
  await file.write('[');
  let separator = '\n  ';
  for await (const items of batches) {
    for (const item of items) {
      const written = file.write(separator + JSON.stringify(item));
      if (written) await written;
      separator = ',\n  ';
    }
  }
  await file.write('\n]\n');
  await file.close();
  return file;
}

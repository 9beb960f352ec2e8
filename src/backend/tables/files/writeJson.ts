/*
 * Streams batches of items into one temporary file as a JSON list, flushing whenever its text is
 * full, and returns the file closed.
 */
import type { LosslessValue } from '../../../shared/values';
import { addJsonItem } from './addJson';
import type { CreateFile } from './replaceFile';
import type { TemporaryTextFile } from './TemporaryTextFile';

/** Writes a JSON list with each item on a line of its own. */
export async function writeJson(
  create: CreateFile,
  batches: AsyncIterable<LosslessValue[]>,
): Promise<TemporaryTextFile> {
  const file = create();
  file.text.add('[');
  // Goes before each item, so no comma trails the last one; without items the file is still a
  // valid empty list.
  let separator = '\n  ';
  for await (const items of batches) {
    for (const item of items) {
      file.text.add(separator);
      addJsonItem(file.text, item);
      if (file.text.isFull) await file.flush();
      separator = ',\n  ';
    }
  }
  file.text.add('\n]\n');
  await file.close();
  return file;
}

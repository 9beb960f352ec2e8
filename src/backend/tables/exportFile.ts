import { extname } from 'node:path';
import type { ExportFormat } from '../../shared/protocol/tables';
import type { LosslessValue } from '../../shared/values';
import { TABLE_NOT_LOADED } from './dataRequestError';
import { replaceFile } from './files/replaceFile';
import { writeCsv } from './files/writeCsv';
import { writeJson } from './files/writeJson';

export class ExportCancelledError extends Error {
  override readonly name = 'ExportCancelledError';
  constructor() {
    super('Export cancelled');
  }
}

export interface ExportFileOptions {
  destination: string;
  format: ExportFormat;
  batches: AsyncIterable<{ items: LosslessValue[] }> | Iterable<{ items: LosslessValue[] }>;
  signal?: AbortSignal | undefined;
  /** Told the number of items of each batch once it is written. */
  onBatchWritten?: ((itemCount: number) => void) | undefined;
}

/** Writes all items to a file. Whatever stops it, the destination stays as it was and nothing is left beside it. */
export async function writeExportFile(options: ExportFileOptions): Promise<void> {
  const { destination, format, signal } = options;
  if (!destination?.trim()) throw new Error('Export destination is required');
  if (format !== 'json' && format !== 'csv') throw new Error('Export format must be json or csv');
  const write = format === 'json' ? writeJson : writeCsv;
  try {
    signal?.throwIfAborted();
    await replaceFile({ destination, suffix: 'export.tmp', signal }, create => write(create, itemsOf(options)));
  } catch (failure) {
    throw signal?.aborted ? new ExportCancelledError() : failure;
  }
}

/** Writes a text to a file, which stays as it was when that fails. */
export async function saveTextFile(path: string, text: string): Promise<void> {
  if (!path?.trim()) throw new Error('Save destination is required');
  await replaceFile({ destination: path, suffix: 'save.tmp' }, async create => {
    const file = create();
    file.text.add(text);
    await file.close();
    return file;
  });
}

export function exportFormatOf(path: string): ExportFormat {
  switch (extname(path).toLowerCase()) {
    case '.json':
      return 'json';
    case '.csv':
      return 'csv';
    default:
      throw new Error('Export path must end in .json or .csv');
  }
}

/** Why a file could not be written, short enough for a notification. */
export function exportErrorText(failure: unknown): string {
  if (failure instanceof Error && failure.message) {
    const { message, code } = failure as NodeJS.ErrnoException;
    // The code for a table that is not loaded is the program's own, and tells the user nothing.
    const isNamed = typeof code !== 'string' || message.startsWith(code) || code === TABLE_NOT_LOADED.code;
    return (isNamed ? message : `${code}: ${message}`).slice(0, 600);
  }
  return (JSON.stringify(failure) ?? String(failure)).slice(0, 200);
}

/** Every batch counts as written when the next one is asked for. */
async function* itemsOf({ batches, signal, onBatchWritten }: ExportFileOptions): AsyncGenerator<LosslessValue[]> {
  for await (const { items } of batches) {
    signal?.throwIfAborted();
    yield items;
    onBatchWritten?.(items.length);
  }
}

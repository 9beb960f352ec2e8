import { JsonRowParser } from './JsonRowParser';
import type { FileHints, RowParser } from './RowParser';
import { readTextFile } from './readTextFile';

export const IMPORT_EXTENSIONS = ['.csv', '.json'];

export interface ImportSource {
  filePath: string;
  /** In lower case, with its dot. */
  extension: string;
  keyNames: readonly string[];
}

/** The rows of one piece of the file. */
export interface RowsRead {
  rows: unknown[];
  bytes: number;
  /** Come with the last rows. */
  hints?: FileHints;
}

/** Reads the rows of a file. Whatever is wrong with the file ends it with a sentence that names the row. */
export async function* readRows(source: ImportSource, signal: AbortSignal): AsyncGenerator<RowsRead> {
  const parser = await createParser(source);
  for await (const { bytes, isCutOff } of readTextFile(source.filePath, signal)) {
    yield { rows: parser.read(bytes), bytes: bytes.length };
    if (isCutOff) throw new Error(`${parser.place} is not UTF-8 text. Save the file as UTF-8 and choose it again.`);
  }
  const rows = parser.end();
  yield { rows, bytes: 0, hints: parser.hints };
}

async function createParser({ extension, keyNames }: ImportSource): Promise<RowParser> {
  if (extension !== '.csv') return new JsonRowParser();
  // Its library would slow every start of the program.
  const { CsvRowParser } = await import('./CsvRowParser');
  return new CsvRowParser(keyNames);
}

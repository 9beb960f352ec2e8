import { constants } from 'node:fs';
import { access } from 'node:fs/promises';
import { dirname } from 'node:path';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { exportErrorText, exportFormatOf, writeExportFile } from '../../tables/exportFile';
import { type TableFinder, workOnTable } from '../../tables/requests/serveTable';
import { type RetryOptions, retryWithBackoff } from '../../tables/retry';
import { exportRetries } from './exportRetries';

const ITEMS_PER_PAGE = 250;

export interface TableExport {
  tablePath: string;
  /** Its ending, .json or .csv, decides about the format. */
  path: string;
  signal: AbortSignal;
  /** Told how many items are written so far, after every page. */
  onProgress?: (itemCount: number) => void;
  retry?: RetryOptions | undefined;
}

/** Writes all items of a table to a file. Whatever stops it, the file stays as it was and nothing is left beside it. */
export function exportToFile(
  store: TableFinder,
  { tablePath, path, signal, onProgress, retry }: TableExport,
): Promise<{ itemCount: number }> {
  const notLoaded = () => `Table not found for ${tablePath}`;
  return workOnTable(store, tablePath, { notLoaded, signal }, async table => {
    let itemCount = 0;
    // The writer notices only when it has collected a good deal of the table.
    await access(dirname(path), constants.W_OK);
    await writeExportFile({
      destination: path,
      format: exportFormatOf(path),
      batches: scanBatches(table, signal, retry),
      signal,
      onBatchWritten: count => {
        itemCount += count;
        onProgress?.(itemCount);
      },
    });
    return { itemCount };
  });
}

type StartKey = Awaited<ReturnType<DynamoTable['scanForExport']>>['LastEvaluatedKey'];

/** Reads the table page by page, so that no more than one page is in memory. */
async function* scanBatches(table: DynamoTable, signal: AbortSignal, retry?: RetryOptions) {
  const { tableName: TableName } = table;
  let start: StartKey;
  do {
    const input = { TableName, Limit: ITEMS_PER_PAGE, ExclusiveStartKey: start };
    const { Items, LastEvaluatedKey } = await retryWithBackoff(
      () => table.scanForExport(input, signal),
      exportRetries(signal, retry),
    ).catch(failure => {
      throw readFailure(table, failure);
    });
    yield { items: Items };
    if (LastEvaluatedKey && JSON.stringify(LastEvaluatedKey) === JSON.stringify(start)) {
      throw new Error('DynamoDB scan returned the same pagination key twice');
    }
    start = LastEvaluatedKey;
  } while (start);
}

/** Whoever reads it may have several exports running, and many tables of that name. */
function readFailure({ tableName, region, profile }: DynamoTable, cause: unknown): Error {
  const place = `table ${tableName} (${profile.name}, ${region})`;
  return new Error(`Reading ${place} failed: ${exportErrorText(cause)}`, { cause });
}

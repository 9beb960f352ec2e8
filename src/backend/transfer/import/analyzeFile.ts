/*
 * Feeds the rows of a file batch by batch into an analysis that the caller owns, and reports
 * progress on the way. What it returns describes the file for a later import. If reading fails or
 * is aborted, it throws and the analysis keeps the rows added so far.
 */
import { stat } from 'node:fs/promises';
import type { ImportAnalysisProgress } from '../../../shared/protocol/transfer';
import type { AnalyzedFile } from './AnalyzedFiles';
import type { FileAnalysis } from './FileAnalysis';
import { type ImportSource, readRows } from './reading/readRows';

const PROGRESS_INTERVAL_MS = 250;

/** Reads the whole file into the analysis, and gives what an import has to know of it. */
export async function analyzeFile(
  source: ImportSource,
  analysis: FileAnalysis,
  signal: AbortSignal,
  onProgress: (progress: Omit<ImportAnalysisProgress, 'requestId'>) => void,
): Promise<Omit<AnalyzedFile, 'tablePath'>> {
  // Taken before the first row is read, so a write during the reading leaves a later time on the
  // disk than the one returned.
  const file = await stat(source.filePath);
  if (!file.isFile()) throw new Error('The selected import path is not a regular file.');
  const { size, mtimeMs } = file;
  let bytesRead = 0;
  let lastProgress = Date.now();
  for await (const { rows, bytes, hints } of readRows(source, signal)) {
    for (const row of rows) analysis.addRow(row);
    bytesRead += bytes;
    // Not every batch has hints; the latest ones replace those before.
    if (hints) analysis.hints = hints;
    if (Date.now() - lastProgress < PROGRESS_INTERVAL_MS) continue;
    lastProgress = Date.now();
    onProgress({ bytesRead, totalBytes: size, rowsRead: analysis.totalRows });
  }
  // A reading that merely stopped early on an abort must not pass for a whole file.
  signal.throwIfAborted();
  const { columns, totalRows, compatibleRows } = analysis;
  const { jsonColumns } = analysis.hints;
  return { ...source, columns, jsonColumns, size, mtimeMs, totalRows, compatibleRows, createdAt: Date.now() };
}

import { createReadStream } from 'node:fs';
import type { LosslessValue } from '../../../shared/values';
import { CsvLines, toRow } from './CsvLines';
import type { CreateFile } from './replaceFile';
import type { TemporaryTextFile } from './TemporaryTextFile';

/** Rows that were written while only so many columns were known. */
interface Section {
  columns: number;
  rows: number;
}

/**
 * Writes a row for each item below a header of all columns. Only when a later batch brings further columns,
 * everything is copied once more, below the full header.
 */
export async function writeCsv(
  create: CreateFile,
  batches: AsyncIterable<LosslessValue[]>,
): Promise<TemporaryTextFile> {
  const file = create();
  const lines = new CsvLines();
  const sections: Section[] = [];
  /** Items without attributes that came before the first column: a projection can leave nothing of an item. */
  let emptyRows = 0;
  for await (const items of batches) {
    const rows = items.map(toRow);
    for (const row of rows) lines.addColumnsOf(row);
    if (lines.columnCount === 0) {
      emptyRows += rows.length;
      continue;
    }
    if (sections.length === 0) {
      file.text.add(lines.header() + `${','.repeat(lines.columnCount - 1)}\n`.repeat(emptyRows));
      sections.push({ columns: lines.columnCount, rows: emptyRows });
    }
    for (const row of rows) {
      lines.addRow(file.text, row);
      if (file.text.isFull) await file.flush();
    }
    sections.push({ columns: lines.columnCount, rows: rows.length });
  }
  await file.close();
  const isComplete = sections.every(section => section.columns === lines.columnCount);
  return isComplete ? file : copyBelowFullHeader({ file, create, lines, sections });
}

interface UnevenRows {
  file: TemporaryTextFile;
  create: CreateFile;
  lines: CsvLines;
  sections: Section[];
}

async function copyBelowFullHeader({ file, create, lines, sections }: UnevenRows): Promise<TemporaryTextFile> {
  const copy = create();
  copy.text.add(lines.header());
  const missingCells = missingCellsOf(sections, lines.columnCount);
  let isHeader = true;
  for await (const row of readRows(file.path)) {
    if (!isHeader) {
      copy.text.add(`${row.slice(0, -1)}${missingCells.next().value}\n`);
      if (copy.text.isFull) await copy.flush();
    }
    isHeader = false;
  }
  await copy.close();
  return copy;
}

/** What each row lacks at its end. */
function* missingCellsOf(sections: Section[], columns: number): Generator<string, string> {
  for (const section of sections) {
    const cells = ','.repeat(columns - section.columns);
    for (let row = 0; row < section.rows; row++) yield cells;
  }
  return '';
}

async function* readRows(path: string): AsyncGenerator<string> {
  let text = '';
  for await (const chunk of createReadStream(path, { encoding: 'utf8', highWaterMark: 1024 * 1024 })) {
    text += chunk;
    let start = 0;
    for (let end = endOfRow(text, start); end > 0; end = endOfRow(text, start)) {
      yield text.slice(start, end);
      start = end;
    }
    text = text.slice(start);
  }
}

/** Where the next row begins; 0 when this one is not complete. Line feeds between quotes belong to a cell. */
function endOfRow(text: string, start: number): number {
  let lineFeed = text.indexOf('\n', start);
  let quote = text.indexOf('"', start);
  while (quote >= 0 && quote < lineFeed) {
    const closing = text.indexOf('"', quote + 1);
    if (closing < 0) return 0;
    if (closing > lineFeed) lineFeed = text.indexOf('\n', closing);
    quote = text.indexOf('"', closing + 1);
  }
  return lineFeed + 1;
}

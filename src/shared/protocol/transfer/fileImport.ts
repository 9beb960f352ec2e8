import type { Item } from '../../values/types';
import type { AttributeDefinition } from '../tables';

/** First step: the file is read once and analysed. */
export interface ReadFileForImportRequest {
  /** A .csv or .json file. */
  filePath: string;
  tablePath: string;
  /** The backend chooses one when it is absent. */
  requestId?: string | undefined;
}

export interface ImportAnalysisProgress {
  requestId: string;
  bytesRead: number;
  totalBytes: number;
  rowsRead: number;
}

/** Sent once for each analysis. One that failed has an `error` and whatever was counted before. */
export interface ImportAnalysis {
  /** In lower case, with its dot. */
  extension: string;
  requestId: string;
  /** Names the analysed file in the second step; the same text as `requestId`. */
  handleId: string;
  totalRows: number;
  /** Rows with usable key attributes. */
  compatibleRows: number;
  columns: string[];
  /** Columns without a value in any row. */
  emptyColumns: string[];
  /** Some row has a column without a value. */
  hasEmptyValues: boolean;
  /** The first compatible rows as they stand in the file. */
  importableRecordsHead: Item[];
  attributeTypes: Record<string, AttributeDefinition['AttributeType']>;
  /**
   * The columns whose texts stand for lists, maps and the like. Absent when the file does not tell texts from other
   * values, so that somebody has to say what its columns hold.
   */
  jsonColumns?: readonly string[] | undefined;
  /** The columns of texts in which some are JSON, and stay texts. */
  textColumnsWithJson: readonly string[];
  /** The types that the columns seem to have, by all their values and by what the table holds. */
  columnTypes: Record<string, ImportColumnType>;
  /** Columns that must have their type, whatever their values look like: postcodes are texts, for instance. */
  certainColumns: readonly string[];
  failures: ImportFailure[];
  /** Failed rows that `failures` has no room for. */
  omittedFailureCount: number;
  error?: string | undefined;
  cancelled?: boolean | undefined;
}

export interface ImportFailure {
  /** Counted from 1, without a header line. Absent for rows that were never reached. */
  row?: number | undefined;
  code: string;
  message: string;
  /** The key attributes, shortened for display. */
  key?: Record<string, string | number | boolean> | undefined;
}

/** What happens to a row whose key is already in the table. */
export const MERGING_STRATEGIES = [
  'Skip Conflicts',
  'Overwrite Conflicts',
  'Merge (Prefer Imported Data)',
  'Merge (Prefer Data in the Table)',
] as const;
export type MergingStrategy = (typeof MERGING_STRATEGIES)[number];

export const IMPORT_COLUMN_TYPES = [
  'string',
  'number',
  'boolean',
  'list (array)',
  'set (array)',
  'map (object)',
  'binary',
  'exclude attribute',
] as const;
export type ImportColumnType = (typeof IMPORT_COLUMN_TYPES)[number];

export interface ColumnConversion {
  field: string;
  type: ImportColumnType;
}

/** Second step: the rows are written. */
export interface ImportRequest {
  handleId: string;
  tablePath: string;
  /** Rows written at a time, 1 to 500. */
  concurrency: number;
  /** A column that is not named keeps its values as read. */
  conversion: ColumnConversion[];
  mergingStrategy: MergingStrategy;
  keepEmptyStrings: boolean;
  skipEmptyValues: boolean;
}

/** Stops the step that runs under the handle, else under the request id. */
export interface ImportCancelRequest {
  handleId?: string | undefined;
  requestId?: string | undefined;
}

export type ImportProgress = ImportState | ImportRefusal;

/** An import that never began. */
export interface ImportRefusal {
  handleId: string;
  tablePath: string;
  isFinished: true;
  error: string;
}

/** All counts are rows of the file. */
export interface ImportState {
  handleId: string;
  tablePath: string;
  /** Rows in the file. */
  toImport: number;
  compatibleRows: number;
  /** The last row that was read. */
  seenCount: number;
  processedCount: number;
  /** Both are the rows written, whichever way. */
  importedCount: number;
  writtenCount: number;
  overwrittenCount: number;
  mergedCount: number;
  skippedCount: number;
  failedCount: number;
  /** Rows that were sent, but got no answer: the table may hold them all the same. */
  unansweredCount: number;
  /** Rows that a cancelled import left undone. */
  cancelledCount: number;
  /** Alone says that the import has ended: after an `error` other rows may still be written. */
  isFinished: boolean;
  cancelled: boolean;
  error?: string | undefined;
  failures: ImportFailure[];
  omittedFailureCount: number;
  /** The path of this import's own log. */
  logFile: string;
}

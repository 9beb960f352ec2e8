/*
 * A request to save results brings either items with a format or ready contents, and the answer
 * repeats its id and file name.
 */
import type { LosslessValue } from '../../values/types';

export type ExportFormat = 'json' | 'csv';

/**
 * Testing `items` tells the two forms apart; `contents` may be absent from both.
 */
export type SaveResultsRequest = {
  requestId: string;
  /** A path; in browser mode the name of a download. */
  fileName: string;
} & (
  | { items: LosslessValue[]; format: ExportFormat; contents?: undefined }
  | { contents?: string | undefined; items?: undefined; format?: undefined }
);

export type SaveResultsResult = { requestId: string; fileName: string } & (
  | { status: 'OK'; error?: undefined }
  | { error: string; status?: undefined }
);

import type { Outcome } from './outcome';
import type { TableRequest } from './tables';

export type * from './tableTools/backups';
export * from './tableTools/insights';
export type * from './tableTools/manyItems';
export * from './tableTools/operations';
export type * from './tableTools/streamTail';
export * from './tableTools/vectorSearch';

/** Asks for a model of the table for the single-table designer. */
export interface ImportTableModelRequest extends TableRequest {
  /** Items to learn from, 1 to 10,000. */
  limit: number;
}

export interface ImportTableModelProgress {
  requestId: string;
  message: string;
  percent: number;
}

export type ImportTableModelResponse = { requestId: string } & Outcome<
  { /** A model file as JSON text. */ model: string },
  { code: string; message: string }
>;

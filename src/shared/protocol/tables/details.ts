import type { TableDescription, TimeToLiveDescription } from './descriptions';
import type { RequestFailure } from './failures';

export interface TableDetailsRequest {
  tablePath: string;
  /** The tab that asks. */
  key: string;
}

export interface TableDetails {
  Table: TableDescription;
  /** Absent when the time to live could not be read. */
  TimeToLiveDescription?: TimeToLiveDescription | undefined;
}

export type TableDetailsResult = { path: string; key: string } & (
  | (TableDetails & { place?: string; error?: undefined })
  | { error: RequestFailure; Table?: undefined; TimeToLiveDescription?: undefined }
);

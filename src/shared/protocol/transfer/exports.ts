/*
 * Into a local file
 */

export interface ExportRequest {
  /** The backend chooses one when it is absent. */
  requestId?: string | undefined;
  tablePath: string;
  /** Ends in .json or .csv; in browser mode the name of a download. */
  path: string;
  estimatedTotal?: number | undefined;
}

/** The last record of an export has `finish`; `done` counts the items written. */
export type ExportProgress = { requestId: string } & (
  | { finish: boolean; done: number; estimatedTotal?: number | undefined; error?: undefined }
  | {
      finish: true;
      error: string;
      /** These two are absent when an export with that id was already running. */
      cancelled?: boolean | undefined;
      done?: number | undefined;
    }
);

/*
 * By DynamoDB, into S3
 */

export interface S3ExportRequest {
  /** The backend chooses one when it is absent. */
  requestId?: string | undefined;
  tablePath: string;
  /** As in s3://bucket or s3://bucket/prefix. */
  s3Path: string;
  /** An account of 12 digits. */
  s3BucketOwner?: string | undefined;
  exportFormat?: 'DYNAMODB_JSON' | 'ION' | undefined;
}

/** The last record of an export has `finish`. */
export type S3ExportProgress = { requestId: string } & (S3ExportRunning | S3ExportCompleted | S3ExportFailure);

export interface S3ExportRunning {
  finish: false;
  exportArn: string;
  exportStatus: string;
  /** Status checks so far. */
  pollCount: number;
  error?: undefined;
}

export interface S3ExportCompleted {
  finish: true;
  exportArn: string;
  exportStatus: 'COMPLETED';
  pollCount: number;
  bucket: string;
  /** The prefix in the bucket, possibly empty. */
  path: string;
  error?: undefined;
}

export interface S3ExportFailure {
  finish: true;
  error: string;
  exportArn?: string | undefined;
  exportStatus?: string | undefined;
  pollCount?: number | undefined;
  /** Only the watching has ended: AWS goes on with the export. */
  background?: boolean | undefined;
  cancelled?: boolean | undefined;
}

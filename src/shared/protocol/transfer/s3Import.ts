import type { Outcome } from '../outcome';
import type { CreateTableParams, TableRequest } from '../tables';

/*
 * A new table from objects in S3, made by DynamoDB
 */

export interface ImportTableRequest extends TableRequest {
  profile: string;
  region: string;
  params: ImportTableParams;
}

/** Input of ImportTable. */
export interface ImportTableParams {
  S3BucketSource: {
    S3Bucket: string;
    /** Absent: the profile's own account. */
    S3BucketOwner?: string | undefined;
    S3KeyPrefix?: string | undefined;
  };
  InputFormat: 'CSV' | 'DYNAMODB_JSON' | 'ION';
  InputCompressionType?: 'NONE' | 'GZIP' | 'ZSTD' | undefined;
  TableCreationParameters: CreateTableParams;
  /** A second request with the same token starts no second import; absent: the request id. */
  ClientToken?: string | undefined;
}

export interface ImportTableSuccess extends TableRequest {
  description?: ImportTableDescription | undefined;
}

export interface ImportTableFailure extends TableRequest {
  error: string;
}

/*
 * Converting objects to the form that DynamoDB imports
 */

export interface S3ConversionRequest {
  requestId: string;
  profile: string;
  region: string;
  bucket: string;
  /** Empty: the whole bucket. */
  prefix: string;
  /** An account of 12 digits. */
  bucketOwner?: string | undefined;
  /** Unless false, looks at the first items and writes nothing. */
  dryRun?: boolean | undefined;
}

/** "tagged" is this program's own lossless JSON; "unknown" also stands for a mixture. */
export type S3ItemFormat = 'dynamodb-json' | 'tagged' | 'plain' | 'unknown';

export interface S3ConversionSummary {
  requestId: string;
  dryRun: boolean;
  bucket: string;
  prefix: string;
  /** Where the converted objects go. */
  convertedPrefix: string;
  detectedFormat: S3ItemFormat;
  objects: S3ConversionObject[];
  /** A dry run saw enough before the end. */
  truncated: boolean;
  itemsInspected: number;
  itemsConverted: number;
  itemsFailed: number;
  /** The first failures. */
  problems: { key: string; row: number; message: string }[];
  error?: string | undefined;
  cancelled?: boolean | undefined;
}

export interface S3ConversionObject {
  key: string;
  /** In bytes. */
  size: number;
  format: S3ItemFormat;
  items: number;
  failed: number;
  /** Why it was not converted, or not wholly. */
  skippedReason?: string | undefined;
  convertedKey?: string | undefined;
}

export interface S3ConversionProgress {
  requestId: string;
  phase: 'listing' | 'sampling' | 'converting';
  objectKey?: string | undefined;
  objectsDone: number;
  objectsTotal: number;
  itemsConverted: number;
  itemsFailed: number;
}

/*
 * Imports and exports that DynamoDB runs or has run
 */

export interface ImportsExportsRequest {
  /** A profile's name, or the path of any of its tables. */
  tablePath: string;
  requestId: string;
  key?: string | undefined;
}

export interface ImportsExportsResult {
  requestId: string;
  /** These two come from the request. */
  path: string;
  key?: string | undefined;
  regions: RegionJobs[];
  /** Every failure; one without a region concerns the whole profile. */
  errors: { region?: string | undefined; message: string }[];
  error?: string | undefined;
}

export interface RegionJobs {
  region: string;
  imports: { ImportSummaryList: ImportSummary[] };
  exports: ExportDescription[];
  error?: string | undefined;
}

export interface ImportDetailsRequest {
  requestId: string;
  importArn: string;
  profile: string;
}

export type ImportDetailsResult = {
  requestId: string;
  importArn: string;
  /** Nothing will change any more, so there is no need to ask again. */
  isTerminal: boolean;
} & Outcome<{ data: { ImportTableDescription?: ImportTableDescription | undefined } }, string>;

/*
 * Records of DynamoDB, with the members that this program reads. Others travel along untouched.
 */

export interface ImportSummary {
  ImportArn?: string | undefined;
  ImportStatus?: string | undefined;
  TableArn?: string | undefined;
  StartTime?: Date | undefined;
  EndTime?: Date | undefined;
  CloudWatchLogGroupArn?: string | undefined;
}

export interface ImportTableDescription extends ImportSummary {
  FailureMessage?: string | undefined;
  /** An import that is complete can have some, too. */
  ErrorCount?: number | undefined;
}

export interface ExportDescription {
  ExportArn?: string | undefined;
  ExportStatus?: string | undefined;
  TableArn?: string | undefined;
  ItemCount?: number | undefined;
  BilledSizeBytes?: number | undefined;
  StartTime?: Date | undefined;
  EndTime?: Date | undefined;
  S3Bucket?: string | undefined;
  S3Prefix?: string | undefined;
  ExportFormat?: string | undefined;
  FailureMessage?: string | undefined;
}

import type { ImportTableParams } from '../../../../shared/protocol/transfer';
import { isAwsAccountId } from '../../../../shared/text/s3Objects';

export const S3_BUCKET_OWNER_OPTIONS = ['This AWS Account', 'A different AWS account'] as const;
export const S3_COMPRESSION_OPTIONS = ['No compression', 'GZIP', 'ZSTD'] as const;
export const S3_FORMAT_OPTIONS = ['DynamoDB JSON', 'Amazon Ion', 'CSV'] as const;

export type S3Compression = (typeof S3_COMPRESSION_OPTIONS)[number];
export type S3Format = (typeof S3_FORMAT_OPTIONS)[number];

/** Where a new table's items come from, as the form holds it. */
export interface ImportSource {
  url: string;
  bucketOwner: (typeof S3_BUCKET_OWNER_OPTIONS)[number];
  accountNumber: string;
  compression: S3Compression;
  format: S3Format;
  /** The objects are first written again in a form that DynamoDB imports. */
  isConverted: boolean;
}

export const NO_SOURCE: ImportSource = {
  url: '',
  bucketOwner: 'This AWS Account',
  accountNumber: '',
  compression: 'No compression',
  format: 'DynamoDB JSON',
  isConverted: false,
};

export interface S3Address {
  bucket: string;
  /** Empty: the whole bucket. */
  prefix: string;
}

/** Fails with a sentence for the user. */
export function parseS3Url(text: string): S3Address {
  const [, bucket, prefix = ''] = /^s3:\/\/([^/]+)(?:\/+(.*))?$/s.exec(text.trim()) ?? [];
  if (!bucket) throw new Error('Enter an S3 URL such as s3://bucket/path/to/data.');
  return { bucket, prefix };
}

/** As the backend asks for it. Fails with a sentence for the user. */
export function resolveSource(source: ImportSource): S3Address & { bucketOwner?: string } {
  const address = parseS3Url(source.url);
  if (source.bucketOwner === 'This AWS Account') return address;
  const bucketOwner = source.accountNumber.trim();
  if (!isAwsAccountId(bucketOwner)) throw new Error("Enter the source bucket owner's 12-digit AWS account ID.");
  return { ...address, bucketOwner };
}

const INPUT_FORMATS = { CSV: 'CSV', 'DynamoDB JSON': 'DYNAMODB_JSON', 'Amazon Ion': 'ION' } as const;

function toCompressionType(compression: S3Compression): 'NONE' | 'GZIP' | 'ZSTD' {
  return compression === 'No compression' ? 'NONE' : compression;
}

/** What ImportTable is sent beside the table. */
export function importParamsOf(source: ImportSource): Omit<ImportTableParams, 'TableCreationParameters'> {
  const { bucket, prefix, bucketOwner } = resolveSource(source);
  return {
    S3BucketSource: {
      ...(bucketOwner && { S3BucketOwner: bucketOwner }),
      S3Bucket: bucket,
      ...(prefix && { S3KeyPrefix: prefix }),
    },
    InputFormat: INPUT_FORMATS[source.format],
    InputCompressionType: toCompressionType(source.compression),
  };
}

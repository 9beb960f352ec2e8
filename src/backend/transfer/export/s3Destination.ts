/*
 * Turns the S3 path, bucket owner and format of a request into the parameters of an export call.
 * The checks run in the order path form, bucket name, prefix, owner, format, and the first that
 * fails throws, so the user reads of one fault at a time.
 */
import type { S3ExportRequest } from '../../../shared/protocol/transfer';
import { isAwsAccountId, isS3BucketName } from '../../../shared/text/s3Objects';

/** As ExportTableToPointInTime wants them. */
export interface S3Destination {
  S3Bucket: string;
  S3Prefix?: string;
  S3BucketOwner?: string;
  ExportFormat: 'DYNAMODB_JSON' | 'ION';
}

// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what it looks for.
const REFUSED_IN_PREFIX = /^\/|[\\?#\u0000-\u001f\u007f]|(?:^|\/)\.{1,2}(?:\/|$)/;

/** Reads where an export goes. Fails with a sentence for the user. */
export function checkS3ExportDestination(request: S3ExportRequest): S3Destination {
  const { s3Path, s3BucketOwner = '', exportFormat = 'DYNAMODB_JSON' } = request;
  const [, bucket, prefix = ''] = /^s3:\/\/([^/]+)(?:\/(.*))?$/s.exec(s3Path.trim()) ?? [];
  if (!bucket) throw new Error('S3 destination must use the form s3://bucket/optional-prefix');
  if (!isS3BucketName(bucket)) throw new Error('S3 bucket name is invalid');
  if (REFUSED_IN_PREFIX.test(prefix)) throw new Error('S3 prefix is invalid');
  const owner = s3BucketOwner.trim();
  if (owner && !isAwsAccountId(owner)) throw new Error('S3 bucket owner must be a 12-digit AWS account ID');
  if (exportFormat !== 'DYNAMODB_JSON' && exportFormat !== 'ION') {
    throw new Error('Export format must be DynamoDB JSON or Amazon Ion');
  }
  // An empty prefix or owner adds no key at all, rather than one with an empty text.
  return {
    S3Bucket: bucket,
    ...(prefix && { S3Prefix: prefix }),
    ...(owner && { S3BucketOwner: owner }),
    ExportFormat: exportFormat,
  };
}

/*
 * Turns a received conversion request into one with trimmed texts and a definite dry run flag, or
 * throws at the first rule that it breaks. Texts are normalised before the format checks, so those
 * checks see the values that the run will use.
 */
import type { S3ConversionRequest } from '../../../../shared/protocol/transfer';
import { isAwsAccountId, isS3BucketName } from '../../../../shared/text/s3Objects';
import { isRecord } from '../../../../shared/values/isRecord';

// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what it looks for.
const REFUSED_IN_PREFIX = /^\/|[\\?#\u0000-\u001f\u007f]/;

/** Gives the request with its defaults and without blanks around the texts. Fails with a sentence for the user. */
export function validateConversionRequest(received: unknown): Required<S3ConversionRequest> {
  if (!isRecord(received)) throw new Error('Conversion request details are required.');
  // A member that is no text reads as empty, so a required one with the wrong type is reported as
  // missing.
  const textOf = (name: keyof S3ConversionRequest) => {
    const value = received[name];
    return typeof value === 'string' ? value.trim() : '';
  };
  const required = (name: keyof S3ConversionRequest, message: string) => {
    const text = textOf(name);
    if (!text) throw new Error(message);
    return text;
  };
  const request = {
    requestId: required('requestId', 'A request ID is required.'),
    profile: required('profile', 'A profile is required.'),
    region: required('region', 'A Region is required.'),
    bucket: textOf('bucket'),
    prefix: textOf('prefix'),
    bucketOwner: textOf('bucketOwner') || undefined,
    dryRun: received.dryRun !== false,
  };
  if (!isS3BucketName(request.bucket)) throw new Error('Enter a valid S3 bucket name (without s3:// or a path).');
  // An empty prefix passes. "in/2024" passes too, while "/in" and "in?x" are refused.
  if (REFUSED_IN_PREFIX.test(request.prefix)) throw new Error('The S3 key prefix is invalid.');
  // A blank owner has become undefined above and skips this check.
  if (request.bucketOwner && !isAwsAccountId(request.bucketOwner)) {
    throw new Error('The S3 bucket owner must be a 12-digit AWS account ID.');
  }
  return request;
}

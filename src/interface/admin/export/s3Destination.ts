import { isAwsAccountId } from '../../../shared/text/s3Objects';

/** Whether an export may go there, as far as that shows without asking AWS. */
export function isS3Destination(path: string, bucketOwner: string): boolean {
  return /^s3:\/\/[^/]+(\/.*)?$/.test(path.trim()) && (bucketOwner === '' || isAwsAccountId(bucketOwner));
}

/** The page of the AWS console that shows what lies in the bucket under the prefix. */
export function s3ConsoleAddress(bucket: string, prefix: string): string {
  const folder = prefix && encodeURIComponent(`${prefix}/`);
  return `https://s3.console.aws.amazon.com/s3/buckets/${encodeURIComponent(bucket)}?prefix=${folder}`;
}

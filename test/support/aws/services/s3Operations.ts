/*
 * Serves S3 calls from buckets that the caller owns and may change between calls. Each handler
 * finds its bucket, object or upload through a helper that throws the matching AWS error, so the
 * handlers themselves deal only with success. Multipart uploads live in a map private to one call
 * of `s3Operations`; their parts reach the bucket only on completion.
 */
import { createHash, randomUUID } from 'node:crypto';
import { AwsError } from '../AwsError';
import type { AwsCall, Members, ServiceOperation } from '../awsCall';
import { pageOf } from '../paging';

/** A bucket in memory. A test may fill and read `objects` directly. */
export interface Bucket {
  /** The account that `x-amz-expected-bucket-owner` is compared with. */
  ownerId: string;
  /** Contents by their keys. */
  objects: Map<string, Buffer>;
}

export function s3Operations(buckets: ReadonlyMap<string, Bucket>): Record<string, ServiceOperation> {
  // Upload id to its parts by part number. An entry lasts from creation until the upload is
  // completed or aborted.
  const uploads = new Map<string, Map<number, Buffer>>();

  function bucketOf({ input, headers }: AwsCall): Bucket {
    const bucket = buckets.get(String(input.Bucket));
    if (!bucket) throw new AwsError('NoSuchBucket', 'The specified bucket does not exist', { status: 404 });
    // The owner is compared only when the header was sent; a missing bucket is reported before a
    // wrong owner.
    const expected = headers['x-amz-expected-bucket-owner'];
    if (expected === undefined || expected === bucket.ownerId) return bucket;
    throw new AwsError('AccessDenied', 'Access Denied', { status: 403 });
  }

  function partsOf({ input }: AwsCall): Map<number, Buffer> {
    const parts = uploads.get(String(input.uploadId));
    if (parts) return parts;
    throw new AwsError('NoSuchUpload', 'The specified upload does not exist.', { status: 404 });
  }

  function objectOf(call: AwsCall): Buffer {
    const content = bucketOf(call).objects.get(String(call.input.Key));
    // An empty Buffer is still truthy, so an object of zero bytes is found and not reported as
    // missing.
    if (content) return content;
    throw new AwsError('NoSuchKey', 'The specified key does not exist.', { status: 404 });
  }

  return {
    HeadBucket: call => bucketOf(call) && {},
    ListObjectsV2: call => listObjects(bucketOf(call), call.input),
    GetObject: call => ({ Body: objectOf(call) }),
    HeadObject: call => ({ Body: objectOf(call) }),
    // Deleting an absent key is no error: `Deleted` is then false.
    DeleteObject: call => ({ Deleted: bucketOf(call).objects.delete(String(call.input.Key)) }),
    PutObject: call => {
      const { Key, Body } = call.input;
      bucketOf(call).objects.set(String(Key), Body as Buffer);
      return { ETag: tagOf(Body as Buffer) };
    },
    CreateMultipartUpload: call => {
      // Called only for its errors, so that no upload is opened for a missing bucket or a wrong
      // owner.
      bucketOf(call);
      const UploadId = randomUUID();
      uploads.set(UploadId, new Map());
      return { Bucket: call.input.Bucket, Key: call.input.Key, UploadId };
    },
    UploadPart: call => {
      const { partNumber, Body } = call.input;
      // Sending a part number again replaces the earlier part.
      partsOf(call).set(Number(partNumber), Body as Buffer);
      return { ETag: tagOf(Body as Buffer) };
    },
    CompleteMultipartUpload: call => {
      // The map keeps the order of arrival, so parts are sorted by number: 10, 2, 1 are joined as
      // 1, 2, 10. A plain sort would compare them as text and put 10 before 2.
      const parts = [...partsOf(call)].sort(([first], [second]) => first - second).map(([, content]) => content);
      const content = Buffer.concat(parts);
      bucketOf(call).objects.set(String(call.input.Key), content);
      // Comes after the bucket lookup, so a completion that fails there leaves the upload open for
      // another try.
      uploads.delete(String(call.input.uploadId));
      return { Bucket: call.input.Bucket, Key: call.input.Key, ETag: tagOf(content) };
    },
    AbortMultipartUpload: call => partsOf(call) && { Aborted: uploads.delete(String(call.input.uploadId)) },
  };
}

function listObjects({ objects }: Bucket, input: Members): Members {
  const { prefix = '', 'max-keys': limit = 1000, 'continuation-token': token = 0 } = input;
  // Sorting gives pages a stable order, because the token is an offset into this list. With a
  // limit of 2, the second page starts at offset 2.
  const keys = [...objects.keys()].filter(key => key.startsWith(String(prefix))).sort();
  const { page, next } = pageOf(keys, Number(token), Number(limit));
  const Contents = page.map(Key => {
    const content = objects.get(Key) ?? Buffer.alloc(0);
    // The fixed date, the start of 1970, keeps listings equal between runs.
    return { Key, Size: content.length, ETag: tagOf(content), LastModified: new Date(0).toISOString() };
  });
  return {
    Name: input.Bucket,
    Prefix: prefix,
    KeyCount: page.length,
    IsTruncated: next !== undefined,
    ...(next && { NextContinuationToken: next }),
    Contents,
  };
}

/**
 * The double quotes are part of the tag. Equal content gets an equal tag, however it was uploaded.
 */
function tagOf(content: Buffer): string {
  return `"${createHash('md5').update(content).digest('hex')}"`;
}

/*
 * Pages through the objects under a prefix and sorts out which of them can be converted. The
 * generator listObjects fetches the next page only when its caller asks for more, so a caller that
 * stops early saves requests. On top of it, listConversionObjects builds the records whose counts
 * and reasons the conversion later fills in.
 */
import type { S3 } from '@aws-sdk/client-s3';
import type { S3ConversionObject, S3ConversionRequest } from '../../../../shared/protocol/transfer';
import { jobErrorText } from '../jobErrorText';

const MAX_OBJECTS = 5000;
/**
 * Takes a.json, a.JSONL.gz and a.ndjson.gzip, but not a.json.bak.
 */
const JSON_NAME = /\.(?:jsonl|ndjson|json)(?:\.gz(?:ip)?)?$/i;

type Place = Pick<S3ConversionRequest, 'bucket' | 'prefix' | 'bucketOwner'>;

/** The objects to convert, and others under the prefix with the reason why they are none. */
export async function listConversionObjects(
  client: S3,
  place: Place,
  convertedPrefix: string,
  signal: AbortSignal,
): Promise<S3ConversionObject[]> {
  const objects: S3ConversionObject[] = [];
  for await (const { key, size } of listObjects(client, place, signal)) {
    // With an empty prefix the converted objects are listed as well, and would be converted again.
    // They are passed over before the limit is checked, so they do not use it up.
    if (key.startsWith(convertedPrefix)) continue;
    // Object 5000 still fits and the next one throws. Skipped objects count too, since they are
    // also kept in the list.
    if (objects.length === MAX_OBJECTS) {
      throw new Error(`More than ${MAX_OBJECTS} objects under ${addressOf(place)}; narrow the prefix.`);
    }
    const skippedReason = skippedReasonOf(key, size);
    objects.push({ key, size, format: 'unknown', items: 0, failed: 0, ...(skippedReason && { skippedReason }) });
  }
  return objects;
}

function skippedReasonOf(key: string, size: number): string | undefined {
  if (!JSON_NAME.test(key)) return 'Not a .json / .jsonl / .ndjson file (optionally .gz)';
  return size === 0 ? 'Empty object' : undefined;
}

/** Everything under the prefix but folders. Failures name the place, which AWS does not. */
export async function* listObjects(
  client: S3,
  place: Place,
  signal: AbortSignal,
): AsyncGenerator<{ key: string; size: number }> {
  const { bucket: Bucket, prefix, bucketOwner } = place;
  let ContinuationToken: string | undefined;
  do {
    signal.throwIfAborted();
    const page = await client
      .listObjectsV2(
        { Bucket, ...(prefix && { Prefix: prefix }), ContinuationToken, ExpectedBucketOwner: bucketOwner },
        { abortSignal: signal },
      )
      .catch(failure => {
        // A cancelled request keeps its own failure, without the place added to it.
        throw signal.aborted ? failure : new Error(placedErrorText(failure, place), { cause: failure });
      });
    for (const { Key: key = '', Size: size = 0 } of page.Contents ?? []) {
      // A key that ends with a slash stands for a folder and has no rows to read.
      if (key && !key.endsWith('/')) yield { key, size };
    }
    ContinuationToken = page.IsTruncated ? page.NextContinuationToken : undefined;
  } while (ContinuationToken);
}

export function addressOf({ bucket, prefix }: Pick<Place, 'bucket' | 'prefix'>): string {
  return `s3://${bucket}/${prefix}`;
}

function placedErrorText(failure: unknown, place: Place): string {
  return `${jobErrorText(failure, 'S3 did not list the objects.')} (${addressOf(place)})`;
}

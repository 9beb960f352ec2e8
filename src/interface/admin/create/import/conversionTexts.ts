/*
 * Words the backend's reports on an S3 conversion as text for the import form. A format check and
 * a real conversion give the same kind of summary, so each has its own sentence here, while
 * progress messages become a running status line. The functions keep no state and can be called in
 * any order.
 */
import type { S3ConversionProgress, S3ConversionSummary, S3ItemFormat } from '../../../../shared/protocol/transfer';
import { countOf, formatCount } from '../../../../shared/text/countOf';

export function detectedFormatLabel(format: S3ItemFormat | undefined): string {
  switch (format) {
    case 'tagged':
      return 'Sorvanta item JSON (tagged $number / $binary / $set values)';
    case 'plain':
      return 'Plain JSON objects';
    case 'dynamodb-json':
      return 'DynamoDB JSON';
    // Takes 'unknown' as well as undefined, so a summary without a detected format still gets a
    // label.
    default:
      return 'Unknown or mixed';
  }
}

/** Whether DynamoDB cannot import the objects as they are, and the backend can rewrite them. */
export function needsConversion(format: S3ItemFormat | undefined): boolean {
  return format === 'tagged' || format === 'plain';
}

export function describeFormatCheck(summary: S3ConversionSummary): string {
  const { objects, detectedFormat, itemsInspected, itemsFailed, truncated } = summary;
  // Skipped objects are taken off the total: 5 objects of which 2 have a skippedReason are
  // reported as 3 with the detected format and 2 ignored.
  const skipped = objects.filter(({ skippedReason }) => skippedReason).length;
  const parts = [
    `Detected ${detectedFormatLabel(detectedFormat)} in ${countOf(objects.length - skipped, 'object')}`,
    `${countOf(itemsInspected, 'item')} sampled${truncated ? ' (first items only)' : ''}`,
    skipped > 0 && `${countOf(skipped, 'non-JSON object')} ignored`,
    itemsFailed > 0 && `${itemsFailed.toLocaleString()} could not be converted`,
  ];
  // A clause whose count is 0 is false in the list; dropping it before the join avoids a stray
  // semicolon.
  return `${parts.filter(Boolean).join('; ')}.`;
}

export function describeConversion(summary: S3ConversionSummary): string {
  const { objects, itemsConverted, itemsFailed } = summary;
  // Counts the objects that were given a convertedKey, not all that were listed.
  const written = objects.filter(({ convertedKey }) => convertedKey).length;
  const done = `Converted ${countOf(itemsConverted, 'item')} into ${countOf(written, 'object')} under ${convertedAddress(summary)}`;
  if (itemsFailed === 0) return `${done}.`;
  return `${done}; ${countOf(itemsFailed, 'item')} could not be converted and were left out.`;
}

export function convertedAddress({ bucket, convertedPrefix }: S3ConversionSummary): string {
  return `s3://${bucket}/${convertedPrefix}`;
}

export function describeProgress(progress: S3ConversionProgress): string {
  const { phase, objectKey, objectsDone, objectsTotal, itemsConverted, itemsFailed } = progress;
  if (phase === 'listing') return 'Listing objects in S3...';
  if (phase === 'sampling') return `Checking ${objectKey ?? 'objects'}...`;
  // From here on each other phase is worded as converting.
  const place = objectKey ? ` (${objectKey})` : '';
  const skipped = itemsFailed > 0 ? `, ${formatCount(itemsFailed)} skipped` : '';
  return `Converting ${formatCount(objectsDone)}/${formatCount(objectsTotal)} objects${place}: ${itemsConverted.toLocaleString()} items written${skipped}...`;
}

/*
 * Turns the failures in an answer about imports and exports into texts for the callout, and tells
 * whether nothing at all could be loaded.
 */
import type { ImportsExportsResult } from '../../../shared/protocol/transfer';

const NOT_AVAILABLE =
  'S3 import and export are not available on this endpoint. DynamoDB Local and most DynamoDB-compatible emulators do not implement ImportTable and ExportTableToPointInTime; connect to an AWS region to use them.';

function friendlyImportExportError(message: string): string {
  // Looks for the error name anywhere in the message; other messages pass unchanged.
  return /UnknownOperationException/i.test(message) ? NOT_AVAILABLE : message;
}

/** What could not be listed. Regions with the same failure share a message. */
export function jobMessages({ regions, errors, error }: ImportsExportsResult): string[] {
  // The errors of the answer win if one of them has a text. Otherwise the error of each region is
  // used.
  const failures = errors.some(({ message }) => message)
    ? errors
    : regions.map(region => ({ region: region.region, message: region.error }));
  // Keyed by the text that is shown, so different raw messages with the same friendly text merge.
  const regionsOf = new Map<string, Set<string>>();
  for (const { region, message } of failures) {
    if (!message) continue;
    const text = friendlyImportExportError(message);
    const names = regionsOf.get(text) ?? new Set();
    if (region) names.add(region);
    regionsOf.set(text, names);
  }
  const texts = [...regionsOf].map(([text, names]) => (names.size > 0 ? `${[...names].join(', ')}: ${text}` : text));
  // Drops a general error that repeats one of the texts.
  return [...new Set([error ?? '', ...texts].filter(Boolean))];
}

/**
 * The length is checked because every() is true for an empty list.
 */
export function haveAllFailed({ regions, error }: ImportsExportsResult): boolean {
  return Boolean(error) || (regions.length > 0 && regions.every(region => region.error));
}

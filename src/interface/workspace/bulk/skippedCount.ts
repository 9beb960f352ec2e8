import { formatCount } from '../../../shared/text/countOf';

/** Says how many items were left alone because they did not match when their turn came; nothing when there are none. */
export function skippedCount(count: number): string[] {
  if (count === 0) return [];
  return [
    `${formatCount(count)} skipped: ${count === 1 ? 'it is gone or does not match' : 'they are gone or do not match'}`,
  ];
}

/** Says how many items were gone and have come to life with nothing but the edit; nothing when there are none. */
export function createdCount(count: number): string[] {
  return count === 0 ? [] : [`${formatCount(count)} created anew: ${count === 1 ? 'it was' : 'they were'} gone`];
}

/** Says how many items were already as the edit leaves them; nothing when there are none. */
export function unchangedCount(count: number): string[] {
  return count === 0 ? [] : [`${formatCount(count)} needed no change`];
}

import { formatCount } from '../../../shared/text/countOf';

/** Says how many items were left alone because they changed in the meantime; nothing when there are none. */
export function skippedCount(count: number): string[] {
  if (count === 0) return [];
  return [`${formatCount(count)} skipped: ${count === 1 ? 'it no longer matches' : 'they no longer match'}`];
}

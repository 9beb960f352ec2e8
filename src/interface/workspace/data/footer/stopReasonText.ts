/*
 * Turns the reason why a fetch stopped into one sentence for the user. The texts of the limits
 * name the number when it is known, and the other reasons ignore it. A missing reason gets the
 * default text.
 */
import type { TabFetchStats } from '../../../state/tabs';

/** Why fewer rows came than there are. */
export function stopReasonText({ stopReason, stopLimit }: Pick<TabFetchStats, 'stopReason' | 'stopLimit'>): string {
  // The leading space belongs to the suffix, so that without a limit the full stop follows the
  // word directly.
  const limit = stopLimit === undefined ? '' : ` (${stopLimit.toLocaleString()})`;
  switch (stopReason) {
    case 'item-limit':
      return `Match limit reached${limit}.`;
    case 'page-limit':
      return `Page safety limit reached${limit}.`;
    case 'scanned-item-limit':
      return `Scanned-item safety limit reached${limit}.`;
    case 'time-limit':
      return `Time safety limit reached${stopLimit === undefined ? '' : ` (${stopLimit / 1000} seconds)`}.`;
    case 'streaming-disabled':
      return 'Streaming is disabled, so pages are fetched one at a time.';
    case 'repeated-token':
      return 'DynamoDB returned a repeated pagination cursor; stopped to prevent a loop.';
    case 'cancelled':
      return 'Fetching was paused.';
    case 'error':
      return 'A request failed; results fetched so far are preserved.';
    default:
      return 'Fetching paused before the end of results.';
  }
}

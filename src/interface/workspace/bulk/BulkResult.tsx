/*
 * Turns the outcome of a bulk run into the counts and failure lines that OutcomeSection shows.
 */
import type { BulkUpdateFailure } from '../../../shared/protocol/tableTools';
import { formatCount } from '../../../shared/text/countOf';
import { formatKeyText } from '../history/entryTexts';
import { OutcomeSection } from './OutcomeSection';
import type { BulkOutcome } from './runBulkUpdate';
import { createdCount, skippedCount, unchangedCount } from './skippedCount';
import { untriedCount } from './untriedCount';

export function BulkResult({ result }: { result: BulkOutcome }) {
  const { total, updated, unchanged, created, failed, skipped, unanswered, failures, cancelled, durationMs, error } =
    result;
  // The totals overlap, so parts are taken out before they are named. With 80 updated, of which 10
  // unchanged and 5 created, the first count is 65; 8 failed with 3 unanswered gives 5 failed.
  // OutcomeSection colours a count by its ending "failed", so that wording matters.
  const counts = [
    `${formatCount(updated - unchanged - created)} updated`,
    `${formatCount(failed - unanswered)} failed`,
    ...createdCount(created),
    ...unchangedCount(unchanged),
    ...skippedCount(skipped),
    ...untriedCount(total - updated - failed - skipped, error, unanswered),
    `of ${formatCount(total)}`,
    ...(cancelled ? ['cancelled'] : []),
    `${durationMs} ms`,
  ];
  // The larger number keeps the count from falling below the lines at hand, or OutcomeSection
  // would not offer the rest.
  return (
    <OutcomeSection
      error={error?.message}
      counts={counts}
      failures={failures.map(failureLine)}
      failureCount={Math.max(failed, failures.length)}
    />
  );
}

function failureLine({ key, error, conditionFailed }: BulkUpdateFailure): string {
  // A failure may come without a key; its line is then the message alone.
  const keyText = Object.keys(key).length > 0 ? `${formatKeyText(key)}: ` : '';
  return keyText + (conditionFailed ? 'condition not met (item missing or changed), skipped' : error.message);
}

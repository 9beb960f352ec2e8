import type { CopyFailure, CopyItemsResult } from '../../../shared/protocol/tableTools';
import { formatCount } from '../../../shared/text/countOf';
import { LOST_ANSWER } from '../../../shared/text/lostAnswer';
import { type LosslessValue, numberText } from '../../../shared/values';
import { OutcomeSection } from '../bulk/OutcomeSection';
import { untriedCount } from '../bulk/untriedCount';
import { countUnanswered } from './notifyCopied';

export function CopyResult({ result, total }: { result: CopyItemsResult; total: number }) {
  const { copied, skipped, failed, durationMs, error } = result;
  const unanswered = countUnanswered(failed);
  const counts = [
    `${formatCount(copied)} copied`,
    `${formatCount(skipped)} skipped`,
    `${formatCount(failed.length - unanswered)} failed`,
    ...untriedCount(total - copied - skipped - failed.length, error, unanswered),
    `${durationMs} ms`,
  ];
  return (
    <OutcomeSection
      error={error?.message}
      counts={counts}
      failures={failed.slice(0, 5).map(failureLine)}
      failureCount={failed.length}
    />
  );
}

function failureLine({ index, key, error, isUnanswered }: CopyFailure): string {
  const parts = Object.entries(key).map(([name, value]) => `${name}=${keyValueText(value)}`);
  return `Row ${index + 1}${parts.length > 0 ? ` (${parts.join(', ')})` : ''}: ${error.message}${isUnanswered ? ` ${LOST_ANSWER}` : ''}`;
}

function keyValueText(value: LosslessValue): string {
  if (value === null) return '∅';
  return typeof value === 'string' ? value : (numberText(value) ?? JSON.stringify(value));
}

/*
 * Turns the result of a finished copy into a line of counts and a short list of failures, which
 * OutcomeSection renders. Rows are split into copied, skipped, failed, unanswered and untried, so
 * total must be the number of rows that the result was made for.
 */
import type { CopyFailure, CopyItemsResult, CopyMode } from '../../../shared/protocol/tableTools';
import { formatCount } from '../../../shared/text/countOf';
import { LOST_ANSWER } from '../../../shared/text/lostAnswer';
import { type LosslessValue, numberText } from '../../../shared/values';
import { OutcomeSection } from '../bulk/OutcomeSection';
import { untriedCount } from '../bulk/untriedCount';
import { countUnanswered } from './notifyCopied';

interface CopyResultProps {
  result: CopyItemsResult;
  /** As it was when the copy began. */
  mode: CopyMode;
  total: number;
}

export function CopyResult({ result, mode, total }: CopyResultProps) {
  const { copied, skipped, failed, durationMs, error } = result;
  const unanswered = countUnanswered(failed);
  // Where items are overwritten, only other rows are a reason to leave one out.
  const reason = mode === 'overwrite' && skipped > 0 ? ', as later rows have the same key' : '';
  // Unanswered rows are part of failed, so they are taken out of the failed count and handed to
  // untriedCount. With 250 rows, none copied or skipped and 2 failed, 1 of them unanswered, this
  // gives 1 failed, 1 without an answer and 248 not tried.
  const counts = [
    `${formatCount(copied)} copied`,
    `${formatCount(skipped)} skipped${reason}`,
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

/**
 * The index counts from zero among all rows of the dialog, so 103 reads "Row 104 (no=5, date=∅):
 * Refused." An empty key leaves out the parentheses.
 */
function failureLine({ index, key, error, isUnanswered }: CopyFailure): string {
  const parts = Object.entries(key).map(([name, value]) => `${name}=${keyValueText(value)}`);
  return `Row ${index + 1}${parts.length > 0 ? ` (${parts.join(', ')})` : ''}: ${error.message}${isUnanswered ? ` ${LOST_ANSWER}` : ''}`;
}

function keyValueText(value: LosslessValue): string {
  if (value === null) return '∅';
  return typeof value === 'string' ? value : (numberText(value) ?? JSON.stringify(value));
}

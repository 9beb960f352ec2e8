/*
 * Turns the result of a batch into a verdict and a text for the user. A failure is looked for
 * first, and the absence of one is what makes the batch a success. A failure text gets an addition
 * when some statement may have been applied all the same.
 */
import type { StatementBatchResult } from '../../../../shared/protocol/tables';
import { countOf, formatCount } from '../../../../shared/text/countOf';
import { withLostAnswer } from '../../../../shared/text/lostAnswer';
import { isPerhapsApplied } from './isPerhapsApplied';

/** How a batch ended, in a sentence or two. */
export function summarizeBatchResult(result: StatementBatchResult): { ok: boolean; text: string } {
  const failure = describeFailure(result);
  if (failure === undefined) return { ok: true, text: describeSuccess(result) };
  const isUncertain = result.results.some(each => isPerhapsApplied(each, result));
  return { ok: false, text: isUncertain ? withLostAnswer(failure) : failure };
}

function describeFailure({ mode, results, failedIndex, error }: StatementBatchResult): string | undefined {
  // With no results there is no statement to blame, so the batch's own message is used even if
  // failedIndex is set. Undefined means success.
  if (failedIndex === undefined || (error && results.length === 0)) return error?.message;
  // From the most specific reason to the least; failedIndex counts from 0, the sentence from 1.
  const reason = results[failedIndex]?.error?.message ?? error?.message ?? 'failed';
  const done = results.filter(({ ok }) => ok).length;
  const place =
    mode === 'transaction'
      ? `Transaction cancelled at statement ${failedIndex + 1}`
      : `Statement ${failedIndex + 1} failed after ${formatCount(done)} succeeded`;
  return `${place}: ${reason}`;
}

function describeSuccess({ mode, results }: StatementBatchResult): string {
  const selects = results.filter(({ kind }) => kind === 'select');
  // A select without a count adds 0, where undefined would turn the sum into NaN.
  const items = selects.reduce((sum, { itemsReturned = 0 }) => sum + itemsReturned, 0);
  const others = results.length - selects.length;
  const written =
    mode === 'transaction'
      ? `${countOf(others, 'statement')} committed in a transaction`
      : `${countOf(others, 'write')} executed`;
  const read = `${countOf(selects.length, 'select')} returned ${countOf(items, 'item')}`;
  // A part with nothing to count is left out; an empty batch leaves no part and reads "Done".
  return [...(others > 0 ? [written] : []), ...(selects.length > 0 ? [read] : [])].join('; ') || 'Done';
}

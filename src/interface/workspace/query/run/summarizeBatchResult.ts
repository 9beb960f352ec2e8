import type { StatementBatchResult } from '../../../../shared/protocol/tables';
import { countOf, formatCount } from '../../../../shared/text/countOf';

/** How a batch ended, in one sentence. */
export function summarizeBatchResult(result: StatementBatchResult): { ok: boolean; text: string } {
  const { mode, results, failedIndex, error } = result;
  if (error && results.length === 0) return { ok: false, text: error.message };
  if (failedIndex !== undefined) {
    const reason = results[failedIndex]?.error?.message ?? error?.message ?? 'failed';
    const done = results.filter(({ ok }) => ok).length;
    const place =
      mode === 'transaction'
        ? `Transaction cancelled at statement ${failedIndex + 1}`
        : `Statement ${failedIndex + 1} failed after ${formatCount(done)} succeeded`;
    return { ok: false, text: `${place}: ${reason}` };
  }
  return error ? { ok: false, text: error.message } : { ok: true, text: describeSuccess(result) };
}

function describeSuccess({ mode, results }: StatementBatchResult): string {
  const selects = results.filter(({ kind }) => kind === 'select');
  const items = selects.reduce((sum, { itemsReturned = 0 }) => sum + itemsReturned, 0);
  const others = results.length - selects.length;
  const written =
    mode === 'transaction'
      ? `${countOf(others, 'statement')} committed in a transaction`
      : `${countOf(others, 'write')} executed`;
  const read = `${countOf(selects.length, 'select')} returned ${countOf(items, 'item')}`;
  return [...(others > 0 ? [written] : []), ...(selects.length > 0 ? [read] : [])].join('; ') || 'Done';
}

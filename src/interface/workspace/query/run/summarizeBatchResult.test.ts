/*
 * Checks the sentence that tells how a batch ended, for batches that succeeded, failed part of the
 * way or were cancelled as a whole.
 */
import { expect, test } from 'vitest';
import type { StatementBatchResult, StatementKind } from '../../../../shared/protocol/tables';
import { summarizeBatchResult } from './summarizeBatchResult';

const done = (kind: StatementKind, itemsReturned?: number) => ({
  statement: '',
  kind,
  ok: true,
  itemsReturned,
  durationMs: 1,
});
/**
 * Without a message the result has failed but carries no error, so the reason has to come from
 * elsewhere.
 */
const broken = (message?: string) => ({
  ...done('update'),
  ok: false,
  error: message === undefined ? undefined : { kind: 'other' as const, message },
});
const error = { kind: 'other', message: 'Cancelled.' } as const;

// A statement's own message wins over that of the batch: "Gone." is shown although error says
// "Cancelled.". Without a failedIndex the batch's message stands alone.
test.each<[Partial<StatementBatchResult>, string]>([
  [{ results: [done('insert'), done('delete'), done('select', 5)] }, '2 writes executed; 1 select returned 5 items'],
  [{ results: [done('update')], mode: 'transaction' }, '1 statement committed in a transaction'],
  [{ results: [] }, 'Done'],
  [{ results: [], error }, 'Cancelled.'],
  [{ results: [done('insert'), broken('Gone.')], failedIndex: 1 }, 'Statement 2 failed after 1 succeeded: Gone.'],
  [
    { results: [broken(), broken('Gone.')], failedIndex: 1, error, mode: 'transaction' },
    'Transaction cancelled at statement 2: Gone.',
  ],
  [{ results: [broken()], error, mode: 'transaction' }, 'Cancelled.'],
])('%j reads "%s"', (result, text) => {
  // The defaults come first, so each case names just the fields that matter to it.
  const whole: StatementBatchResult = { requestId: '', mode: 'sequential', results: [], durationMs: 1, ...result };
  const isFailed = result.error !== undefined || result.failedIndex !== undefined;
  expect(summarizeBatchResult(whole)).toEqual({ ok: !isFailed, text });
});

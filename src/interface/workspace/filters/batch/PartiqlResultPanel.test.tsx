/*
 * Checks the headline of the result panel for a transaction that ended without a clear answer.
 */
import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import type { StatementBatchResult } from '../../../../shared/protocol/tables';
import { PartiqlResultPanel } from './PartiqlResultPanel';

test('a transaction whose answer got lost is not said to have failed', () => {
  // Neither statement has an error of its own; the only one is on the response.
  const results = [1, 2].map(id => ({
    statement: `UPDATE notes SET a = 1 WHERE id = ${id}`,
    kind: 'update' as const,
    ok: false,
    durationMs: 5,
  }));
  const error = { kind: 'other' as const, code: 'TimeoutError', message: 'socket hang up' };
  const response: StatementBatchResult = { requestId: '1', mode: 'transaction', results, error, durationMs: 5 };
  render(<PartiqlResultPanel result={{ requestId: '1', response, executedAt: 1 }} onDismiss={() => {}} />);
  // The text is spread over nested elements, so the whole paragraph is compared. No "0/" may stand
  // before the count.
  expect(screen.getByText('broke off').closest('p')?.textContent).toBe('Transaction broke off, 2 statements, 5 ms');
});

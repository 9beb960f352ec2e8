import type { FailureKind } from '../../../shared/protocol/failureKinds';
import type { ItemOperation, ItemOperationResult } from '../../../shared/protocol/tables';

const MAX_FAILURES = 3;

/** The answer to a write that was given back as it came. */
export const NOT_SENT = 'NOT_SENT';

/**
 * Closes for the rest of a save when nothing can be written any more: without a session or a connection, each further
 * write would only wait for its own failure.
 */
export class WriteGate {
  #failures = 0;
  #kind: FailureKind = 'other';

  /** What the last failure means. */
  get kind(): FailureKind {
    return this.#kind;
  }

  /** Why nothing more is sent; undefined as long as it is. */
  get reason(): string | undefined {
    if (this.#failures < MAX_FAILURES) return undefined;
    return this.#kind === 'signed-out'
      ? 'This change was not sent, because the session has ended'
      : 'This change was not sent, because several before it got no answer from the table';
  }

  note({ error }: Pick<ItemOperationResult, 'error'>): void {
    const isLost = error?.kind === 'unreachable' || error?.kind === 'signed-out';
    this.#failures = isLost ? this.#failures + 1 : 0;
    if (isLost) this.#kind = error.kind;
  }
}

export function notSent(operation: ItemOperation, message: string, kind: FailureKind = 'other'): ItemOperationResult {
  const error = { kind, name: 'NotSentError', code: NOT_SENT, message, outcome: 'not-sent' } as const;
  return { ...operation, error, endDate: Date.now().toFixed(2) };
}

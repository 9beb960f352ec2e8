import { failureKindOf } from '../../../../shared/text/failureKind';
import type { RetryOptions } from '../../../tables/retry';

const MAX_ATTEMPTS = 8;
const PATIENCE_MS = 5 * 60_000;

/** Whether the service answers. A laptop that sleeps or changes its network must not cost an import any rows. */
export class Connection {
  #lostAt: number | undefined;

  constructor(
    /** Told with a sentence for the user when answers stop coming, and with nothing when they come again. */
    private readonly onChange: (problem: string | undefined) => void,
    private readonly patienceMs = PATIENCE_MS,
  ) {}

  /** For one request: it is repeated for as long as no answer comes, and a few times when the answer is a refusal. */
  retries(options: RetryOptions, isWorthRetrying: (failure: unknown) => boolean): RetryOptions {
    const { maxAttempts = MAX_ATTEMPTS } = options;
    let refusals = 0;
    const shouldRetry = (failure: unknown) => {
      if (failureKindOf(failure) === 'unreachable') return this.#isWorthWaiting(failure as Error);
      this.noteAnswer();
      refusals += 1;
      return refusals < maxAttempts && isWorthRetrying(failure);
    };
    return { ...options, maxAttempts: Number.POSITIVE_INFINITY, shouldRetry };
  }

  noteAnswer(): void {
    if (this.#lostAt === undefined) return;
    this.#lostAt = undefined;
    this.onChange(undefined);
  }

  #isWorthWaiting({ message }: Error): boolean {
    if (this.#lostAt === undefined) {
      this.#lostAt = Date.now();
      this.onChange(`${message} The import goes on as soon as there is a connection.`);
    }
    return Date.now() - this.#lostAt < this.patienceMs;
  }
}

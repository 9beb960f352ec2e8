import { controlPlaneError } from '../../../../shared/text/controlPlaneError';
import { isRetryableError } from '../../../../shared/text/failureKind';

export interface PollOptions<Result> {
  maxPollAttempts: number;
  pollIntervalMs: number;
  sleep: (milliseconds: number) => Promise<unknown>;
  /** Hears of every read, which are counted from 1. */
  onPoll?: ((result: Result, attempt: number, isDone: boolean) => void) | undefined;
  timeoutMessage?: ((attempts: number) => string) | undefined;
}

const timedOut = (attempts: number) =>
  `Timed out waiting for DynamoDB to finish updating after ${attempts} status checks.`;

/**
 * Reads again and again until the result is as wanted, and gives that one. A read that AWS did not answer is only one
 * of many: the change goes on meanwhile, for up to an hour.
 */
export async function pollUntil<Result>(
  read: () => Promise<Result>,
  isWanted: (result: Result) => boolean,
  { maxPollAttempts, pollIntervalMs, sleep, onPoll, timeoutMessage = timedOut }: PollOptions<Result>,
): Promise<Result> {
  for (let attempt = 1; attempt <= maxPollAttempts; attempt++) {
    const isLast = attempt === maxPollAttempts;
    const answer = await read().then(
      result => ({ result }),
      failure => {
        if (isLast || !isRetryableError(failure)) throw failure;
      },
    );
    if (answer) {
      const isDone = isWanted(answer.result);
      onPoll?.(answer.result, attempt, isDone);
      if (isDone) return answer.result;
    }
    if (!isLast) await sleep(pollIntervalMs);
  }
  throw controlPlaneError('timeout', timeoutMessage(maxPollAttempts));
}

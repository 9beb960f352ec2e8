import { controlPlaneError } from '../../../../shared/text/controlPlaneError';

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

/** Reads again and again until the result is as wanted, and gives that one. */
export async function pollUntil<Result>(
  read: () => Promise<Result>,
  isWanted: (result: Result) => boolean,
  { maxPollAttempts, pollIntervalMs, sleep, onPoll, timeoutMessage = timedOut }: PollOptions<Result>,
): Promise<Result> {
  for (let attempt = 1; attempt <= maxPollAttempts; attempt++) {
    const result = await read();
    const isDone = isWanted(result);
    onPoll?.(result, attempt, isDone);
    if (isDone) return result;
    if (attempt < maxPollAttempts) await sleep(pollIntervalMs);
  }
  throw controlPlaneError('timeout', timeoutMessage(maxPollAttempts));
}

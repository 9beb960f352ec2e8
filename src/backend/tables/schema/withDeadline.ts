import { withTimeout } from '../../connections/withTimeout';

/** Runs the work, whose signal fires when the time is up. Then it fails with the message at once. */
export async function withDeadline<Result>(
  milliseconds: number,
  message: string,
  work: (signal: AbortSignal) => Promise<Result>,
): Promise<Result> {
  const control = new AbortController();
  try {
    return await withTimeout(milliseconds, work(control.signal), message);
  } finally {
    control.abort();
  }
}

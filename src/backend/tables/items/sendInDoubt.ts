import { toDataRequestError } from '../dataRequestError';
import { writeOutcomeOf } from './writeOutcome';

/** One of many writes that are sent until the table has answered. */
export interface RepeatedWrite {
  /** An attempt got no answer, so the table may have taken the write, however later attempts fail. */
  isInDoubt?: boolean | undefined;
}

/** Makes one attempt for these writes, and marks them when it leaves open what the table holds. */
export async function sendInDoubt<Reply>(writes: readonly RepeatedWrite[], send: () => Promise<Reply>): Promise<Reply> {
  try {
    return await send();
  } catch (failure) {
    const isLost = writeOutcomeOf(failure) === 'unknown' || (failure as Error).name === 'AbortError';
    // What is not valid now was not taken before either.
    const isRefused = toDataRequestError(failure).code === 'ValidationException';
    for (const write of writes) write.isInDoubt = isLost || (write.isInDoubt === true && !isRefused);
    throw failure;
  }
}

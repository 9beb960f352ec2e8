import type { CopyError } from '../../../shared/protocol/tableTools';
import { formatCount } from '../../../shared/text/countOf';

/** Says how many items nothing is known of, besides those that were sent without an answer; nothing when there are none. */
export function untriedCount(count: number, error: CopyError | undefined, unanswered = 0): string[] {
  const left = Math.max(0, count);
  // The connection to the program broke off: some may have been written all the same.
  const isCutOff = error?.code === 'IPC_ERROR';
  const lost = unanswered + (isCutOff ? left : 0);
  return [
    ...(lost > 0 ? [`${formatCount(lost)} without an answer`] : []),
    ...(left > 0 && !isCutOff ? [`${formatCount(left)} not tried`] : []),
  ];
}

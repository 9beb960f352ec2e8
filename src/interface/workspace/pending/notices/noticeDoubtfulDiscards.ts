/*
 * Warns once of ids in `unanswered` that are no longer in the queue, and withdraws the warning
 * when the tab selected at that time has read its rows again.
 */
import { notifyWarning, withdrawNoticeWhen } from '../../../state/Notifications';
import { getSelectedTab } from '../../../state/tabs';
import type { PendingContext } from '../PendingServices';

/** Tells when changes were discarded that the table may hold all the same, since their answers got lost. */
export function noticeDoubtfulDiscards({ queue, unanswered, tabs }: PendingContext): void {
  if (unanswered.size === 0) return;
  const enqueued = new Set(queue.getState().enqueued.map(({ id }) => id));
  const discarded = [...unanswered].filter(id => !enqueued.has(id));
  if (discarded.length === 0) return;
  // The set is shared through the context: without this, the next call would count the same ids
  // again.
  for (const id of discarded) unanswered.delete(id);
  const text =
    discarded.length === 1
      ? 'The table may hold the discarded change all the same, since its answer got lost. Refetch to see.'
      : `The table may hold ${discarded.length} of the discarded changes all the same, since their answers got lost. Refetch to see.`;
  notifyWarning(text);
  const before = getSelectedTab(tabs.getState());
  const isReadAgain = () => {
    const tab = getSelectedTab(tabs.getState(), before?.key);
    // A new `requestKey` is not enough, since the rows may still be loading.
    return tab?.requestKey !== before?.requestKey && !tab?.isDataLoading;
  };
  withdrawNoticeWhen(isReadAgain, 'warning', text);
}

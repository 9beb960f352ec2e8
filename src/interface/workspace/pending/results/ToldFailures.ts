import { withdrawNotice } from '../../../state/Notifications';
import type { ItemOperationsState } from '../../../state/operations';
import { BEING_SAVED } from '../planning/EditedTable';
import { OTHERS_WAIT } from '../planning/planEdit';
import { dismissFailures, failuresOf, waitingIn } from './notifySave';

/** Takes back what was said of writes that were not saved, or not yet, once it is no longer true. */
export class ToldFailures {
  /** Whether one of the waiting writes has failed, by the path of the table. */
  #waiting = new Map<string, boolean>();
  #isSaving = false;

  /** Must be called whenever the queue has changed. */
  follow({ enqueued }: ItemOperationsState): void {
    const waiting = new Map<string, boolean>();
    for (const { tablePath, error } of enqueued) {
      waiting.set(tablePath, waiting.get(tablePath) || error !== undefined);
    }
    for (const [tablePath, hadFailed] of this.#waiting) {
      if (!waiting.has(tablePath)) {
        dismissFailures(tablePath);
        for (const subject of [waitingIn(tablePath), OTHERS_WAIT]) withdrawNotice('info', subject);
      } else if (hadFailed && !waiting.get(tablePath)) withdrawNotice('error', failuresOf(tablePath));
    }
    this.#waiting = waiting;
    const isSaving = enqueued.some(({ isLoading }) => isLoading);
    if (this.#isSaving && !isSaving) withdrawNotice('warning', BEING_SAVED);
    this.#isSaving = isSaving;
  }
}

import { withdrawNotice } from '../../../state/Notifications';
import type { ItemOperationsState } from '../../../state/operations';
import { dismissFailures, failuresOf } from './notifySave';

/** Takes back what was said of writes that were not saved, once none of them waits any more. */
export class ToldFailures {
  /** Whether one of the waiting writes has failed, by the path of the table. */
  #waiting = new Map<string, boolean>();

  /** Must be called whenever the queue has changed. */
  follow({ enqueued }: ItemOperationsState): void {
    const waiting = new Map<string, boolean>();
    for (const { tablePath, error } of enqueued) {
      waiting.set(tablePath, waiting.get(tablePath) || error !== undefined);
    }
    for (const [tablePath, hadFailed] of this.#waiting) {
      if (!waiting.has(tablePath)) dismissFailures(tablePath);
      else if (hadFailed && !waiting.get(tablePath)) withdrawNotice('error', failuresOf(tablePath));
    }
    this.#waiting = waiting;
  }
}

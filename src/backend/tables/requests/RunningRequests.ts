import { setMaxListeners } from 'node:events';
import type { Sends } from '../../../shared/protocol/channels';
import type { Listener } from '../../../shared/protocol/messaging';
import { checkPayload } from '../../../shared/protocol/payloadShape';
import { logger } from '../../logging/logger';
import type { Cancellation } from './serveRequest';

/** The requests that can be cancelled at the moment, by their ids. */
export class RunningRequests implements Cancellation<{ requestId: string }> {
  readonly #running = new Map<string, AbortController>();

  /** The work has to end when the signal fires. A later request with the same id takes the place of this one. */
  async run<Result>(
    { requestId }: { requestId: string },
    work: (signal: AbortSignal) => Promise<Result>,
  ): Promise<Result> {
    const control = new AbortController();
    // Each of many writes at a time may wait for its next attempt, or for the end.
    setMaxListeners(0, control.signal);
    this.#running.set(requestId, control);
    try {
      return await work(control.signal);
    } finally {
      if (this.#running.get(requestId) === control) this.#running.delete(requestId);
    }
  }

  isRunning(requestId: string): boolean {
    return this.#running.has(requestId);
  }

  /** Gives whether such a request was running. */
  cancel(requestId: string): boolean {
    const control = this.#running.get(requestId);
    control?.abort();
    return this.#running.delete(requestId);
  }

  cancelAll(): void {
    for (const requestId of this.#running.keys()) this.cancel(requestId);
  }
}

type CancelChannel = { [C in keyof Sends]: Sends[C] extends { requestId: string } ? C : never }[keyof Sends];

/** Serves the channel on which the page cancels these requests. */
export function cancelOn<C extends CancelChannel>(channel: C, running: RunningRequests): Listener<C> {
  return (_event, received) => {
    const { requestId } = checkPayload<{ requestId: string }>(received, { requestId: 'text' }).payload;
    if (running.cancel(requestId)) logger.info(channel, requestId);
  };
}

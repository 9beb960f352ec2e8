import { type ChannelTarget, ChannelTargets } from '../../../shared/protocol/ChannelTargets';
import type { MessageEvent } from '../../../shared/protocol/messaging';
import type { ReportError } from '../types';

/** The channels between the main process and the pages of all its windows. */
export class MainChannels extends ChannelTargets {
  constructor(private readonly reportError: ReportError) {
    super();
  }

  /** One listener that fails keeps neither the others nor the program from going on. */
  send(event: MessageEvent, channel: string, payload: unknown): void {
    const listeners = this.listenersOf(channel);
    if (listeners.length === 0) this.#reportLoss(channel);
    for (const listener of listeners) {
      void callTarget(listener, event, payload).catch(error => {
        this.reportError(`A listener of ${channel} failed`, error);
      });
    }
  }

  async invoke(event: MessageEvent, channel: string, payload: unknown): Promise<unknown> {
    const handler = this.handlerOf(channel);
    if (!handler) {
      this.#reportLoss(channel);
      throw new Error(`Nothing answers "${channel}".`);
    }
    return callTarget(handler, event, payload);
  }

  #reportLoss(channel: string): void {
    this.reportError('A message of the page reached nobody', { channel });
  }
}

async function callTarget(target: ChannelTarget, event: MessageEvent, payload: unknown): Promise<unknown> {
  return target(event, payload as never);
}

import type { Invokes, Sends } from '../../../shared/protocol/channels';
import type { ChannelRegistry, Handler, Listener, MessageEvent } from '../../../shared/protocol/messaging';
import type { ReportError } from '../types';

/** Any listener or handler: each knows the payload of its own channel, and checks it. */
type Target = (event: MessageEvent, payload: never) => unknown;

/** The channels between the main process and the pages of all its windows. */
export class MainChannels implements ChannelRegistry {
  readonly #listeners = new Map<string, Set<Target>>();
  readonly #handlers = new Map<string, Target>();

  constructor(private readonly reportError: ReportError) {}

  on<C extends keyof Sends>(channel: C, listener: Listener<C>): void {
    const listeners = this.#listeners.get(channel) ?? new Set();
    this.#listeners.set(channel, listeners.add(listener));
  }

  removeListener<C extends keyof Sends>(channel: C, listener: Listener<C>): void {
    this.#listeners.get(channel)?.delete(listener);
  }

  handle<C extends keyof Invokes>(channel: C, handler: Handler<C>): void {
    this.#handlers.set(channel, handler);
  }

  removeHandler(channel: keyof Invokes): void {
    this.#handlers.delete(channel);
  }

  /** One listener that fails keeps neither the others nor the program from going on. */
  send(event: MessageEvent, channel: string, payload: unknown): void {
    for (const listener of [...(this.#listeners.get(channel) ?? [])]) {
      void callTarget(listener, event, payload).catch(error => {
        this.reportError(`A listener of ${channel} failed`, error);
      });
    }
  }

  async invoke(event: MessageEvent, channel: string, payload: unknown): Promise<unknown> {
    const handler = this.#handlers.get(channel);
    if (!handler) throw new Error(`Nothing answers "${channel}".`);
    return callTarget(handler, event, payload);
  }
}

async function callTarget(target: Target, event: MessageEvent, payload: unknown): Promise<unknown> {
  return target(event, payload as never);
}

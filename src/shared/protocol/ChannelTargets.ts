import type { Invokes, Sends } from './channels';
import type { ChannelRegistry, Handler, Listener, MessageEvent } from './messaging';

/** Any listener or handler: each knows the payload of its own channel, and checks it. */
export type ChannelTarget = (event: MessageEvent, payload: never) => unknown;

/** Who listens to a channel and who answers it. Whoever brings the messages calls them. */
export class ChannelTargets implements ChannelRegistry {
  readonly #listeners = new Map<string, Set<ChannelTarget>>();
  readonly #handlers = new Map<string, ChannelTarget>();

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

  /** As they are now, in the order in which they came. */
  protected listenersOf(channel: string): ChannelTarget[] {
    return [...(this.#listeners.get(channel) ?? [])];
  }

  protected handlerOf(channel: string): ChannelTarget | undefined {
    return this.#handlers.get(channel);
  }
}

import type { Events } from '../../shared/protocol/channels';
import type { ChannelListener, ChannelSource } from './types';

/** Who listens to which channel in this page. */
export class ChannelListeners implements ChannelSource {
  readonly #listeners = new Map<keyof Events, Set<(event: unknown, payload: never) => void>>();

  on<C extends keyof Events>(channel: C, listener: ChannelListener<C>): this {
    const listeners = this.#listeners.get(channel) ?? new Set();
    this.#listeners.set(channel, listeners.add(listener));
    return this;
  }

  once<C extends keyof Events>(channel: C, listener: ChannelListener<C>): this {
    const listenOnce: ChannelListener<C> = (event, payload) => {
      this.removeListener(channel, listenOnce);
      listener(event, payload);
    };
    return this.on(channel, listenOnce);
  }

  removeListener<C extends keyof Events>(channel: C, listener: ChannelListener<C>): this {
    this.#listeners.get(channel)?.delete(listener);
    return this;
  }

  removeAllListeners(channel: keyof Events): this {
    this.#listeners.delete(channel);
    return this;
  }

  /** Calls the listeners of the channel in the order in which they came. A failing one does not stop the others. */
  emit(channel: keyof Events, payload?: unknown): this {
    for (const listener of [...(this.#listeners.get(channel) ?? [])]) {
      try {
        listener({}, payload as never);
      } catch (error) {
        reportError(error);
      }
    }
    return this;
  }
}

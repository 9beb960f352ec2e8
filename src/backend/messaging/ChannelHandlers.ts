import type { Invokes, Sends } from '../../shared/protocol/channels';
import type { ChannelRegistry, Handler, Listener } from '../../shared/protocol/messaging';

/** The handlers of one window or browser session. They all end with it. */
export class ChannelHandlers {
  readonly #endings: (() => void)[] = [];
  readonly #pageEndings: (() => void)[] = [];

  constructor(private readonly registry: ChannelRegistry) {}

  on<C extends keyof Sends>(channel: C, listener: Listener<C>): void {
    this.registry.on(channel, listener);
    this.atEnd(() => this.registry.removeListener(channel, listener));
  }

  /** Takes the place of the handler that the channel has. */
  handle<C extends keyof Invokes>(channel: C, handler: Handler<C>): void {
    this.registry.removeHandler(channel);
    this.registry.handle(channel, handler);
    this.atEnd(() => this.registry.removeHandler(channel));
  }

  /** For what the handlers work with and what has to be stopped. */
  atEnd(ending: () => void): void {
    this.#endings.push(ending);
  }

  /** For what nobody but the page that asked for it hears or stops. The next page may ask again. */
  atPageEnd(ending: () => void): void {
    this.#pageEndings.push(ending);
  }

  /** Goes on without the page, until another one comes. */
  endPage(): void {
    for (const end of this.#pageEndings) end();
  }

  dispose(): void {
    this.endPage();
    for (const end of this.#endings.splice(0)) end();
  }
}

import type { Events, Invokes, Sends } from '../../shared/protocol/channels';
import { ChannelListeners } from './ChannelListeners';
import type { PageShell } from './pageShell';
import type { ChannelClient, ChannelListener } from './types';

/** The channels of a desktop window. */
export class DesktopChannelClient extends ChannelListeners implements ChannelClient {
  readonly #heardChannels = new Set<keyof Events>();

  constructor(private readonly shell: PageShell) {
    super();
  }

  override on<C extends keyof Events>(channel: C, listener: ChannelListener<C>): this {
    if (!this.#heardChannels.has(channel)) {
      this.#heardChannels.add(channel);
      this.shell.on(channel, payload => this.emit(channel, payload));
    }
    return super.on(channel, listener);
  }

  send(channel: keyof Sends, payload?: unknown): void {
    // The way through the main process would leave time for keys that are meant for what the command opens.
    if (channel === 'UI') this.emit(payload as keyof Events);
    else this.shell.send(channel, payload);
  }

  invoke<C extends keyof Invokes>(channel: C, payload?: unknown): Promise<Invokes[C]['reply']> {
    return this.shell.invoke(channel, payload) as Promise<Invokes[C]['reply']>;
  }
}

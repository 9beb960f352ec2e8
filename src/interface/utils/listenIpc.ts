import type { Events } from '../../shared/protocol/channels';
import type { ChannelListener, ChannelSource } from '../platform';

/** Listens on a channel until the returned function is called. */
export function listenIpc<C extends keyof Events>(
  messages: ChannelSource,
  channel: C,
  listener: ChannelListener<C>,
): () => void {
  messages.on(channel, listener);
  return () => {
    messages.removeListener(channel, listener);
  };
}

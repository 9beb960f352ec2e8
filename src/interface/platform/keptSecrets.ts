import type { ChannelClient, Platform } from './types';

/** The secrets that the main process keeps for the page. */
export function keptSecrets(channelClient: ChannelClient): Platform['secrets'] {
  return {
    read: name => channelClient.invoke('READ_SECRET', { name }),
    write: (name, value) => channelClient.invoke('WRITE_SECRET', value ? { name, value } : { name }),
  };
}

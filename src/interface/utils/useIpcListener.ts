import { useEffect, useEffectEvent } from 'react';
import type { Events } from '../../shared/protocol/channels';
import { platform } from '../platform';
import { listenIpc } from './listenIpc';

/** Hands every message of the channel to the handler of the latest drawing, as long as the component is shown. */
export function useIpcListener<C extends keyof Events>(channel: C, handler: (payload: Events[C]) => void): void {
  const onMessage = useEffectEvent(handler);
  useEffect(() => listenIpc(platform.channelClient, channel, (_event, payload) => onMessage(payload)), [channel]);
}

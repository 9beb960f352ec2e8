import { vi } from 'vitest';
import { MessageRouter } from '../../src/backend/messaging/MessageRouter';
import type { Events, Invokes, Sends } from '../../src/shared/protocol/channels';
import type { SendFunction } from '../../src/shared/protocol/messaging';

/** The channels of a backend as a page knows them. Handlers attach themselves to the router and answer by `emit`. */
export interface BackendMessages {
  readonly router: MessageRouter;
  readonly emit: SendFunction;
  /** Done as soon as the backend is, except for what it does in the background. */
  send<C extends keyof Sends>(channel: C, payload: Sends[C]): Promise<void>;
  invoke<C extends keyof Invokes>(channel: C, payload: Invokes[C]['request']): Promise<Invokes[C]['reply']>;
  /** The payloads of all events on a channel, oldest first. */
  eventsOn<C extends keyof Events>(channel: C): Events[C][];
  /** The first event that fits, which may still have to come. */
  eventOn<C extends keyof Events>(channel: C, fits?: (payload: Events[C]) => boolean): Promise<Events[C]>;
}

export function openBackendMessages(): BackendMessages {
  const router = new MessageRouter();
  const events: { channel: keyof Events; payload: unknown }[] = [];
  const emit: SendFunction = (channel, ...[payload]) => void events.push({ channel, payload });
  let id = 0;
  const dispatch = (kind: 'send' | 'invoke', channel: string, payload: unknown) => {
    id += 1;
    return router.dispatch({ id, kind, channel, args: [payload] }, emit);
  };
  const eventsOn: BackendMessages['eventsOn'] = channel =>
    events.filter(event => event.channel === channel).map(({ payload }) => payload as Events[typeof channel]);
  return {
    router,
    emit,
    send: async (channel, payload) => void (await dispatch('send', channel, payload)),
    invoke: async (channel, payload) =>
      (await dispatch('invoke', channel, payload)) as Invokes[typeof channel]['reply'],
    eventsOn,
    eventOn: (channel, fits = () => true) => {
      const find = () => {
        const found = eventsOn(channel).find(fits);
        if (found === undefined) throw new Error(`No ${channel} that fits has come.`);
        return found;
      };
      return vi.waitFor(find, { timeout: 10_000, interval: 10 });
    },
  };
}

import { vi } from 'vitest';
import { sendAwsRequestsTo } from '../../src/backend/connections/clients/awsStandIn';
import { handleRegionTablesRequest } from '../../src/backend/connections/regions/regionHandlers';
import { ProfileStore, type StoreTimeLimits } from '../../src/backend/connections/store/ProfileStore';
import {
  handleReloadProfileCancel,
  handleReloadProfileRequest,
} from '../../src/backend/connections/store/reload/reloadHandlers';
import { handleProfilesRequest } from '../../src/backend/connections/summaries/handleProfilesRequest';
import { MessageRouter } from '../../src/backend/messaging/MessageRouter';
import type { Events, Sends } from '../../src/shared/protocol/channels';
import type { ProfileSummary } from '../../src/shared/protocol/connections';
import type { SendFunction } from '../../src/shared/protocol/messaging';
import { type FakeAws, startFakeAws } from './fakeAws';
import { createHome, type Home, type HomeContent } from './home';

/** The profiles of a backend as a page knows them: only by messages. */
export interface BackendSession {
  /** Every account has one table in every region here, named after both. */
  readonly aws: FakeAws;
  readonly home: Home;
  readonly store: ProfileStore;
  /** Done as soon as the backend is, except for what it does in the background. */
  send<C extends keyof Sends>(channel: C, payload: Sends[C]): Promise<void>;
  /** The payloads of all events on a channel, oldest first. */
  eventsOn<C extends keyof Events>(channel: C): Events[C][];
  /** The first event that fits, which may still have to come. */
  eventOn<C extends keyof Events>(channel: C, fits?: (payload: Events[C]) => boolean): Promise<Events[C]>;
  /** Loads all profiles and gives them by name. */
  load(): Promise<Map<string, ProfileSummary>>;
  dispose(): Promise<void>;
}

export async function startBackendSession(
  files: HomeContent,
  timeLimits?: Partial<StoreTimeLimits>,
): Promise<BackendSession> {
  const [aws, home] = await Promise.all([startFakeAws(), createHome(files)]);
  vi.stubEnv('HOME', home.directory);
  sendAwsRequestsTo(aws.url);
  aws.script('ListTables', {
    reply: ({ accessKeyId = '', region = '' }) => ({ TableNames: [tableNameOf(aws.accountOf(accessKeyId), region)] }),
  });
  const events: { channel: keyof Events; payload: unknown }[] = [];
  const emit: SendFunction = (channel, ...[payload]) => void events.push({ channel, payload });
  const eventsOn: BackendSession['eventsOn'] = channel =>
    events.filter(event => event.channel === channel).map(({ payload }) => payload as Events[typeof channel]);
  const router = new MessageRouter();
  const store = new ProfileStore(emit, router, timeLimits);
  router.on('PROFILES_REQUEST', handleProfilesRequest(emit, store));
  router.on('REGION_TABLES_REQUEST', handleRegionTablesRequest(store));
  router.on('RELOAD_PROFILE_REQUEST', handleReloadProfileRequest(emit, store));
  router.on('RELOAD_PROFILE_CANCEL', handleReloadProfileCancel(store));
  let id = 0;
  const send: BackendSession['send'] = async (channel, payload) => {
    id += 1;
    await router.dispatch({ id, kind: 'send', channel, args: [payload] }, emit);
  };
  return {
    aws,
    home,
    store,
    send,
    eventsOn,
    eventOn: (channel, fits = () => true) => {
      const find = () => {
        const found = eventsOn(channel).find(fits);
        if (found === undefined) throw new Error(`No ${channel} that fits has come.`);
        return found;
      };
      return vi.waitFor(find, { timeout: 5_000, interval: 10 });
    },
    load: async () => {
      await send('PROFILES_REQUEST', {});
      return new Map(
        eventsOn('PROFILES_RESULT')
          .at(-1)
          ?.map(profile => [profile.name, profile]),
      );
    },
    dispose: async () => {
      store.dispose();
      sendAwsRequestsTo();
      vi.unstubAllEnvs();
      await Promise.all([aws.close(), home.dispose()]);
    },
  };
}

export function tableNameOf(accountId: string, region: string): string {
  return `${accountId}-${region}`;
}

/** The section of an AWS file for a profile with keys of its own, whose id is "AKIA" and the name in capitals. */
export function keysSection(profileName: string): string {
  return `[${profileName}]\naws_access_key_id = AKIA${profileName.toUpperCase()}\naws_secret_access_key = secret\n`;
}

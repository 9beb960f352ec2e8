import { vi } from 'vitest';
import { sendAwsRequestsTo } from '../../src/backend/connections/clients/awsStandIn';
import { handleRegionTablesRequest } from '../../src/backend/connections/regions/regionHandlers';
import { ProfileStore } from '../../src/backend/connections/store/ProfileStore';
import {
  handleReloadProfileCancel,
  handleReloadProfileRequest,
} from '../../src/backend/connections/store/reload/reloadHandlers';
import { handleProfilesRequest } from '../../src/backend/connections/summaries/handleProfilesRequest';
import type { StoreTimeLimits } from '../../src/backend/connections/timeLimits';
import type { ProfileSummary } from '../../src/shared/protocol/connections';
import { type BackendMessages, openBackendMessages } from './backendMessages';
import { type FakeAws, startFakeAws } from './fakeAws';
import { createHome, type Home, type HomeContent } from './home';

/** The profiles of a backend as a page knows them: only by messages. */
export interface BackendSession extends Omit<BackendMessages, 'router' | 'emit'> {
  /** Every account has one table in every region here, named after both. */
  readonly aws: FakeAws;
  readonly home: Home;
  readonly store: ProfileStore;
  /** Loads all profiles and gives them by name; waits for the slow ones, unless the limits say otherwise. */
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
  const { router, emit, ...messages } = openBackendMessages();
  const store = new ProfileStore(emit, router, { opening: 20_000, grace: 20_000, ...timeLimits });
  router.on('PROFILES_REQUEST', handleProfilesRequest(emit, store));
  router.on('REGION_TABLES_REQUEST', handleRegionTablesRequest(store));
  router.on('RELOAD_PROFILE_REQUEST', handleReloadProfileRequest(emit, store));
  router.on('RELOAD_PROFILE_CANCEL', handleReloadProfileCancel(store));
  return {
    aws,
    home,
    store,
    ...messages,
    load: async () => {
      await messages.send('PROFILES_REQUEST', {});
      return new Map(
        messages
          .eventsOn('PROFILES_RESULT')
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

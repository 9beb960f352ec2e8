/*
 * Creates a table and reports to the page through events: progress once the service has accepted
 * it, then either success or an error. Between the two it waits for the table to become active,
 * enters it in the profile and then in the cached list, so its path works before the success event
 * arrives. A failure at any of these steps becomes one text through createTableErrorText.
 */
import { setTimeout as sleepFor } from 'node:timers/promises';
import type { CreateTableInput } from '@aws-sdk/client-dynamodb';
import type { Listener, SendFunction } from '../../../shared/protocol/messaging';
import type { TableDescription } from '../../../shared/protocol/tables';
import type { AwsFailure } from '../../connections/clients/awsFailure';
import { refreshCredentialsWithTimeout } from '../../connections/refreshCredentialsWithTimeout';
import { profileKeyOf } from '../../connections/regions/profileKey';
import { type TableListCache, tableListCache } from '../../connections/regions/TableListCache';
import type { ProfileStore } from '../../connections/store/ProfileStore';
import { controlPlaneClient } from '../controlPlaneClient';
import { serveRequest } from '../requests/serveRequest';
import { withLostChange } from '../toControlPlaneError';
import { addTableToProfile } from './addTableToProfile';
import { type Sleep, waitUntilActive } from './waitUntilActive';

/**
 * Tested against code and message together, as missing credentials may show in either of them.
 */
const MISSING_CREDENTIALS =
  /MissingCredentials|CredentialsError|Missing credentials in config|could not load credentials/i;

export interface CreateTableOptions {
  /**
   * A replacement that returns at once lets the whole wait run without delay.
   */
  sleep?: Sleep;
  cache?: TableListCache;
}

/** Creates a table, waits until it can be used and adds it to its profile. */
export function handleCreateTableRequest(
  send: SendFunction,
  store: Pick<ProfileStore, 'profiles'>,
  { sleep = sleepFor, cache = tableListCache }: CreateTableOptions = {},
): Listener<'CREATE_TABLE_REQUEST'> {
  const serve = serveRequest('CREATE_TABLE_REQUEST', {
    accepts: { profile: 'text', region: 'text', tablePath: 'text?', params: 'record' },
    echo: () => ({}),
    run: async ({ profile: profileName, region, params }) => {
      const profile = store.profiles.get(profileName);
      if (!profile) throw new Error(`Profile ${profileName} not found.`);
      // Comes before the client is made from the profile, so that the request does not start with
      // credentials that have run out.
      await refreshCredentialsWithTimeout(profile.credentials);
      const dynamo = controlPlaneClient(profile, region);
      const { TableDescription } = await dynamo.createTable(params as CreateTableInput);
      // Sent after CreateTable has answered. An error that follows this event therefore concerns a
      // table that was already accepted.
      send('CREATE_TABLE_PROGRESS');
      // Throws when the table does not become active in time, which skips the entries below. Such
      // a table is not added to the profile here.
      await waitUntilActive(dynamo, params.TableName, sleep);
      // It may have been loaded anew in the meantime.
      const currentProfile = store.profiles.get(profileName) ?? profile;
      // An entry in the profile object from before the wait would be lost if the store now holds
      // another. The old one serves only when the store has none of that name.
      addTableToProfile(currentProfile, region, params.TableName);
      await cache.addTable(profileKeyOf(currentProfile), region, params.TableName);
      // The SDK calls every member optional; the service always sends those that our type requires.
      return { TableDescription: TableDescription as TableDescription };
    },
    fail: (failure, { profile }) => ({ error: createTableErrorText(failure, profile) }),
  });
  return async (event, request) => {
    const answer = await serve(event, request);
    // A failure arrives as an ordinary answer with an error member, made by fail above, so this
    // test chooses the event.
    if ('error' in answer) send('CREATE_TABLE_ERROR', answer.error);
    else send('CREATE_TABLE_SUCCESS', answer);
  };
}

function createTableErrorText(failure: unknown, profileName: string): string {
  // A failure without a code gives a text that starts with "undefined", which does not match the
  // pattern by itself. An empty message is replaced further down.
  const { code, message = '' } = failure as AwsFailure;
  return MISSING_CREDENTIALS.test(`${code} ${message}`)
    ? `AWS credentials for profile "${profileName}" are unavailable. Authenticate or reload the profile, then try again.`
    : withLostChange({ message: message || 'DynamoDB could not create the table.' }, failure).message;
}

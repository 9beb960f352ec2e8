import { setTimeout as sleepFor } from 'node:timers/promises';
import type { CreateTableInput, DynamoDB } from '@aws-sdk/client-dynamodb';
import type { Listener, SendFunction } from '../../../shared/protocol/messaging';
import type { TableDescription } from '../../../shared/protocol/tables';
import { dynamoDbClient } from '../../connections/awsClients';
import type { AwsFailure } from '../../connections/clients/awsFailure';
import { refreshCredentialsWithTimeout } from '../../connections/refreshCredentialsWithTimeout';
import { profileKeyOf } from '../../connections/regions/profileKey';
import { type TableListCache, tableListCache } from '../../connections/regions/TableListCache';
import type { ProfileStore } from '../../connections/store/ProfileStore';
import type { AwsProfile } from '../../connections/types';
import { logger } from '../../logging/logger';
import { addTableToProfile } from './addTableToProfile';
import { type Sleep, waitUntilActive } from './waitUntilActive';

const MISSING_CREDENTIALS =
  /MissingCredentials|CredentialsError|Missing credentials in config|could not load credentials/i;

export interface CreateTableOptions {
  sleep?: Sleep;
  cache?: TableListCache;
}

/** Creates a table, waits until it can be used and adds it to its profile. */
export function handleCreateTableRequest(
  send: SendFunction,
  store: Pick<ProfileStore, 'profiles'>,
  { sleep = sleepFor, cache = tableListCache }: CreateTableOptions = {},
): Listener<'CREATE_TABLE_REQUEST'> {
  return async (_event, { profile: profileName, region, params }) => {
    const profile = store.profiles.get(profileName);
    if (!profile) {
      send('CREATE_TABLE_ERROR', `Profile ${profileName} not found.`);
      return;
    }
    const { TableName } = params;
    try {
      await refreshCredentialsWithTimeout(profile.credentials);
      const dynamo = createClient(profile, region);
      const { TableDescription } = await dynamo.createTable(params as CreateTableInput);
      send('CREATE_TABLE_PROGRESS');
      await waitUntilActive(dynamo, TableName, sleep);
      // It may have been loaded anew in the meantime.
      const currentProfile = store.profiles.get(profileName) ?? profile;
      addTableToProfile(currentProfile, region, TableName);
      await cache.addTable(profileKeyOf(currentProfile), region, TableName);
      // The SDK calls every member optional; the service always sends those that our type requires.
      send('CREATE_TABLE_SUCCESS', { TableDescription: TableDescription as TableDescription });
    } catch (failure) {
      const text = createTableErrorText(failure, profileName);
      logger.warn('Create table failed', profileName, region, TableName, text);
      send('CREATE_TABLE_ERROR', text);
    }
  };
}

/** Sends nothing twice: after a lost answer, the second try would only learn that the table exists. */
function createClient({ name, credentials, endpointUrl }: AwsProfile, region: string): DynamoDB {
  const options = { throttlingOnly: true, connectTimeoutMs: 5_000, timeoutMs: 30_000 };
  return dynamoDbClient({ profile: name, region, credentials, endpoint: endpointUrl, ...options });
}

function createTableErrorText(failure: unknown, profileName: string): string {
  const { code, message = '' } = failure as AwsFailure;
  return MISSING_CREDENTIALS.test(`${code} ${message}`)
    ? `AWS credentials for profile "${profileName}" are unavailable. Authenticate or reload the profile, then try again.`
    : message || 'DynamoDB could not create the table.';
}

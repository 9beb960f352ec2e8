import { afterAll, afterEach, beforeAll } from 'vitest';
import { sendAwsRequestsTo } from '../../src/backend/connections/clients/awsStandIn';
import { setCredentialHost } from '../../src/backend/connections/credentials/refresh/CredentialHost';
import { StaticCredentials } from '../../src/backend/connections/ManagedCredentials';
import { DynamoTable } from '../../src/backend/connections/table/DynamoTable';
import type { AwsProfile } from '../../src/backend/connections/types';
import type { TableFinder } from '../../src/backend/tables/requests/serveTable';
import { createTable } from './createTable';
import { type FakeAws, startFakeAws } from './fakeAws';

/** An AWS for all tests of a file, whose scripts last for one test. */
export function awsForTests(): { readonly aws: FakeAws } {
  let aws: FakeAws;
  beforeAll(async () => {
    aws = await startFakeAws();
    sendAwsRequestsTo(aws.url);
  });
  afterEach(() => aws.clearScripts());
  afterAll(async () => {
    sendAwsRequestsTo();
    await aws.close();
  });
  return {
    get aws() {
      return aws;
    },
  };
}

export interface AwsTable {
  table: DynamoTable;
  tablePath: string;
  /** Knows this table alone. */
  store: TableFinder;
}

/** A loaded table of AWS, whose partition key "id" is a text. `sendAwsRequestsTo` says where it is created. */
export async function createAwsTable(TableName: string, settings: object = {}): Promise<AwsTable> {
  const credentials = new StaticCredentials({ accessKeyId: 'AKIADEV', secretAccessKey: 'secret' });
  const profile: AwsProfile = { name: 'dev', credentials, regions: [] };
  const table = new DynamoTable(TableName, 'eu-west-1', () => profile);
  await createTable(table.sdk, TableName, { id: 'S' }, settings);
  const tablePath = `dev#eu-west-1#${TableName}`;
  const getTableByPath = (path: string) => (path === tablePath ? table : undefined);
  return { table, tablePath, store: { getTableByPath, reportTableMissing: () => {} } };
}

/** Lets expired credentials be renewed without the user, until the function that comes back is called. */
export function renewCredentials(onTableMissing: (tablePath: string) => void = () => {}): () => void {
  return setCredentialHost({
    refreshProfileCredentials: async () => ({ status: 'refreshed' }),
    emit: () => {},
    getUnreadableCaSources: () => [],
    onTableMissing,
  });
}

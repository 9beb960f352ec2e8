/*
 * Sets up the backend's table handling for a test: a table server, a home directory, a profile
 * store and the handlers, joined by one message router. A test sends messages as a page would, and
 * can reach the DynamoTable behind a path directly. HOME is changed for the whole process while a
 * session lasts, so each session has to be ended with dispose.
 */
import { vi } from 'vitest';
import { StaticCredentials } from '../../src/backend/connections/ManagedCredentials';
import { ProfileStore } from '../../src/backend/connections/store/ProfileStore';
import type { DynamoTable } from '../../src/backend/connections/table/DynamoTable';
import { ChannelHandlers } from '../../src/backend/messaging/ChannelHandlers';
import { registerTableHandlers } from '../../src/backend/messaging/registerTableHandlers';
import type { CreateTableParams } from '../../src/shared/protocol/tables';
import type { Item } from '../../src/shared/values';
import { type BackendMessages, openBackendMessages } from './backendMessages';
import { createHome, type Home } from './home';
import { startTableServer, type TableServer } from './tableServer';

/** The tables of one local database as a page works with them: by messages. */
export interface TableSession extends BackendMessages {
  readonly server: TableServer;
  readonly home: Home;
  /** Has the profile "local". */
  readonly store: ProfileStore;
  /** Creates a table with the partition key "id" and gives its path. */
  createTable(name: string, items?: Item[], settings?: Partial<CreateTableParams>): Promise<string>;
  tableAt(path: string): DynamoTable;
  /** As when the page is closed or loaded anew. */
  endPage(): void;
  dispose(): Promise<void>;
}

export async function startTableSession(): Promise<TableSession> {
  const [server, home] = await Promise.all([startTableServer(), createHome()]);
  // Set before the store is made, so that code reading HOME from here on gets the test's
  // directory.
  vi.stubEnv('HOME', home.directory);
  const messages = openBackendMessages();
  const { router, emit } = messages;
  const store = new ProfileStore(emit, router);
  const credentials = new StaticCredentials({ accessKeyId: 'local', secretAccessKey: 'local' });
  // Entered straight into the map, with the endpoint pointing at this session's server.
  store.profiles.set('local', { name: 'local', credentials, endpointUrl: server.url, regions: [] });
  const channels = new ChannelHandlers(router);
  registerTableHandlers(channels, emit, store);
  // Throws instead of returning undefined, so a wrong path or a table not yet created fails with
  // its name.
  const tableAt = (path: string) => {
    const table = store.getTableByPath(path);
    if (!table) throw new Error(`${path} is not loaded.`);
    return table;
  };
  return {
    ...messages,
    server,
    home,
    store,
    tableAt,
    endPage: () => channels.endPage(),
    createTable: async (TableName, items = [], settings = {}) => {
      // Profile, region and name must match those in the message below, as the table is looked up
      // by this path afterwards.
      const tablePath = `local#eu-west-1#${TableName}`;
      // The settings come last and replace whole entries: a caller who adds a sort key must repeat
      // "id" in both KeySchema and AttributeDefinitions.
      const params = {
        TableName,
        AttributeDefinitions: [{ AttributeName: 'id', AttributeType: 'S' as const }],
        KeySchema: [{ AttributeName: 'id', KeyType: 'HASH' as const }],
        BillingMode: 'PAY_PER_REQUEST' as const,
        ...settings,
      };
      await messages.send('CREATE_TABLE_REQUEST', { profile: 'local', region: 'eu-west-1', tablePath, params });
      const table = tableAt(tablePath);
      // DynamoDB takes at most 25 writes in a batch, so 60 items go out as 25, 25 and 10, one
      // batch after another. Without items nothing is sent.
      for (let start = 0; start < items.length; start += 25) {
        const writes = items.slice(start, start + 25).map(Item => ({ PutRequest: { Item } }));
        await table.batchWrite({ RequestItems: { [TableName]: writes } });
      }
      return tablePath;
    },
    dispose: async () => {
      // The handlers and the store end while the server still runs. unstubAllEnvs then restores
      // HOME before its directory is disposed of, and also drops stubs a test has set itself.
      channels.dispose();
      store.dispose();
      vi.unstubAllEnvs();
      await Promise.all([server.close(), home.dispose()]);
    },
  };
}

import { vi } from 'vitest';
import { StaticCredentials } from '../../src/backend/connections/ManagedCredentials';
import { ProfileStore } from '../../src/backend/connections/store/ProfileStore';
import type { DynamoTable } from '../../src/backend/connections/table/DynamoTable';
import { handleCreateTableRequest } from '../../src/backend/tables/create/handleCreateTableRequest';
import { FetchStreamRegistry } from '../../src/backend/tables/fetch/FetchStreamRegistry';
import { handleFetchDataRequest, handlePauseStreamRequest } from '../../src/backend/tables/fetch/fetchHandlers';
import { handleTableDetailsRequest } from '../../src/backend/tables/fetch/handleTableDetailsRequest';
import { handleSaveResultsRequest } from '../../src/backend/tables/files/saveResults';
import { handleRecentWritesRequest } from '../../src/backend/tables/items/handleRecentWritesRequest';
import {
  handleItemOperationRequest,
  handleItemOperationRequests,
  handleTableWork,
  handleUndoRun,
} from '../../src/backend/tables/items/itemOperationHandlers';
import { handleExecuteStatementRequest } from '../../src/backend/tables/partiql/handleExecuteStatementRequest';
import { handleDeleteTableRequest } from '../../src/backend/tables/removal/deleteTable';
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
  dispose(): Promise<void>;
}

export async function startTableSession(): Promise<TableSession> {
  const [server, home] = await Promise.all([startTableServer(), createHome()]);
  vi.stubEnv('HOME', home.directory);
  const messages = openBackendMessages();
  const { router, emit } = messages;
  const store = new ProfileStore(emit, router);
  const credentials = new StaticCredentials({ accessKeyId: 'local', secretAccessKey: 'local' });
  store.profiles.set('local', { name: 'local', credentials, endpointUrl: server.url, regions: [] });
  const streams = new FetchStreamRegistry();
  router.on('TABLE_DETAILS_REQUEST', handleTableDetailsRequest(emit, store));
  router.on('FETCH_DATA_REQUEST', handleFetchDataRequest(emit, store, streams));
  router.on('PAUSE_STREAM_REQUEST', handlePauseStreamRequest(streams));
  router.on('ITEM_OPERATION_REQUEST', handleItemOperationRequest(emit, store));
  router.on('ITEM_OPERATION_REQUESTS', handleItemOperationRequests(emit, store));
  router.on('RECENT_WRITES_REQUEST', handleRecentWritesRequest(emit));
  router.on('TABLE_WORK', handleTableWork);
  router.on('UNDO_RUN', handleUndoRun(store));
  router.on('SAVE_RESULTS_REQUEST', handleSaveResultsRequest(emit));
  router.on('CREATE_TABLE_REQUEST', handleCreateTableRequest(emit, store));
  router.on('DELETE_TABLE_REQUEST', handleDeleteTableRequest(emit, store));
  router.handle('EXECUTE_STATEMENT_REQUEST', handleExecuteStatementRequest(store));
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
    createTable: async (TableName, items = [], settings = {}) => {
      const tablePath = `local#eu-west-1#${TableName}`;
      const params = {
        TableName,
        AttributeDefinitions: [{ AttributeName: 'id', AttributeType: 'S' as const }],
        KeySchema: [{ AttributeName: 'id', KeyType: 'HASH' as const }],
        BillingMode: 'PAY_PER_REQUEST' as const,
        ...settings,
      };
      await messages.send('CREATE_TABLE_REQUEST', { profile: 'local', region: 'eu-west-1', tablePath, params });
      const table = tableAt(tablePath);
      for (let start = 0; start < items.length; start += 25) {
        const writes = items.slice(start, start + 25).map(Item => ({ PutRequest: { Item } }));
        await table.batchWrite({ RequestItems: { [TableName]: writes } });
      }
      return tablePath;
    },
    dispose: async () => {
      streams.dispose();
      store.dispose();
      vi.unstubAllEnvs();
      await Promise.all([server.close(), home.dispose()]);
    },
  };
}

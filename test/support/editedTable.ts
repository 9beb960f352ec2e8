import { toDynamoOperationError, withConflictItemReturn, withOldItemReturn } from '../../src/backend/tables/conflicts';
import { decodeReply, encodeEach, encodeRequest } from '../../src/backend/tables/losslessRequests';
import { itemOperationsReducer } from '../../src/interface/app/operations/itemOperationsReducer';
import { setPlatform } from '../../src/interface/platform';
import type { TabRecord } from '../../src/interface/state/tabs';
import { createTabsState } from '../../src/interface/state/tabs/TabsContext';
import { tabsReducer } from '../../src/interface/state/tabs/tabsReducer';
import { createStore } from '../../src/interface/utils/createStore';
import { createItemHistoryStore } from '../../src/interface/workspace/history/ItemHistoryContext';
import { createUpdatesManager } from '../../src/interface/workspace/pending/createUpdatesManager';
import type {
  FetchDataRequest,
  FetchParams,
  ItemOperation,
  ItemOperationResult,
  TableDescription,
  TransactionOldItem,
  TransactWriteEntry,
} from '../../src/shared/protocol/tables';
import { type AttributeMap, type Item, itemFromAttributeValues, itemToAttributeValues } from '../../src/shared/values';
import { AwsError } from './aws/AwsError';
import type { Members } from './aws/awsCall';
import { LocalTables } from './aws/tables/LocalTables';
import { createFakePlatform } from './fakePlatform';

export const NOTES = 'dev#eu-west-1#notes';
export const COPIES = 'dev#eu-west-1#copies';

const keyOf = (AttributeName: string) => [{ AttributeName, KeyType: 'HASH' as const }];
const definition = {
  KeySchema: keyOf('id'),
  AttributeDefinitions: ['id', 'status'].map(AttributeName => ({ AttributeName, AttributeType: 'S' as const })),
  GlobalSecondaryIndexes: [
    { IndexName: 'byStatus', KeySchema: keyOf('status'), Projection: { ProjectionType: 'KEYS_ONLY' as const } },
  ],
};

/**
 * The table "notes" in a tab, with all that lies between an edit of a row and the table: the stores, the manager of
 * the writes, and real tables behind it. A table "copies" of the same form stands beside it. Both have the key "id".
 */
export async function openEditedTable(items: Item[] = []) {
  const tables = new LocalTables({ accountId: '1', region: 'eu-west-1' });
  for (const TableName of ['notes', 'copies']) {
    await tables.run('CreateTable', { ...definition, TableName, BillingMode: 'PAY_PER_REQUEST' });
  }
  const fake = createFakePlatform();
  setPlatform(fake);
  const tabs = createStore(tabsReducer, createTabsState());
  const queue = createStore(itemOperationsReducer, { enqueued: [], completed: [] });
  localStorage.clear();
  const history = createItemHistoryStore();
  const manager = createUpdatesManager({ channel: fake.channelClient, tabs, queue, history, origins: new Map() });
  const stopListening = manager.listen();

  /** Requests that the tables work on. */
  const running = new Set<Promise<void>>();
  const answer = (work: () => Promise<void>) => {
    const promise = work().finally(() => running.delete(promise));
    running.add(promise);
  };
  fake.onSend('FETCH_DATA_REQUEST', request =>
    answer(async () => tabs.dispatch({ type: 'FETCH_DATA_RESULT', payload: await readPage(tables, request) })),
  );
  fake.onSend('ITEM_OPERATION_REQUEST', operation =>
    answer(async () => fake.emit('ITEM_OPERATION_RESULT', await runWrite(tables, operation))),
  );
  fake.onSend('ITEM_OPERATION_REQUESTS', operations =>
    answer(async () =>
      fake.emit('ITEM_OPERATION_RESULTS', await Promise.all(operations.map(write => runWrite(tables, write)))),
    ),
  );

  const tab = (): TabRecord => tabs.getState().tabs[0]!;
  const rows = (): Item[] => tab().data?.Items?.slice() ?? [];
  const settle = async () => {
    while (running.size > 0) await Promise.all(running);
  };
  const put = async (item: Item, TableName = 'notes') => {
    await tables.run('PutItem', { TableName, Item: itemToAttributeValues(item) });
  };
  const fetch = async (request: Pick<Partial<FetchParams>, 'params' | 'sql'> = { params: { TableName: 'notes' } }) => {
    const { key, tablePath } = tab();
    tabs.dispatch({ type: 'FETCH_DATA_REQUEST', params: { key, tablePath, operationType: 'SCAN', ...request } });
    await settle();
  };

  for (const item of items) await put(item);
  tabs.dispatch({ type: 'CHANGE_ACTIVE_TABLE_KEY', tableKey: NOTES });
  const Table: TableDescription = { ...definition, TableName: 'notes' };
  tabs.dispatch({ type: 'TABLE_DETAILS_RESULT', payload: { path: NOTES, key: tab().key, Table } });
  await settle();

  return {
    fake,
    tabs,
    queue,
    history,
    manager,
    tab,
    rows,
    /** The row as the grid holds it, with its marks. */
    row: (id: string): Item => rows().find(row => row.id === id)!,
    settle,
    /** Writes past the program, as somebody else would. */
    put,
    remove: (id: string) => tables.run('DeleteItem', { TableName: 'notes', Key: { id: { S: id } } }),
    fetch,
    /** Edits single attributes of a row, like the cells of the grid; an undefined value removes one. */
    edit: (id: string, changes: { [name: string]: Item[string] | undefined }) => {
      const row = rows().find(candidate => candidate.id === id)!;
      const image = { ...((row.__sorvanta__overwrite as Item | undefined) ?? row), ...changes } as Item;
      return manager.enqueue(NOTES, 'PUT', image, true, row);
    },
    add: (item: Item) => manager.enqueue(NOTES, 'PUT', item, true, { id: '' }, 'editor'),
    save: async () => {
      manager.executeAll(NOTES);
      await settle();
    },
    /** What the table holds, by id. */
    stored: async (TableName = 'notes'): Promise<Record<string, Item>> => {
      const { Items } = await tables.run('Scan', { TableName });
      return Object.fromEntries((Items as AttributeMap[]).map(itemFromAttributeValues).map(item => [item.id, item]));
    },
    close: async () => {
      stopListening();
      await tables.close();
    },
  };
}

async function readPage(tables: LocalTables, request: FetchDataRequest) {
  const { Items, Count } = request.sql
    ? await tables.run('ExecuteStatement', { Statement: request.sql })
    : await tables.run('Scan', { ...request.params });
  const stats = { miliseconds: 1, bytes: 1, consumedCapacity: 1, pages: 1, matchedItems: 1, scannedItems: 1 };
  return {
    ...request,
    path: request.tablePath,
    streamId: request.streamId ?? '-1',
    isPaginatedData: false,
    willStreamMore: false,
    data: { Items: (Items as AttributeMap[]).map(itemFromAttributeValues), Count: Count as number },
    stats: { ...stats, elapsedMilliseconds: 1, stopReason: 'complete' as const },
  };
}

const OPERATIONS = { PUT: 'PutItem', UPDATE: 'UpdateItem', DELETE: 'DeleteItem' };

/** Does what the backend does with a write, without a network. */
async function runWrite(tables: LocalTables, operation: ItemOperation): Promise<ItemOperationResult> {
  const { operationType } = operation;
  const params = withOldItemReturn(operationType, withConflictItemReturn(operationType, operation.params));
  const answered = { ...operation, params, endDate: '1.00' } as ItemOperationResult;
  try {
    if ('ConditionExpression' in params) checkLength(params.ConditionExpression ?? '');
    if ('TransactItems' in params) {
      const oldItems = await Promise.all(params.TransactItems.map(entry => readOldItem(tables, entry)));
      await tables.run('TransactWriteItems', { TransactItems: params.TransactItems.map(encodeEach) });
      return { ...answered, result: { oldItems } };
    }
    const reply = await tables.run(OPERATIONS[operationType as 'PUT'], encodeRequest(params) as unknown as Members);
    return { ...answered, result: decodeReply(reply) };
  } catch (failure) {
    if (!(failure instanceof AwsError)) throw failure;
    const { code, message, details } = failure;
    return {
      ...answered,
      error: toDynamoOperationError({ name: code, code, message, ...details }, operationType, params),
    };
  }
}

/** The limits of AWS, which local tables do not have. */
function checkLength(expression: string): void {
  const operators = expression.match(/ = | AND |attribute_/g) ?? [];
  if (operators.length > 300 || expression.length > 4096) throw new AwsError('ValidationException', 'Too long');
}

async function readOldItem(tables: LocalTables, { Put, Delete }: TransactWriteEntry): Promise<TransactionOldItem> {
  const { TableName = '', id = '' } = { TableName: (Put ?? Delete)?.TableName, id: (Put?.Item ?? Delete?.Key)?.id };
  return decodeReply(await tables.run('GetItem', { TableName, Key: itemToAttributeValues({ id }) }));
}

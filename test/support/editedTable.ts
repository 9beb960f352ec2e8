import './nodeBytes';

import { setPlatform } from '../../src/interface/platform';
import { itemOperationsReducer } from '../../src/interface/state/operations/itemOperationsReducer';
import type { TabRecord } from '../../src/interface/state/tabs';
import { createTabsState } from '../../src/interface/state/tabs/TabsContext';
import { tabsReducer } from '../../src/interface/state/tabs/tabsReducer';
import { createStore } from '../../src/interface/utils/createStore';
import { pageStorage } from '../../src/interface/utils/pageStorage';
import { createItemHistoryStore } from '../../src/interface/workspace/history/ItemHistoryContext';
import { createUpdatesManager } from '../../src/interface/workspace/pending/createUpdatesManager';
import type { OpenNotice } from '../../src/interface/workspace/pending/notices/notifyOpen';
import { openRow } from '../../src/interface/workspace/pending/openRow';
import { RowChanges } from '../../src/interface/workspace/pending/rows/RowChanges';
import { ShownRows } from '../../src/interface/workspace/pending/rows/ShownRows';
import { writesOfRows } from '../../src/interface/workspace/pending/rows/writesOfRows';
import type { Events, Sends } from '../../src/shared/protocol/channels';
import type { FetchParams } from '../../src/shared/protocol/tables';
import type { Item } from '../../src/shared/values';
import { createFakePlatform } from './fakePlatform';
import { startTableServer, type TableServer } from './tableServer';
import { startTableSession } from './tableSession';

export const NOTES = 'local#eu-west-1#notes';

const keyOf = (AttributeName: string) => [{ AttributeName, KeyType: 'HASH' as const }];
const definition = {
  KeySchema: keyOf('id'),
  AttributeDefinitions: ['id', 'status'].map(AttributeName => ({ AttributeName, AttributeType: 'S' as const })),
  GlobalSecondaryIndexes: [
    { IndexName: 'byStatus', KeySchema: keyOf('status'), Projection: { ProjectionType: 'KEYS_ONLY' as const } },
  ],
  BillingMode: 'PAY_PER_REQUEST' as const,
};

/**
 * The table "notes" in a tab, with all that lies between an edit of a row and the stored item: the stores of the page,
 * the manager of the writes, and the backend before a local database. A table "copies" of the same form stands beside
 * it. Both have the key "id".
 */
export async function openEditedTable(items: Item[] = []) {
  const backend = await startTableSession();
  const others: TableServer[] = [];
  for (const TableName of ['notes', 'copies']) {
    const address = { profile: 'local', region: 'eu-west-1', tablePath: `local#eu-west-1#${TableName}` };
    await backend.send('CREATE_TABLE_REQUEST', { ...address, params: { ...definition, TableName } });
  }
  const put = (item: Item, TableName = 'notes') => backend.tableAt(NOTES).put({ TableName, Item: item });
  for (const item of items) await put(item);

  const fake = createFakePlatform();
  setPlatform(fake);
  localStorage.clear();
  pageStorage.knownWrites.write(1);
  const tabs = createStore(tabsReducer, createTabsState());
  const queue = createStore(itemOperationsReducer, { enqueued: [], completed: [] });
  const history = createItemHistoryStore();
  const manager = createUpdatesManager({ channel: fake.channelClient, tabs, queue, history });
  const stopListening = manager.listen();

  /** Hands on what the backend has said on a channel since the last time. */
  const relay = <C extends keyof Events>(channel: C, receive: (payload: Events[C]) => void) => {
    let count = 0;
    return () => {
      const news = backend.eventsOn(channel).slice(count);
      count += news.length;
      for (const payload of news) receive(payload);
    };
  };
  const relays = [
    relay('TABLE_DETAILS_RESULT', payload => tabs.dispatch({ type: 'TABLE_DETAILS_RESULT', payload })),
    relay('FETCH_DATA_RESULT', payload => tabs.dispatch({ type: 'FETCH_DATA_RESULT', payload })),
    relay('ITEM_OPERATION_RESULT', payload => fake.emit('ITEM_OPERATION_RESULT', payload)),
    relay('ITEM_OPERATION_RESULTS', payload => fake.emit('ITEM_OPERATION_RESULTS', payload)),
  ];
  /** What the backend works on. */
  const running = new Set<Promise<void>>();
  const connect = <C extends keyof Sends>(channel: C, isAnswered?: (payload: Sends[C]) => Promise<unknown>) =>
    fake.onSend(channel, payload => {
      const answer = backend.send(channel, payload).then(() => isAnswered?.(payload));
      const work = answer.then(() => {
        running.delete(work);
        for (const handOn of relays) handOn();
      });
      running.add(work);
    });
  connect('TABLE_DETAILS_REQUEST');
  connect('FETCH_DATA_REQUEST', ({ requestKey }) =>
    backend.eventOn('FETCH_DATA_RESULT', page => page.requestKey === requestKey && !page.willStreamMore),
  );
  connect('ITEM_OPERATION_REQUEST');
  connect('ITEM_OPERATION_REQUESTS');
  fake.onInvoke('TERMINAL_DB_OPERATION', request => {
    const reply = backend.invoke('TERMINAL_DB_OPERATION', request);
    const work = reply.then(() => void running.delete(work));
    running.add(work);
    return reply;
  });
  const settle = async () => {
    while (running.size > 0) await Promise.all(running);
  };

  const tab = (): TabRecord => tabs.getState().tabs[0]!;
  const shown = (of = tab()) =>
    new ShownRows(of.data?.Items ?? [], new RowChanges(writesOfRows(of, queue.getState().enqueued), ['id']));
  const rows = (of = tab()): Item[] => [...shown(of)];
  /** The first row with the key, as the user sees it. */
  const row = (id: string): Item => rows().find(candidate => candidate.id === id)!;

  tabs.dispatch({ type: 'CHANGE_ACTIVE_TABLE_KEY', tableKey: NOTES });
  await settle();

  return {
    fake,
    calls: backend.server.calls,
    script: backend.server.script,
    tabs,
    queue,
    history,
    manager,
    tab,
    rows,
    row,
    /** What an editor that opens now knows of a row. */
    opened: (id: string) => openRow(tab(), shown(), row(id))!.opened,
    /** The keys of all rows with what waits for them. */
    looks: () => {
      const all = shown();
      return [...all].map(each => [each.id, all.changeOf(each)?.state]);
    },
    settle,
    /** What a notice of writes that were not saved says at this moment. */
    textOf: <T>({ openOf, textOf }: OpenNotice<T>) => textOf(openOf(queue.getState())),
    /** Points the profile at a new database with a table of the same name, until the returned function is called. */
    reachOtherTable: async (items: Item[]) => {
      const { profiles } = backend.store;
      const profile = profiles.get('local')!;
      const other = await startTableServer();
      others.push(other);
      profiles.set('local', { ...profile, endpointUrl: other.url });
      await backend.tableAt(NOTES).sdk.createTable({ ...definition, TableName: 'notes' });
      for (const item of items) await put(item);
      return () => void profiles.set('local', profile);
    },
    /** Deletes the table and makes it anew with the items, as somebody else would. */
    rebuild: async (items: Item[]) => {
      const { sdk } = backend.tableAt(NOTES);
      await sdk.deleteTable({ TableName: 'notes' });
      await sdk.createTable({ ...definition, TableName: 'notes' });
      for (const item of items) await put(item);
    },
    /** Writes past the program, as somebody else would. */
    put,
    remove: (id: string) => backend.tableAt(NOTES).delete({ TableName: 'notes', Key: { id } }),
    fetch: async (request: Pick<FetchParams, 'params' | 'sql'> = { params: { TableName: 'notes' } }) => {
      const params = { key: tab().key, tablePath: NOTES, operationType: 'SCAN' as const, ...request };
      tabs.dispatch({ type: 'FETCH_DATA_REQUEST', params });
      await settle();
    },
    /** Edits attributes of a row like the cells of the grid; an undefined value removes one. */
    edit: (id: string, changes: { [name: string]: Item[string] | undefined }) =>
      manager.enqueue(NOTES, 'PUT', { ...row(id), ...changes } as Item, true, row(id)),
    add: (item: Item) => manager.enqueue(NOTES, 'PUT', item, true, { id: '' }, 'editor'),
    save: async () => {
      manager.executeAll(NOTES);
      await settle();
    },
    /** What the table holds, by id. */
    stored: async () => {
      const { Items = [] } = await backend.tableAt(NOTES).scan({ TableName: 'notes' });
      return Object.fromEntries(Items.map(item => [item.id, item]));
    },
    close: async () => {
      stopListening();
      await Promise.all([backend.dispose(), ...others.map(other => other.close())]);
    },
  };
}

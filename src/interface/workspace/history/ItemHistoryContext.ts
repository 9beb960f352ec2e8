import { createContext } from 'react';
import { createStore, type Store } from '../../utils/createStore';
import { type ItemHistoryAction, type ItemHistoryState, itemHistoryReducer } from './itemHistoryReducer';
import { loadItemHistory, StoredItemHistory } from './storedItemHistory';

const PAUSE_MS = 1000;

/** A large history takes long to write. The pause after it lasts so many times as long. */
const PAUSE_PER_WRITE = 20;

export type ItemHistoryStore = Store<ItemHistoryState, ItemHistoryAction>;

/** The changes of items, remembered across restarts as far as the storage has room. */
export function createItemHistoryStore(initialState: ItemHistoryState = loadItemHistory()): ItemHistoryStore {
  const store = createStore(itemHistoryReducer, initialState);
  keepStored(store);
  return store;
}

/** Stores a change at once. Those that follow it closely wait: the undo of a large batch brings thousands. */
function keepStored(store: ItemHistoryStore): void {
  const stored = new StoredItemHistory(store.getState());
  let pause: ReturnType<typeof setTimeout> | undefined;
  const write = () => {
    clearTimeout(pause);
    pause = undefined;
    stored.store(store.getState());
  };
  store.subscribe(() => {
    if (pause !== undefined) return;
    const start = performance.now();
    write();
    pause = setTimeout(write, Math.max(PAUSE_MS, PAUSE_PER_WRITE * (performance.now() - start)));
  });
  addEventListener('pagehide', write);
}

/** The one of the window, for whoever is no component. */
export const windowHistory = createItemHistoryStore();

export const ItemHistoryContext = createContext(windowHistory);

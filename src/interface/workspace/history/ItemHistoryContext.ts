import { createContext } from 'react';
import { createStore, type Store } from '../../utils/createStore';
import { type ItemHistoryAction, type ItemHistoryState, itemHistoryReducer } from './itemHistoryReducer';
import { loadItemHistory, StoredItemHistory } from './storedItemHistory';

const PAUSE_MS = 1000;

/** A large history takes long to write. The pause after it lasts so many times as long. */
const PAUSE_PER_WRITE = 20;

export type ItemHistoryStore = Store<ItemHistoryState, ItemHistoryAction>;

/** The changes of items, kept in the storage across restarts. Without a storage they live as long as the store. */
export function createItemHistoryStore(
  storage: Storage | undefined = pageStorage(),
  initialState: ItemHistoryState = { entries: loadItemHistory(storage) },
): ItemHistoryStore {
  const store = createStore(itemHistoryReducer, initialState);
  if (storage) keepStored(store, storage);
  return store;
}

/** Stores a change at once. Those that follow it closely wait: the undo of a large batch brings thousands. */
function keepStored(store: ItemHistoryStore, storage: Storage): void {
  const stored = new StoredItemHistory(storage, store.getState().entries);
  let pause: ReturnType<typeof setTimeout> | undefined;
  const write = () => {
    clearTimeout(pause);
    pause = undefined;
    stored.store(store.getState().entries);
  };
  store.subscribe(() => {
    if (pause !== undefined) return;
    const start = performance.now();
    write();
    pause = setTimeout(write, Math.max(PAUSE_MS, PAUSE_PER_WRITE * (performance.now() - start)));
  });
  addEventListener('pagehide', write);
}

/** A page may be forbidden to store anything. */
function pageStorage(): Storage | undefined {
  try {
    return localStorage;
  } catch {
    return undefined;
  }
}

/** Holds the one history of the window. */
export const ItemHistoryContext = createContext(createItemHistoryStore());

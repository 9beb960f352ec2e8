import { createContext } from 'react';
import { createStore, type Store } from '../../utils/createStore';
import { type ItemHistoryAction, type ItemHistoryState, itemHistoryReducer } from './itemHistoryReducer';
import { loadItemHistory, StoredItemHistory } from './storedItemHistory';

export type ItemHistoryStore = Store<ItemHistoryState, ItemHistoryAction>;

/** The changes of items, kept in the storage across restarts. Without a storage they live as long as the store. */
export function createItemHistoryStore(
  storage: Storage | undefined = pageStorage(),
  initialState: ItemHistoryState = { entries: loadItemHistory(storage) },
): ItemHistoryStore {
  const store = createStore(itemHistoryReducer, initialState);
  if (storage) {
    const stored = new StoredItemHistory(storage, initialState.entries);
    store.subscribe(() => stored.store(store.getState().entries));
  }
  return store;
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

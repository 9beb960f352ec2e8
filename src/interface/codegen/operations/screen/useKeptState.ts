import { type Dispatch, type SetStateAction, useSyncExternalStore } from 'react';
import { createStore, type Store } from '../../../utils/createStore';

/** By where it was filled in, as long as the window lives. */
const kept = new Map<string, Store<unknown, SetStateAction<unknown>>>();

/** A state that is there again when its screen comes back, and can be set while the user looks at another table. */
export function useKeptState<T>(place: string, initial: () => T): [T, Dispatch<SetStateAction<T>>] {
  const store = kept.get(place) ?? createStore(nextState, initial() as unknown);
  kept.set(place, store);
  return [useSyncExternalStore(store.subscribe, store.getState) as T, store.dispatch as Dispatch<SetStateAction<T>>];
}

function nextState(state: unknown, action: SetStateAction<unknown>): unknown {
  return typeof action === 'function' ? action(state) : action;
}

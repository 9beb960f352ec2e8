/*
 * Re-renders a component whenever the given store reports a changed state.
 */
import { useSyncExternalStore } from 'react';
import type { ModelState, ModelStore } from './ModelStore';

export function useModelState(store: ModelStore): ModelState {
  // React calls both functions without the store as `this`, and `getState` must return the same
  // object until something changes, or rendering would not settle.
  return useSyncExternalStore(store.subscribe, store.getState);
}

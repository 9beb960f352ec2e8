export interface Store<S, A> {
  getState(): S;
  /** Applies the action at once and exactly once; during another dispatch, right after that one. */
  dispatch(action: A): void;
  /** Calls the listener after every change of the state, until the returned function is called. */
  subscribe(listener: () => void): () => void;
}

/** A state that lives outside the components, so that its reducer may send messages while it is applied. */
export function createStore<S, A>(reducer: (state: S, action: A) => S, initialState: S): Store<S, A> {
  let state = initialState;
  let isApplying = false;
  const waiting: (() => void)[] = [];
  const listeners = new Set<() => void>();

  function applyWaiting(): void {
    const before = state;
    isApplying = true;
    try {
      while (waiting.length > 0) waiting.shift()?.();
    } finally {
      isApplying = false;
      if (state !== before) for (const listener of [...listeners]) listener();
      // An action that failed does not take those behind it along.
      if (waiting.length > 0) applyWaiting();
    }
  }

  return {
    getState: () => state,
    dispatch: action => {
      waiting.push(() => {
        state = reducer(state, action);
      });
      if (!isApplying) applyWaiting();
    },
    subscribe: listener => {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
  };
}

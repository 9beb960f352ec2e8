import {
  type Context,
  createContext,
  type FC,
  type PropsWithChildren,
  useContext,
  useMemo,
  useState,
  useSyncExternalStore,
} from 'react';
import { createStore, type Store } from './createStore';

export interface ReducerContextValue<S, A> {
  state: S;
  dispatch(action: A): void;
}

/** Reading the context redraws on every change; `useStoreSelector` only when the selected part changed. */
export type ReducerContext<S, A> = Context<ReducerContextValue<S, A>> & {
  readonly storeContext: Context<Store<S, A>>;
};

type Reducer<S, A> = (state: S, action: A) => S;

/**
 * Builds one store of the interface: its context and the provider that keeps its state.
 * The reducer may send messages: it runs exactly once for every action.
 */
export function createReducerContext<S, A>(
  reducer: Reducer<S, A>,
  initialState: S,
): [ReducerContext<S, A>, FC<PropsWithChildren>] {
  const withoutProvider = createStore<S, A>(() => initialState, initialState);
  const context = Object.assign(
    createContext<ReducerContextValue<S, A>>({ state: initialState, dispatch: () => initialState }),
    { storeContext: createContext(withoutProvider) },
  );
  return [
    context,
    properties => (
      <StoreProvider {...properties} context={context} createStore={() => createStore(reducer, initialState)} />
    ),
  ];
}

type StoreProviderProps<S, A> = PropsWithChildren<{
  context: ReducerContext<S, A>;
  createStore: () => Store<S, A>;
}>;

function StoreProvider<S, A>({ context: ValueContext, createStore, ...properties }: StoreProviderProps<S, A>) {
  const [store] = useState(createStore);
  const state = useSyncExternalStore(store.subscribe, store.getState);
  const value = useMemo(() => ({ state, dispatch: store.dispatch }), [state, store]);
  return (
    <ValueContext.storeContext value={store}>
      <ValueContext {...properties} value={value} />
    </ValueContext.storeContext>
  );
}

/**
 * Reads one part of a store and redraws only when that part is another value.
 * Select what the state holds, or texts and numbers: a list made anew redraws every time.
 */
export function useStoreSelector<S, A, T>(context: ReducerContext<S, A>, select: (state: S) => T): T {
  const store = useContext(context.storeContext);
  // React asks several times for one drawing and expects the same answer.
  const selectOnce = useMemo(() => rememberLast(select), [select]);
  return useSyncExternalStore(store.subscribe, () => selectOnce(store.getState()));
}

function rememberLast<S, T>(select: (state: S) => T): (state: S) => T {
  let last: { state: S; selected: T } | undefined;
  return state => {
    if (last?.state !== state) last = { state, selected: select(state) };
    return last.selected;
  };
}

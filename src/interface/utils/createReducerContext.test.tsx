/*
 * Tests the store by itself first, then the context and provider built on it. The first test
 * dispatches from inside a reducer and lets one of the actions fail. The second clicks buttons
 * under two providers and outside of both, and counts reducer calls and drawings.
 */
import { act, render, screen } from '@testing-library/react';
import { StrictMode, useContext } from 'react';
import { expect, test, vi } from 'vitest';
import { createReducerContext, type ReducerContext, useStoreSelector } from './createReducerContext';
import { createStore } from './createStore';

interface Counts {
  apples: number;
  pears: number;
}
type Fruit = keyof Counts;

const count = (state: Counts, fruit: Fruit): Counts => ({ ...state, [fruit]: state[fruit] + 1 });
const none: Counts = { apples: 0, pears: 0 };

test('an action that arrives while another is applied comes right after it, also when that one fails', () => {
  const store = createStore((log: string[], action: string) => {
    // The store is still applying "outer" here, so both inner actions only join its queue.
    if (action === 'outer') {
      store.dispatch('inner 1');
      store.dispatch('inner 2');
    }
    if (action === 'inner 1') throw new Error('refused');
    return [...log, action];
  }, []);
  const seen = vi.fn();
  store.subscribe(() => seen(store.getState()));
  // "outer" is already applied when "inner 1" throws. The `finally` block of the store then
  // applies "inner 2" before the error reaches this caller.
  expect(() => store.dispatch('outer')).toThrow('refused');
  store.dispatch('last');
  expect(store.getState()).toEqual(['outer', 'inner 2', 'last']);
  expect(seen).toHaveBeenLastCalledWith(['outer', 'inner 2', 'last']);
});

test('every action is applied once, by the provider above, and redraws only what shows its effect', () => {
  const reducer = vi.fn(count);
  const [context, Provider] = createReducerContext(reducer, none);
  const drawn = vi.fn();
  const { rerender } = render(
    <StrictMode>
      <Provider>
        <Total context={context} name="left" />
        <Pears context={context} onDraw={drawn} />
      </Provider>
      <Provider>
        <Total context={context} name="right" />
      </Provider>
      <Total context={context} name="outside" />
    </StrictMode>,
  );
  // Strict mode may draw a component more than once, so later counts are compared with this one,
  // not with a fixed number.
  const drawnAtFirst = drawn.mock.calls.length;

  act(() => screen.getByText('left 0').click());
  act(() => screen.getByText('outside 0').click());
  // The one call comes from "left"; outside a provider the default `dispatch` changes nothing.
  expect(reducer).toHaveBeenCalledTimes(1);
  expect(screen.getByText('left 1')).toBeTruthy();
  expect(screen.getByText('right 0')).toBeTruthy();
  expect(screen.getByText('outside 0')).toBeTruthy();
  // `Pears` selects a number that stayed 0, so the new count of apples does not redraw it.
  expect(drawn).toHaveBeenCalledTimes(drawnAtFirst);

  // Removing the provider drops its store, so the next one starts from `none` again.
  rerender(<StrictMode />);
  rerender(
    <Provider>
      <Total context={context} name="left" />
    </Provider>,
  );
  expect(screen.getByText('left 0')).toBeTruthy();
});

function Total({ context, name }: { context: ReducerContext<Counts, Fruit>; name: string }) {
  const { state, dispatch } = useContext(context);
  return (
    <button type="button" onClick={() => dispatch('apples')}>
      {name} {state.apples}
    </button>
  );
}

function Pears({ context, onDraw }: { context: ReducerContext<Counts, Fruit>; onDraw: () => void }) {
  const pears = useStoreSelector(context, state => state.pears);
  onDraw();
  return <p>{pears} pears</p>;
}

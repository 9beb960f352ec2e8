import type { TabsAction } from './actions';
import { fetchHandlers } from './fetchHandlers';
import type { TabsHandlers } from './handlers';
import { itemHandlers } from './itemHandlers';
import { profileHandlers } from './profileHandlers';
import { regionHandlers } from './regionHandlers';
import { tabHandlers } from './tabHandlers';
import { tabStripHandlers } from './tabStripHandlers';
import type { TabsState } from './types';

const handlers: TabsHandlers = {
  ...tabStripHandlers,
  ...tabHandlers,
  ...fetchHandlers,
  ...itemHandlers,
  ...profileHandlers,
  ...regionHandlers,
};

/** Applies an action and sends what it asks of the backend: call it once for each action. */
export function tabsReducer(state: TabsState, action: TabsAction): TabsState {
  // The table pairs each type with the handler of that type, which the compiler cannot follow through the look-up.
  const handle = handlers[action.type] as ((state: TabsState, action: TabsAction) => TabsState) | undefined;
  return handle ? handle(state, action) : state;
}

import type { TabsAction } from './actions';
import type { TabsState } from './types';

/** How each action changes the state; an action without effect gives back the state itself. */
export type TabsHandlers = {
  [T in TabsAction['type']]: (state: TabsState, action: Extract<TabsAction, { type: T }>) => TabsState;
};

import type { TabsAction, TabsState } from '../../state/tabs';
import type { Store } from '../../utils/createStore';

/** The central store as it is now, for code that runs outside the drawing of a component. */
export type TabsStore = Pick<Store<TabsState, TabsAction>, 'getState' | 'dispatch'>;

import { createReducerContext } from '../../utils/createReducerContext';
import { itemOperationsReducer } from './itemOperationsReducer';

/** The writes of items that wait to be saved, and those that were. Nothing of it survives the window. */
export const [ItemOperationsContext, ItemOperationsProvider] = createReducerContext(itemOperationsReducer, {
  enqueued: [],
  completed: [],
});

import { createReducerContext } from '../../../utils/createReducerContext';
import { newQueryState, queryReducer } from './queryReducer';

/** What the user has filled in to query the table of one tab. */
export const [QueryStateContext, QueryStateProvider] = createReducerContext(queryReducer, newQueryState());

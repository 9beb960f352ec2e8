import { createReducerContext } from '../utils/createReducerContext';

/** What the error details show. */
export interface ErrorModalState {
  isVisible: boolean;
  /** An error, or a record with one in its `error`. */
  data?: unknown;
  /** The request that failed. */
  params?: unknown;
}

export interface ShowModal {
  type: 'SHOW_MODAL';
  data: unknown;
  params?: unknown;
}

export type ErrorModalAction = ShowModal | { type: 'HIDE_MODAL' };

export const [ErrorModalContext, ErrorModalProvider] = createReducerContext<ErrorModalState, ErrorModalAction>(
  (state, action) => {
    switch (action.type) {
      case 'SHOW_MODAL':
        return { isVisible: true, data: action.data, params: action.params };
      case 'HIDE_MODAL':
        return { isVisible: false };
      default:
        return state;
    }
  },
  { isVisible: false },
);

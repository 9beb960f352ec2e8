import type { ConditionalConflict } from '../../shared/protocol/operationErrors';
import { createReducerContext } from '../utils/createReducerContext';

/** A write whose condition failed, with a sentence that names what differs and says what to do. */
export interface ConflictReport {
  /** Which item it is about. */
  item?: string | undefined;
  advice: string;
  details: ConditionalConflict;
}

/** What the user can do about the failure; the details close then. */
export interface FailureChoice {
  label: string;
  choose: () => void;
}

interface FailureDetails {
  /** An error, or a record with one in its `error`. */
  data?: unknown;
  /** The request that failed. */
  params?: unknown;
  /** Of several writes. Without them, the one that came with the error is shown. */
  conflicts?: readonly ConflictReport[];
  /** All of them, when only the first are shown. */
  conflictCount?: number;
  choices?: readonly FailureChoice[];
}

/** What the error details show. */
export interface ErrorModalState extends FailureDetails {
  isVisible: boolean;
}

export interface ShowModal extends FailureDetails {
  type: 'SHOW_MODAL';
  data: unknown;
}

export type ErrorModalAction = ShowModal | { type: 'HIDE_MODAL' };

export const [ErrorModalContext, ErrorModalProvider] = createReducerContext<ErrorModalState, ErrorModalAction>(
  (state, action) => {
    switch (action.type) {
      case 'SHOW_MODAL': {
        const { type: _type, ...details } = action;
        return { isVisible: true, ...details };
      }
      case 'HIDE_MODAL':
        return { isVisible: false };
      default:
        return state;
    }
  },
  { isVisible: false },
);

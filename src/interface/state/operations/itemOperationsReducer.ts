import type { ItemOperation, ItemOperationFailure, ItemOperationResult } from '../../../shared/protocol/tables';
import { platform } from '../../platform';
import { randomId } from '../../utils/randomId';
import { makeItemOperation, type WriteData, type WriteOptions, type WriteType } from './makeItemOperation';

export interface ItemOperationsState {
  /** Writes that wait for the user, are on their way or failed. */
  enqueued: ItemOperation[];
  /** Writes that succeeded, the oldest first. */
  completed: ItemOperation[];
}

export type NewWrite<T extends WriteType = WriteType> = {
  [Type in T]: {
    tablePath: string;
    operationType: Type;
    params: WriteData[Type];
    id?: string | undefined;
    options?: WriteOptions | undefined;
  };
}[T];

export type ItemOperationsAction =
  /** A write with the id of one that waits takes its place. */
  | ({ type: 'ADD' } & NewWrite)
  | ({ type: 'EXECUTE_IMMEDIATELY' } & NewWrite)
  /** Writes that are started count as on their way: whoever adds them sends each one when its turn has come. */
  | { type: 'ADD_MANY'; writes: readonly NewWrite[]; areStarted?: boolean }
  /** A write that is already on its way is not sent again. */
  | { type: 'EXECUTE'; id: string }
  /** With `ids`, only these. They can be undone together. */
  | { type: 'EXECUTE_ALL'; tablePath: string; ids?: readonly string[] }
  | { type: 'ADD_COMPLETED'; id: string; params?: Partial<ItemOperation['params']> | undefined }
  | { type: 'ADD_MANY_COMPLETED'; params: readonly ItemOperationResult[] }
  | { type: 'MARK_FAILED'; id: string; error: ItemOperationFailure }
  | { type: 'MARK_MANY_FAILED'; failures: readonly { id: string; error: ItemOperationFailure }[] }
  | { type: 'DISCARD'; id: string }
  /** Earlier writes can come back in the same moment. */
  | { type: 'DISCARD_MANY'; ids: readonly string[]; returning?: readonly ItemOperation[] }
  | { type: 'DISCARD_ALL'; tablePath: string };

/** Applies an action and sends the writes that it starts: call it once for each action. */
export function itemOperationsReducer(state: ItemOperationsState, action: ItemOperationsAction): ItemOperationsState {
  switch (action.type) {
    case 'ADD':
      return add(state, [build(action)]);
    case 'EXECUTE_IMMEDIATELY': {
      const operation = started(build(action));
      platform.channelClient.send('ITEM_OPERATION_REQUEST', operation);
      return add(state, [operation]);
    }
    case 'ADD_MANY': {
      if (action.writes.length === 0) return state;
      const added = action.writes.map(write => build(write));
      return add(state, action.areStarted ? added.map(write => started(write)) : added);
    }
    case 'EXECUTE':
      return start(
        state,
        ({ id }) => id === action.id,
        ([operation]) => platform.channelClient.send('ITEM_OPERATION_REQUEST', operation),
      );
    case 'EXECUTE_ALL':
      return start(
        state,
        ({ tablePath, id }) => tablePath === action.tablePath && (action.ids?.includes(id) ?? true),
        operations => platform.channelClient.send('ITEM_OPERATION_REQUESTS', operations),
        randomId(2),
      );
    case 'ADD_COMPLETED': {
      const operation = state.enqueued.find(({ id }) => id === action.id);
      if (!operation) return state;
      const completed = { ...operation, params: { ...operation.params, ...action.params } } as ItemOperation;
      return {
        enqueued: state.enqueued.filter(other => other !== operation),
        completed: [...state.completed, completed],
      };
    }
    case 'ADD_MANY_COMPLETED': {
      const ids = new Set(action.params.map(({ id }) => id));
      return { ...remove(state, ({ id }) => ids.has(id)), completed: [...state.completed, ...action.params] };
    }
    case 'MARK_FAILED':
      return markFailed(state, [action]);
    case 'MARK_MANY_FAILED':
      return markFailed(state, action.failures);
    case 'DISCARD':
      return remove(state, ({ id }) => id === action.id);
    case 'DISCARD_MANY': {
      const ids = new Set(action.ids);
      const rest = remove(state, ({ id }) => ids.has(id));
      return action.returning?.length ? add(rest, action.returning) : rest;
    }
    case 'DISCARD_ALL':
      return remove(state, ({ tablePath }) => tablePath === action.tablePath);
    default:
      throw new Error(`Unknown item operation action: ${(action as { type: unknown }).type}`);
  }
}

function add(state: ItemOperationsState, writes: readonly ItemOperation[]): ItemOperationsState {
  const added = new Map(writes.map(write => [write.id, write]));
  const enqueued = state.enqueued.map(write => {
    const renewed = added.get(write.id);
    added.delete(write.id);
    return renewed ?? write;
  });
  return { ...state, enqueued: [...enqueued, ...added.values()] };
}

function build<T extends WriteType>({ tablePath, operationType, params, id, options }: NewWrite<T>): ItemOperation {
  return makeItemOperation(tablePath, operationType, params, id, options);
}

function started({ error: _earlier, batchId: _former, ...operation }: ItemOperation, batchId?: string): ItemOperation {
  return { ...operation, isLoading: true, ...(batchId && { batchId }) };
}

/** Sends the chosen writes, unless they are on their way, and moves them behind the others. */
function start(
  state: ItemOperationsState,
  isChosen: (operation: ItemOperation) => boolean,
  send: (operations: [ItemOperation, ...ItemOperation[]]) => void,
  batchId?: string,
): ItemOperationsState {
  const isStarting = (operation: ItemOperation) => isChosen(operation) && !operation.isLoading;
  const [first, ...others] = state.enqueued.filter(isStarting).map(operation => started(operation, batchId));
  if (!first) return state;
  send([first, ...others]);
  return { ...state, enqueued: [...state.enqueued.filter(operation => !isStarting(operation)), first, ...others] };
}

/** Takes the first error that is given for a write. */
function markFailed(
  state: ItemOperationsState,
  failures: readonly { id: string; error: ItemOperationFailure }[],
): ItemOperationsState {
  const errors = new Map(failures.toReversed().map(({ id, error }) => [id, error]));
  if (!state.enqueued.some(({ id }) => errors.has(id))) return state;
  const enqueued = state.enqueued.map(operation => {
    const error = errors.get(operation.id);
    return error ? { ...operation, isLoading: false, error } : operation;
  });
  return { ...state, enqueued };
}

function remove(state: ItemOperationsState, isGone: (operation: ItemOperation) => boolean): ItemOperationsState {
  return state.enqueued.some(isGone)
    ? { ...state, enqueued: state.enqueued.filter(operation => !isGone(operation)) }
    : state;
}

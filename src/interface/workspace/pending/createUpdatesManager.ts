/*
 * Builds the one context that edits, undos and the listener share, and wraps them as the manager
 * that the interface calls. Calls that change rows go to the edits or undo runs, which plan them;
 * executing and discarding by id, table or key act on the queue directly. Answers are taken only
 * after `listen` is called.
 */
import type { ItemOperation } from '../../../shared/protocol/tables';
import { type Item, valuesEqual } from '../../../shared/values';
import { notifyWarning } from '../../state/Notifications';
import type { ItemOperationsAction } from '../../state/operations';
import { findDataTab, keyAttributeNames } from '../../state/tabs';
import type { UpdatesManager } from '../types';
import { createPendingEdits } from './createPendingEdits';
import { createUndoRuns } from './createUndoRuns';
import { firstKeyOf, movesOfHistory } from './keyMoves';
import { listenToWrites } from './listenToWrites';
import type { PendingContext, PendingServices } from './PendingServices';
import { BEING_SAVED } from './planning/EditedTable';
import { keysOfWrite } from './queuedWrites';
import { RunningSaves } from './results/RunningSaves';
import { GoneRows } from './stored/GoneRows';
import { LeftOutItems } from './stored/LeftOutItems';

export interface ListeningUpdatesManager extends UpdatesManager {
  /** Takes the answers to the writes, until the returned function is called. */
  listen(): () => void;
}

/**
 * Turns changes into writes, puts what was saved into the tabs and remembers it. `planning` decides what becomes of an
 * edit, a deletion or an undo, `results` takes the answers, and `rows` lays what waits over the loaded items.
 */
export function createUpdatesManager(services: PendingServices): ListeningUpdatesManager {
  const { tabs, queue } = services;
  // The same map goes to the context and to `RunningSaves`, so it must be changed in place and
  // never replaced.
  const origins: PendingContext['origins'] = new Map();
  // Lives as long as the manager. The key moves are worked out from the history once, here, while
  // the plain maps and the set start empty.
  const context: PendingContext = {
    ...services,
    origins,
    unanswered: new Set(),
    unansweredUndos: new Map(),
    keySchemas: new Map(),
    keyMoves: movesOfHistory(services.history.getState()),
    deletedTables: new Map(),
    saves: new RunningSaves(origins),
    leftOut: new LeftOutItems(tabs),
    gone: new GoneRows(services),
  };
  const edits = createPendingEdits(context);
  const undoRuns = createUndoRuns(context, edits);

  const enqueuedOf = (tablePath: string) => queue.getState().enqueued.filter(write => write.tablePath === tablePath);

  function discard(writes: readonly ItemOperation[]): void {
    // Writes being saved stay in the queue. Of three writes with one running, two ids are
    // dispatched and one warning is given.
    if (writes.some(({ isLoading }) => isLoading)) notifyWarning(BEING_SAVED);
    const ids = writes.filter(({ isLoading }) => !isLoading).map(({ id }) => id);
    queue.dispatch({ type: 'DISCARD_MANY', ids });
  }

  return {
    enqueue(tablePath, type, item, isEdit = false, unedited, source = 'grid') {
      // A deletion needs only the key of the item, so `isEdit`, `unedited` and `source` play no
      // part in it.
      if (type === 'DELETE') return edits.deleteRows(tablePath, [item])[0] ?? '';
      // What is no edit adds an item: it must not take the place of one that exists.
      const change = { item, unedited: isEdit ? unedited : undefined };
      // Any source other than the editor counts as the grid.
      return edits.edit({ tablePath }, { ...change, source: source === 'editor' ? 'editor' : 'grid' }).id;
    },
    editElsewhere: (place, edit) => edits.editElsewhere(place, edit).id,
    // Calls the imported function, not this property, and hands it the moves as they are at the
    // time of the call.
    firstKeyOf: (tablePath, key) => firstKeyOf(key, tablePath, context.keyMoves),
    follow: edits.follow,
    retype: edits.retype,
    deleteRows: edits.deleteRows,
    discardRow: edits.discardRow,
    undo: undoRuns.undo,
    undoAll: undoRuns.start,

    execute: id => queue.dispatch({ type: 'EXECUTE', id }),
    executeAll: tablePath => queue.dispatch({ type: 'EXECUTE_ALL', tablePath }),
    executeImmediately(tablePath, operationType, params) {
      // No plan is made and no origin remembered: the operation goes straight to the queue. The
      // place is undefined when no tab shows the table.
      const { place } = findDataTab(tabs.getState(), { tablePath }) ?? {};
      const write = { tablePath, operationType, params, options: { place } };
      // The signature pairs each type with its data.
      queue.dispatch({ type: 'EXECUTE_IMMEDIATELY', ...write } as ItemOperationsAction);
    },
    discard: id => discard(queue.getState().enqueued.filter(write => write.id === id)),
    discardAll: tablePath => discard(enqueuedOf(tablePath)),
    discardByKeys(tablePath, pk, sk) {
      const schema = findDataTab(tabs.getState(), { tablePath })?.schema;
      // Without a schema the key attributes have no names, so no write can be matched and none is
      // discarded.
      if (!schema) return;
      const [partitionKey = '', sortKey] = keyAttributeNames(schema);
      // A missing sort key stands for the whole partition: 'u1' alone matches ('u1', 1) and ('u1',
      // 2), while 'u1' with 2 matches the second.
      const isMeant = (key: Item) =>
        valuesEqual(key[partitionKey], pk) &&
        (sortKey === undefined || sk === undefined || valuesEqual(key[sortKey], sk));
      // One matching key is enough, so a write that concerns several keys is found by each of
      // them.
      discard(enqueuedOf(tablePath).filter(write => keysOfWrite(write).some(isMeant)));
    },
    getEnqueuedByTable: enqueuedOf,
    getCompletedByTable: tablePath => queue.getState().completed.filter(write => write.tablePath === tablePath),

    // Edits and undo runs are passed along, so the answers reach the same runs that the methods
    // above started.
    listen: () => listenToWrites(context, { edits, undoRuns }),
  };
}

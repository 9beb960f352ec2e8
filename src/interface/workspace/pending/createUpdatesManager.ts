import { valuesEqual } from '../../../shared/values';
import type { ItemOperationsAction } from '../../app/operations';
import { notifyWarning } from '../../state/Notifications';
import { findDataTab, keyAttributeNames } from '../../state/tabs';
import type { UpdatesManager } from '../types';
import { createPendingEdits } from './createPendingEdits';
import { listenToWrites } from './listenToWrites';
import type { PendingContext, PendingServices } from './PendingServices';
import { keysOfWrite } from './queuedWrites';
import { UndoRun } from './UndoRun';

export interface ListeningUpdatesManager extends UpdatesManager {
  /** Takes the answers to the writes, until the returned function is called. */
  listen(): () => void;
}

/** Turns changes into writes, keeps the rows in step with them and remembers what was saved. */
export function createUpdatesManager(services: PendingServices): ListeningUpdatesManager {
  const { queue, tabs } = services;
  const context: PendingContext = { ...services, origins: new Map(), batchIds: new Map() };
  const edits = createPendingEdits(context);
  const undoRun = new UndoRun(entry => edits.undo(entry));

  const enqueuedOf = (tablePath: string) => queue.getState().enqueued.filter(write => write.tablePath === tablePath);

  function discard(id: string): void {
    if (queue.getState().enqueued.some(write => write.id === id && write.isLoading)) {
      notifyWarning('This row is being saved.');
    } else {
      queue.dispatch({ type: 'DISCARD', id });
    }
  }

  return {
    enqueue(tablePath, type, item, isEdit = false, unedited, source = 'grid') {
      if (type === 'DELETE') return edits.deleteRows(tablePath, [item])[0] ?? '';
      // What is no edit adds an item: it must not take the place of one that exists.
      return edits.edit(
        { tablePath },
        { item, unedited: isEdit ? unedited : undefined, source: source === 'editor' ? 'editor' : 'grid' },
      );
    },
    deleteRows: edits.deleteRows,
    discardRow: edits.discardRow,
    undo: edits.undo,
    undoAll: entries => undoRun.start(entries),

    execute: id => queue.dispatch({ type: 'EXECUTE', id }),
    executeAll: tablePath => queue.dispatch({ type: 'EXECUTE_ALL', tablePath }),
    executeImmediately(tablePath, operationType, params) {
      // The signature pairs each type with its data.
      queue.dispatch({ type: 'EXECUTE_IMMEDIATELY', tablePath, operationType, params } as ItemOperationsAction);
    },
    discard,
    discardAll: tablePath => {
      for (const { id } of enqueuedOf(tablePath)) discard(id);
    },
    discardByKeys(tablePath, pk, sk) {
      const schema = findDataTab(tabs.getState(), { tablePath })?.schema;
      if (!schema) return;
      const [partitionKey = '', sortKey] = keyAttributeNames(schema);
      for (const write of enqueuedOf(tablePath)) {
        const isMeant = keysOfWrite(write).some(
          key =>
            valuesEqual(key[partitionKey], pk) &&
            (sortKey === undefined || sk === undefined || valuesEqual(key[sortKey], sk)),
        );
        if (isMeant) discard(write.id);
      }
    },
    getEnqueuedByTable: enqueuedOf,
    getCompletedByTable: tablePath => queue.getState().completed.filter(write => write.tablePath === tablePath),

    listen: () => listenToWrites(context, { edits, undoRun }),
  };
}

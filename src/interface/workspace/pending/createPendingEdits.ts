import type { Item } from '../../../shared/values';
import { notifyError, notifyInfo, notifyWarning } from '../../state/Notifications';
import { findDataTab, type ItemPlace } from '../../state/tabs';
import { randomId } from '../../utils/randomId';
import type { ItemHistoryEntry } from '../types';
import type { PendingContext } from './PendingServices';
import { planDeletes } from './planning/planDeletes';
import { planDiscard } from './planning/planDiscard';
import { type ItemEdit, planEdit } from './planning/planEdit';
import { planUndo } from './planning/planUndo';
import type { Notice, PendingState, WritePlan } from './planning/WritePlan';

export type PendingEdits = ReturnType<typeof createPendingEdits>;

/** Carries out what the plans decide. Every function gives the ids of new writes; an empty id stands for none. */
export function createPendingEdits({ tabs, queue, origins }: PendingContext) {
  function stateOf(place: ItemPlace & { tablePath: string }): PendingState {
    const { tablePath } = place;
    const enqueued = queue.getState().enqueued.filter(write => write.tablePath === tablePath);
    return { tablePath, tab: findDataTab(tabs.getState(), place), enqueued, origins };
  }

  function carryOut(plan: Omit<WritePlan, 'id' | 'origin'>): void {
    for (const action of plan.queue) queue.dispatch(action);
    for (const action of plan.rows) tabs.dispatch(action);
    for (const notice of plan.notices) notify(notice);
  }

  /** Before the plan is carried out: its writes may be answered at once. */
  function rememberOrigin({ id, origin }: WritePlan): void {
    const enqueuedIds = new Set(queue.getState().enqueued.map(write => write.id));
    for (const knownId of origins.keys()) if (!enqueuedIds.has(knownId)) origins.delete(knownId);
    if (origin) origins.set(id, origin);
  }

  return {
    edit(place: ItemPlace & { tablePath: string }, edit: Omit<ItemEdit, 'id'>): string {
      const plan = planEdit(stateOf(place), { ...edit, id: randomId(3) });
      rememberOrigin(plan);
      carryOut(plan);
      return plan.id;
    },

    deleteRows(tablePath: string, rows: readonly Item[]): string[] {
      const deletions = rows.map(row => ({ id: randomId(3), row }));
      const plan = planDeletes(stateOf({ tablePath }), deletions);
      carryOut(plan);
      return plan.ids;
    },

    discardRow(tablePath: string, row: Item): void {
      carryOut(planDiscard(stateOf({ tablePath }), row));
    },

    undo(entry: ItemHistoryEntry, force = false): string {
      const plan = planUndo(stateOf(entry), { id: randomId(3), entry, force });
      rememberOrigin(plan);
      carryOut(plan);
      return plan.id;
    },
  };
}

function notify({ kind, text, title }: Notice): void {
  if (kind === 'error') notifyError(text, title);
  else if (kind === 'warning') notifyWarning(text);
  else notifyInfo(text);
}

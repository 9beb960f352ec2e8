import type { ItemOperation } from '../../../shared/protocol/tables';
import type { Item } from '../../../shared/values';
import { notifyError, notifyInfo, notifyWarning } from '../../state/Notifications';
import { findDataTab, type ItemPlace, type TabRecord } from '../../state/tabs';
import { randomId } from '../../utils/randomId';
import type { ItemHistoryEntry } from '../types';
import type { PendingContext } from './PendingServices';
import { marksOfPage } from './planning/marksOfPage';
import { planDeletes } from './planning/planDeletes';
import { planDiscard } from './planning/planDiscard';
import { type ItemEdit, planEdit } from './planning/planEdit';
import { planUndos } from './planning/planUndo';
import type { Notice, PendingState, WritePlan } from './planning/WritePlan';

export type PendingEdits = ReturnType<typeof createPendingEdits>;

/** Carries out what the plans decide. Every function gives the ids of new writes; an empty id stands for none. */
export function createPendingEdits({ tabs, queue, origins }: PendingContext) {
  function stateOf(place: ItemPlace & { tablePath: string }): PendingState {
    const { tablePath } = place;
    const enqueued = queue.getState().enqueued.filter(write => write.tablePath === tablePath);
    return { tablePath, tab: findDataTab(tabs.getState(), place), enqueued, origins };
  }

  function carryOut({ tab }: PendingState, plan: Omit<WritePlan, 'id' | 'origin'>): void {
    for (const action of plan.queue) queue.dispatch(action);
    for (const action of plan.rows) tabs.dispatch(action);
    if (tab && plan.rows.length > 0) markOtherTabs(tab);
    plan.notices.forEach(notify);
  }

  /** A table may be open in several tabs, all of which show what waits for it. */
  function markOtherTabs({ key, tablePath }: TabRecord): void {
    for (const tab of tabs.getState().tabs) {
      if (tab.key === key || tab.tablePath !== tablePath || !tab.data?.Items) continue;
      const page = { rows: tab.data.Items.slice(), isNewResult: true };
      tabs.dispatch({ type: 'DISCARD_ALL_CHANGES', tabKey: tab.key });
      for (const action of marksOfPage(tab, queue.getState().enqueued, page)) tabs.dispatch(action);
    }
  }

  /** Before the plan is carried out: its writes may be answered at once. */
  function rememberOrigins(plans: readonly Pick<WritePlan, 'id' | 'origin'>[]): void {
    const enqueuedIds = new Set(queue.getState().enqueued.map(write => write.id));
    for (const knownId of origins.keys()) if (!enqueuedIds.has(knownId)) origins.delete(knownId);
    for (const { id, origin } of plans) if (origin) origins.set(id, origin);
  }

  return {
    edit(place: ItemPlace & { tablePath: string }, edit: Omit<ItemEdit, 'id'>): string {
      const state = stateOf(place);
      const plan = planEdit(state, { ...edit, id: randomId(3) });
      rememberOrigins([plan]);
      carryOut(state, plan);
      return plan.id;
    },

    deleteRows(tablePath: string, rows: readonly Item[]): string[] {
      const deletions = rows.map(row => ({ id: randomId(3), row }));
      const state = stateOf({ tablePath });
      const plan = planDeletes(state, deletions);
      carryOut(state, plan);
      return plan.ids;
    },

    discardRows(tablePath: string, rows: readonly Item[]): void {
      const state = stateOf({ tablePath });
      carryOut(state, planDiscard(state, rows));
    },

    /** Queues the undo of changes of one table for somebody who sends the writes; where one is refused there is none. */
    queueUndos(entries: readonly ItemHistoryEntry[], force = false): (ItemOperation | undefined)[] {
      const [first] = entries;
      if (!first) return [];
      const undos = entries.map(entry => ({ id: randomId(3), entry, force }));
      const plans = planUndos(stateOf(first), undos);
      rememberOrigins(plans);
      queue.dispatch({ type: 'ADD_MANY', writes: plans.flatMap(({ write }) => write ?? []), areStarted: true });
      const notices = plans.flatMap(plan => plan.notices);
      for (const notice of new Map(notices.map(each => [each.text, each])).values()) notify(notice);
      const writes = new Map(queue.getState().enqueued.map(write => [write.id, write]));
      return plans.map(({ id }) => writes.get(id));
    },
  };
}

function notify({ kind, text, title }: Notice): void {
  if (kind === 'error') notifyError(text, title);
  else if (kind === 'warning') notifyWarning(text);
  else notifyInfo(text);
}

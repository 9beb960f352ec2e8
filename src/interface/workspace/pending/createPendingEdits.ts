import type { ItemOperation, KeySchemaElement } from '../../../shared/protocol/tables';
import { parseTablePath } from '../../../shared/text/tablePath';
import { type Item, keyOfItem } from '../../../shared/values';
import { notifyError, notifyInfo, notifyWarning, withdrawNotice } from '../../state/Notifications';
import { createTab, findDataTab, getSelectedTab, type ItemPlace, type TabRecord } from '../../state/tabs';
import { randomId } from '../../utils/randomId';
import { otherHalfOf } from '../history/otherHalfOf';
import { rowSourceOf } from '../rowSource';
import type { ItemHistoryEntry } from '../types';
import { diffAttributes } from '../updates/diffAttributes';
import type { PendingContext } from './PendingServices';
import { followItem, type LaterEdit } from './planning/followItem';
import { KnownItems } from './planning/KnownItems';
import { planDeletes } from './planning/planDeletes';
import { type DiscardPlan, planDiscard } from './planning/planDiscard';
import { type ItemEdit, planEdit } from './planning/planEdit';
import { planRebases, type Rebase, type RebasePlan } from './planning/planRebase';
import { planUndos } from './planning/planUndo';
import { type Notice, noticeOfRefusal, type PendingState, type WritePlan } from './planning/WritePlan';
import { changedKeys } from './queuedWrites';
import { undosOf, waitingIn } from './results/notifySave';
import { deletedSoFar } from './rows/deletedSoFar';

interface EditPlace extends ItemPlace {
  tablePath: string;
  /** For an item that was edited elsewhere: its table may be shown nowhere, or with rows that cannot be edited. */
  keySchema?: readonly KeySchemaElement[] | undefined;
}

export type PendingEdits = ReturnType<typeof createPendingEdits>;

/** Carries out what the plans decide. Every function gives the ids of writes; an empty id stands for a refusal. */
export function createPendingEdits({
  tabs,
  queue,
  history,
  origins,
  unanswered,
  keySchemas,
  keyMoves,
  deletedTables,
}: PendingContext) {
  function stateOf(place: EditPlace): PendingState {
    const { tablePath } = place;
    const enqueued = queue.getState().enqueued.filter(write => write.tablePath === tablePath);
    const shown = findDataTab(tabs.getState(), place);
    const known = [shown?.schema?.KeySchema, place.keySchema, keySchemas.get(tablePath)];
    const keySchema = known.find(keys => keys?.length);
    if (keySchema) keySchemas.set(tablePath, keySchema);
    // Whoever edits an item elsewhere does not mean the rows of the tab.
    const isTabMeant = shown?.schema && (!place.keySchema || rowSourceOf(shown).editable);
    const tab = isTabMeant || !keySchema ? shown : tabWithKeys(tablePath, keySchema, shown?.place);
    return { tablePath, tab, enqueued, origins, unanswered };
  }

  /** For what the user does with rows: items that a running save has deleted still have theirs. */
  function stateOfRows(place: EditPlace): PendingState {
    const state = stateOf(place);
    return { ...state, enqueued: [...deletedSoFar(queue.getState(), place.tablePath), ...state.enqueued] };
  }

  function carryOut(plan: Pick<WritePlan, 'queue' | 'notices'>): void {
    for (const action of plan.queue) queue.dispatch(action);
    plan.notices.forEach(notify);
  }

  /** Before the plan is carried out: its writes may be answered at once. */
  function rememberOrigins(plans: readonly Pick<WritePlan, 'id' | 'origin'>[]): void {
    const neededIds = new Set(queue.getState().enqueued.flatMap(({ id, replaces }) => [id, replaces?.id]));
    for (const knownId of origins.keys()) if (!neededIds.has(knownId)) origins.delete(knownId);
    for (const { id, origin } of plans) if (origin) origins.set(id, origin);
  }

  /** What was said of the last edit, with the writes without which it is no longer true. */
  let told: { notices: readonly Notice[]; writes: readonly ItemOperation[] } = { notices: [], writes: [] };
  function tell(notices: readonly Notice[], writes: readonly ItemOperation[]): void {
    for (const { kind, text } of told.notices) withdrawNotice(kind, text);
    told = { notices, writes };
  }
  const waitingWrites = () => queue.getState().enqueued.filter(({ isLoading }) => !isLoading);

  function edit(place: EditPlace, change: Omit<ItemEdit, 'id'>): string {
    const plan = planEdit(stateOfRows(place), { ...change, id: randomId(3) });
    // What has refused the edit may be any of the others.
    const others = waitingWrites();
    tell([], []);
    rememberOrigins([plan]);
    carryOut(plan);
    tell(plan.notices, plan.id ? waitingWrites().filter(({ id }) => id === plan.id) : others);
    return plan.id;
  }

  return {
    edit,

    /** Must be called whenever the queue has changed: what stood in the way of an edit may be settled, or the edit over. */
    checkTold(): void {
      if (told.notices.length === 0) return;
      const waiting = new Set(waitingWrites());
      if (told.writes.some(write => !waiting.has(write))) tell([], []);
    },

    /** An edit of an item whose table may be out of view: then the user is told where it waits. */
    editElsewhere(place: EditPlace, change: LaterEdit): string {
      const { tablePath } = place;
      // Another table may have the name by now.
      if (change.opened.at <= (deletedTables.get(tablePath) ?? -1)) {
        const { tableName } = parseTablePath(tablePath);
        notifyWarning(`Table ${tableName} was deleted since you opened this item, so nothing was queued.`);
        return '';
      }
      const keySchema = place.keySchema ?? keySchemas.get(tablePath) ?? [];
      const keyNames = keySchema.map(({ AttributeName }) => AttributeName);
      const changes = { tablePath, keyNames, keyMoves, operations: queue.getState(), history: history.getState() };
      let followed: ReturnType<typeof followItem>;
      try {
        followed = followItem(change, changes);
      } catch (error) {
        notify(noticeOfRefusal(error));
        return '';
      }
      const id = edit(place, followed);
      const shownPath = getSelectedTab(tabs.getState())?.tablePath;
      const isWaiting = queue.getState().enqueued.some(write => write.id === id);
      if (isWaiting && shownPath !== place.tablePath) {
        const { tableName, profileName, region } = parseTablePath(place.tablePath);
        const isAmbiguous = shownPath !== undefined && parseTablePath(shownPath).tableName === tableName;
        const name = isAmbiguous ? `${tableName} (${profileName}, ${region})` : tableName;
        const text = `Your change to an item of ${name} waits to be saved. Open that table to save it.`;
        notifyInfo(text, undefined, waitingIn(place.tablePath));
      }
      return id;
    },

    retype(tablePath: string, row: Item, attribute: string): void {
      const { enqueued } = stateOf({ tablePath });
      const isTold = ({ id, isLoading }: ItemOperation) => !isLoading && origins.get(id)?.told !== undefined;
      const isOfRow = (key: Item) => diffAttributes(key, keyOfItem(row, Object.keys(key))).length === 0;
      if (!enqueued.some(write => isTold(write) && changedKeys(write).some(isOfRow))) return;
      edit({ tablePath }, { item: row, unedited: row, retyped: attribute, source: 'grid' });
    },

    deleteRows(tablePath: string, rows: readonly Item[]): string[] {
      const deletions = rows.map(row => ({ id: randomId(3), row }));
      const plan = planDeletes(stateOfRows({ tablePath }), deletions);
      tell([], []);
      rememberOrigins(plan.origins);
      carryOut(plan);
      // What has refused a deletion may be any of them.
      tell(plan.notices, waitingWrites());
      return plan.ids;
    },

    /** Gives the item when an earlier change of it waits again. With `isOneOfMany`, only a refusal is told. */
    discardRow(tablePath: string, row: Item, isOneOfMany = false): DiscardPlan['returned'] {
      const plan = planDiscard(stateOfRows({ tablePath }), row);
      carryOut(isOneOfMany ? { ...plan, notices: plan.notices.filter(({ kind }) => kind !== 'info') } : plan);
      return plan.returned;
    },

    /** Moves changes of one table onto their items as these are now. Tells for each what has become of it. */
    rebase(tablePath: string, rebases: readonly Rebase[]): RebasePlan[] {
      const plans = planRebases(stateOf({ tablePath }), rebases);
      if (rebases.some(({ winner }) => winner)) tell([], []);
      const done: string[] = [];
      for (const [index, { write, origin, conflicts }] of plans.entries()) {
        const { id } = rebases[index]!.write;
        if (write && origin) origins.set(id, origin);
        else if (write) origins.delete(id);
        else if (conflicts.length === 0) done.push(id);
      }
      queue.dispatch({ type: 'ADD_MANY', writes: plans.flatMap(({ write }) => write ?? []) });
      queue.dispatch({ type: 'DISCARD_MANY', ids: done });
      return plans;
    },

    /**
     * Queues the undo of changes of one table for somebody who sends the writes; where one is refused there is none.
     */
    queueUndos(entries: readonly ItemHistoryEntry[], force = false): (ItemOperation | undefined)[] {
      const [first] = entries;
      if (!first) return [];
      const undos = entries.map(entry => {
        const otherHalf = otherHalfOf(entry, history.getState());
        return { id: randomId(3), entry, otherHalf, force };
      });
      const state = stateOf(first);
      const entriesOfTable = history.getState().entries[first.tablePath] ?? [];
      const items = new KnownItems(entriesOfTable);
      // Others may be on their way.
      for (const { undoOf } of state.enqueued) {
        const running = undoOf && entriesOfTable.find(({ id }) => id === undoOf);
        if (running) items.undo(running, otherHalfOf(running, history.getState()));
      }
      const plans = planUndos(state, undos, items);
      for (const [index, { failure }] of plans.entries()) {
        const { tablePath, id } = entries[index]!;
        if (!failure) continue;
        history.dispatch({ type: 'UNDO_FAILED', tablePath, id, error: failure });
        notifyError(failure, 'Undo failed', undefined, undosOf(tablePath));
      }
      rememberOrigins(plans);
      queue.dispatch({ type: 'ADD_MANY', writes: plans.flatMap(({ write }) => write ?? []), areStarted: true });
      const notices = plans.flatMap(plan => plan.notices);
      for (const notice of new Map(notices.map(each => [each.text, each])).values()) notify(notice);
      const writes = new Map(queue.getState().enqueued.map(write => [write.id, write]));
      return plans.map(({ id }) => writes.get(id));
    },
  };
}

/** Stands for the tab of a table of which only the keys are known. */
function tabWithKeys(tablePath: string, keySchema: readonly KeySchemaElement[], place?: string): TabRecord {
  const { tableName } = parseTablePath(tablePath);
  const schema = { TableName: tableName, KeySchema: [...keySchema], AttributeDefinitions: [] };
  return { ...createTab({ tablePath }), schema, place };
}

function notify({ kind, text, title }: Notice): void {
  if (kind === 'error') notifyError(text, title, undefined, text);
  else if (kind === 'warning') notifyWarning(text);
  else notifyInfo(text);
}

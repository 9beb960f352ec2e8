/*
 * Each user action on rows runs one course: the state of queue and history is read, a planner
 * decides on it, the plan's origins are remembered, its actions are dispatched and its notices
 * told. The functions share the queue, the `origins` map and the `lastEdit` token, which ties
 * notices to the edit that caused them. Origins go in ahead of the dispatch, and edits, deletions
 * and undos first call `beginEdit`. Undos differ in that their writes enter the queue as started
 * and are handed back for the caller to send.
 */
import type { ItemOperation } from '../../../shared/protocol/tables';
import type { OpenedItem } from '../../../shared/protocol/windows';
import { parseTablePath, tableNameAmong } from '../../../shared/text/tablePath';
import type { Item } from '../../../shared/values';
import { notifyError, notifyInfo, notifyWarning, withdrawNoticeWhen } from '../../state/Notifications';
import { getSelectedTab, ItemsByKey } from '../../state/tabs';
import { checkToasts } from '../../ui';
import { randomId } from '../../utils/randomId';
import { historyEntryId } from '../history/otherHalfOf';
import type { ItemHistoryEntry } from '../types';
import { type EditPlace, keyNamesOf } from './keyNamesOf';
import { notifyRowless } from './notices/notifyRowless';
import { waitingIn } from './notices/notifySave';
import { tellRefusal } from './notices/notifyUndone';
import type { PendingContext } from './PendingServices';
import { pendingStateOf } from './pendingStateOf';
import { followItem, type LaterEdit } from './planning/followItem';
import { KnownItems } from './planning/KnownItems';
import { planDeletes } from './planning/planDeletes';
import { planDiscard } from './planning/planDiscard';
import { type ItemEdit, planEdit } from './planning/planEdit';
import { planUndos, type UndoPlan } from './planning/planUndo';
import { refusalText } from './planning/UndoRefusal';
import {
  type Notice,
  noticeOfRefusal,
  type PendingState,
  RefusedEdit,
  refuse,
  type WritePlan,
} from './planning/WritePlan';
import { changedKeys } from './queuedWrites';
import { deletedSoFar } from './rows/deletedSoFar';
import { moveOntoStored } from './stored/moveWaitingChanges';

/** With an empty id, the notices say why the edit was refused. */
type EditOutcome = Pick<WritePlan, 'id' | 'notices'>;

export type PendingEdits = ReturnType<typeof createPendingEdits>;

/** Carries out what the plans decide. Every function gives the ids of writes; an empty id stands for a refusal. */
export function createPendingEdits(context: PendingContext) {
  const { tabs, queue, history, origins, keyMoves, deletedTables } = context;

  /** For what the user does with rows: items that a running save has deleted still have theirs. */
  function stateOfRows(place: EditPlace): PendingState {
    const state = pendingStateOf(context, place);
    return { ...state, enqueued: [...deletedSoFar(queue.getState(), place.tablePath), ...state.enqueued] };
  }

  /** What was said of an edit goes with the next one. */
  let lastEdit = {};
  function beginEdit(): void {
    // The fresh object is a token: `tell` holds the one it found, so a notice knows by identity
    // alone that another edit has begun.
    lastEdit = {};
    checkToasts();
  }

  function tell(place: EditPlace, notices: readonly Notice[]): void {
    const edit = lastEdit;
    for (const { kind, text, title, isTrue } of notices) {
      // The text goes in once more as the last argument, the same value that `withdrawNoticeWhen`
      // gets below together with the kind.
      if (kind === 'error') notifyError(text, title, undefined, text);
      else if (kind === 'warning') notifyWarning(text);
      else notifyInfo(text);
      // The state is read anew at each check, so a notice goes as soon as its reason does. One
      // without `isTrue` gives undefined here, not false, and stays until the next edit.
      const isOver = () => edit !== lastEdit || isTrue?.(stateOfRows(place)) === false;
      withdrawNoticeWhen(isOver, kind, text);
    }
  }

  function carryOut(place: EditPlace, plan: Pick<WritePlan, 'queue' | 'notices'>): void {
    // The actions come before the notices, because `isTrue` is asked of the queue as it then
    // stands, and that has to include this plan.
    for (const action of plan.queue) queue.dispatch(action);
    tell(place, plan.notices);
  }

  /** Before the plan is carried out: its writes may be answered at once. */
  function rememberOrigins(plans: readonly Pick<WritePlan, 'id' | 'origin'>[]): void {
    // A replaced write counts as needed too: with b queued in place of a, the origins of a and b
    // stay and that of an unrelated c goes.
    const neededIds = new Set(queue.getState().enqueued.flatMap(({ id, replaces }) => [id, replaces?.id]));
    for (const knownId of origins.keys()) if (!neededIds.has(knownId)) origins.delete(knownId);
    // Added after the sweep: the new ids are not in the queue yet, so the loop above would drop
    // them again.
    for (const { id, origin } of plans) if (origin) origins.set(id, origin);
  }

  function edit(place: EditPlace, change: Omit<ItemEdit, 'id'>): EditOutcome {
    beginEdit();
    const plan = planEdit(stateOfRows(place), { ...change, id: randomId(3) });
    rememberOrigins([plan]);
    carryOut(place, plan);
    return plan;
  }

  function tellWhereItWaits(tablePath: string, writeId: string): void {
    const shownPath = () => getSelectedTab(tabs.getState())?.tablePath;
    // The notice has no use once the table is on show or the write has started, been discarded or
    // been replaced. The empty id of a refusal matches no waiting write, so nothing is told then.
    const isSeen = () =>
      shownPath() === tablePath || !queue.getState().enqueued.some(({ id, isLoading }) => id === writeId && !isLoading);
    if (isSeen()) return;
    const name = tableNameAmong(tablePath, [shownPath() ?? '']);
    const text = `Your change to an item of ${name} waits to be saved. Open that table to save it.`;
    // Keyed by the table instead of the text, so that the withdrawal below finds the notice by the
    // same key.
    notifyInfo(text, undefined, waitingIn(tablePath));
    withdrawNoticeWhen(isSeen, 'info', waitingIn(tablePath));
  }

  /** With the key that the item of the edit has now. */
  function follow(place: EditPlace, change: LaterEdit) {
    // Queue and history are read at the time of the call. This throws when the edit cannot be
    // followed, so both callers catch.
    return followItem(change, {
      tablePath: place.tablePath,
      keyNames: keyNamesOf(context, place),
      keyMoves,
      operations: queue.getState(),
      history: history.getState(),
    });
  }

  function isDiscarded(tablePath: string, id: string | undefined): boolean {
    const { enqueued, completed } = queue.getState();
    const entries = history.getState().entries[tablePath] ?? [];
    // A change counts as discarded when no trace of it is left: it is neither queued nor
    // completed, no such write has replaced it, and the history has no entry for it. Without an id
    // there was no change to discard.
    return (
      id !== undefined &&
      ![...enqueued, ...completed].some(write => write.id === id || write.replaces?.id === id) &&
      !entries.some(entry => entry.id === historyEntryId(id))
    );
  }

  /** All entries are of one table. */
  function plansOfUndos(entries: readonly ItemHistoryEntry[], force: boolean): UndoPlan[] {
    // The list must not be empty. The plain state is used, without the items that a running save
    // has deleted.
    const state = pendingStateOf(context, entries[0]!);
    const entriesOfTable = history.getState().entries[state.tablePath] ?? [];
    const items = new KnownItems(entriesOfTable);
    const known = new Map(entriesOfTable.map(entry => [entry.id, entry]));
    // Others may be on their way.
    for (const { undoOf } of state.enqueued) {
      // Undos under way are applied to the known items first, so that the new ones are planned on
      // top of their result. One whose entry the history has lost is passed over.
      const running = undoOf && known.get(undoOf);
      if (running) items.undo(running);
    }
    const undos = entries.map(entry => ({ id: randomId(3), entry, force }));
    return planUndos(state, undos, items);
  }

  return {
    edit,

    /** An edit of an item whose table may be out of view: then the user is told where it waits. */
    editElsewhere(place: EditPlace, change: LaterEdit): EditOutcome {
      const { tablePath } = place;
      let followed: ReturnType<typeof followItem>;
      try {
        // Another table may have the name by now.
        if (change.opened.at <= (deletedTables.get(tablePath) ?? -1)) {
          const { tableName } = parseTablePath(tablePath);
          throw refuse(`Table ${tableName} was deleted since you opened this item, so nothing was queued.`);
        }
        followed = follow(place, change);
      } catch (error) {
        const notices = [noticeOfRefusal(error)];
        // `edit` is not reached on this path, so the notices of the previous edit have to be ended
        // here.
        beginEdit();
        tell(place, notices);
        return { id: '', notices };
      }
      // Asked before the edit, which changes the queue that `isDiscarded` reads.
      const isLeftOut = change.source === 'editor' && isDiscarded(tablePath, change.opened.changeId);
      const outcome = edit(place, followed);
      tellWhereItWaits(tablePath, outcome.id);
      const tab = getSelectedTab(tabs.getState());
      // The counterpart of `tellWhereItWaits`, which stays silent when the table is on show.
      if (outcome.id && tab?.tablePath === tablePath) notifyRowless({ queue }, tab);
      if (outcome.id && isLeftOut) {
        notifyInfo('The change that the item was opened with was discarded since, and is not saved with this one.');
      }
      return outcome;
    },

    /** Leaves a row as it is when its item is gone. */
    follow(tablePath: string, row: Item, opened: OpenedItem): Item {
      try {
        // The row is passed as its own unedited state, so that what comes back as `unedited` is
        // the row as followed, with no edit in it.
        return follow({ tablePath }, { item: row, unedited: row, opened, source: 'grid' }).unedited ?? row;
      } catch (error) {
        if (error instanceof RefusedEdit) return row;
        throw error;
      }
    },

    retype(tablePath: string, row: Item, attribute: string): void {
      const { enqueued } = pendingStateOf(context, { tablePath });
      const told = enqueued.filter(({ id, isLoading }) => !isLoading && origins.get(id)?.told);
      const keyNames = keyNamesOf(context, { tablePath });
      // Goes on only for a row that a waiting write with a told origin has changed. Writes already
      // being saved do not count, and with none left the lookup is empty.
      if (!ItemsByKey.of(keyNames, told.flatMap(changedKeys)).get(row)) return;
      edit({ tablePath }, { item: row, unedited: row, retyped: attribute, source: 'grid' });
    },

    deleteRows(tablePath: string, rows: readonly Item[]): string[] {
      // The ids are made up front and all rows go into one plan, so the deletions are judged
      // together and share their notices.
      const deletions = rows.map(row => ({ id: randomId(3), row }));
      beginEdit();
      const plan = planDeletes(stateOfRows({ tablePath }), deletions);
      rememberOrigins(plan.origins);
      carryOut({ tablePath }, plan);
      return plan.ids;
    },

    /** With `isOneOfMany`, only a refusal is told. */
    discardRow(tablePath: string, row: Item, isOneOfMany = false): void {
      // No new edit begins here, so what was said of the last one stays.
      const plan = planDiscard(stateOfRows({ tablePath }), row);
      const notices = plan.notices.filter(({ kind }) => kind !== 'info' || !isOneOfMany);
      carryOut({ tablePath }, { ...plan, notices });
      // The item may have changed since its earlier change was made.
      if (plan.returned) moveOntoStored(context, { tablePath, items: [plan.returned] });
    },

    /**
     * Queues the undo of changes of one table for somebody who sends the writes; where one is refused there is none.
     */
    queueUndos(entries: readonly ItemHistoryEntry[], force = false): (ItemOperation | undefined)[] {
      const [first] = entries;
      if (!first) return [];
      beginEdit();
      const plans = plansOfUndos(entries, force);
      // Keyed by text: five entries refused for the same reason give one notice.
      const notices = new Map<string, Notice>();
      for (const [index, plan] of plans.entries()) {
        const entry = entries[index]!;
        const { tablePath, id } = entry;
        // What stands in the way may be undone itself, or forgotten.
        const isRefused = () => plansOfUndos([entry], force).every(({ write }) => !write);
        for (const notice of plan.notices)
          notices.set(notice.text, plan.write ? notice : { isTrue: isRefused, ...notice });
        if (!plan.refusal) continue;
        history.dispatch({ type: 'UNDO_FAILED', tablePath, id, error: refusalText(plan.refusal) });
        tellRefusal({ history }, tablePath, { ...plan.refusal, entryIds: [[id]] });
      }
      rememberOrigins(plans);
      // Started from the outset, since the caller sends them. Refused plans add nothing to the
      // list.
      queue.dispatch({ type: 'ADD_MANY', writes: plans.flatMap(({ write }) => write ?? []), areStarted: true });
      tell(first, [...notices.values()]);
      const writes = new Map(queue.getState().enqueued.map(write => [write.id, write]));
      // Keeps the order of the entries: with the second of three refused, the result is a write,
      // undefined and a write. They are read back from the queue, so the caller sends what it
      // holds.
      return plans.map(({ id }) => writes.get(id));
    },
  };
}

/*
 * Builds one notice about queued changes whose tables the caller picks with isMeant, and arranges
 * for it to go away. The queue tells which tables have waiting changes, the tabs store which of
 * them are gone and which one is shown. Tables that exist and tables that are gone get a sentence
 * each. The notice and its withdrawal share SUBJECT, which ties them together.
 */
import type { ItemOperation } from '../../../shared/protocol/tables';
import { tableNameAmong } from '../../../shared/text/tablePath';
import { notifyInfo, withdrawNoticeWhen } from '../../state/Notifications';
import type { ItemOperationsAction, ItemOperationsState } from '../../state/operations';
import { getSelectedTab, isTableGone } from '../../state/tabs';
import type { Store } from '../../utils/createStore';
import type { TabsStore } from '../root/TabsStore';

interface Stores {
  tabs: TabsStore;
  queue: Store<ItemOperationsState, ItemOperationsAction>;
}

const SUBJECT = 'changes out of view';

/** Tells of tables out of view whose changes wait to be saved, unless none does. */
export function tellWaitingChanges({ tabs, queue }: Stores, isMeant: (tablePath: string) => boolean, start = ''): void {
  // A write that is already running, or that undoes another, does not count as waiting.
  const isWaiting = ({ isLoading, undoOf }: ItemOperation) => !isLoading && !undoOf;
  // Reads the queue anew at every call, since isOver needs its later state. The set makes three
  // writes to one table a single path.
  const pathsOfWaiting = () =>
    new Set(queue.getState().enqueued.flatMap(write => (isWaiting(write) ? write.tablePath : [])));
  const paths = [...pathsOfWaiting()].filter(isMeant);
  if (paths.length === 0) return;
  const shownPath = () => getSelectedTab(tabs.getState())?.tablePath ?? '';
  const namesOf = (some: readonly string[]) =>
    some.map(path => tableNameAmong(path, [...paths, shownPath()])).join(', ');
  const isGone = (path: string) => isTableGone(tabs.getState(), path);
  // Fixed at this moment, because the text names these tables; isOver compares later states with
  // it.
  const gone = paths.filter(isGone);
  const there = paths.filter(path => !gone.includes(path));
  const advice = there.length === 1 ? 'open that table' : 'open these tables';
  const sentences = [
    there.length > 0 && `Changes of ${namesOf(there)} still wait: ${advice} to save them.`,
    gone.length > 0 &&
      `Changes of ${namesOf(gone)} cannot be saved: ${gone.length === 1 ? 'the table no longer exists' : 'the tables no longer exist'}.`,
  ];
  notifyInfo(start + sentences.filter(Boolean).join(' '), undefined, SUBJECT);
  // The text is outdated as soon as one part of it is. With A and B named, it goes when either is
  // shown, when either has nothing waiting, or when a table said to be gone is back.
  const isOver = () =>
    paths.includes(shownPath()) || !paths.every(path => pathsOfWaiting().has(path)) || !gone.every(isGone);
  withdrawNoticeWhen(isOver, 'info', SUBJECT);
}

/*
 * Connects the page's queue of edits, its history and its tabs with the messages that arrive on
 * the channel. An answer to a write is completed first and remembered for late pages; then it goes
 * to the code for awaited results or to the code for writes of others. Subscriptions to the stores
 * run the checks that depend on their state. After all of that is registered, one request asks for
 * the writes above the number that the history knew at the start.
 */
import type { RelayedSaveItemRequest } from '../../../shared/protocol/windows';
import { parseTablePath } from '../../../shared/text/tablePath';
import { type Item, normalizeItem } from '../../../shared/values';
import { notifyInfo, withdrawNoticeWhen } from '../../state/Notifications';
import { checkToasts } from '../../ui';
import { keepPage } from '../../utils/keepPage';
import { listenIpc } from '../../utils/listenIpc';
import { randomId } from '../../utils/randomId';
import { followLeftUpdates } from '../bulk/followLeftUpdates';
import type { PendingEdits } from './createPendingEdits';
import type { UndoRuns } from './createUndoRuns';
import { noticeDoubtfulDiscards } from './notices/noticeDoubtfulDiscards';
import type { PendingContext } from './PendingServices';
import { LostUndos } from './results/LostUndos';
import { completeAnswer } from './results/lostAnswers';
import { followLostChanges } from './results/lostChanges';
import { ReadWaitingItems } from './results/ReadWaitingItems';
import { receiveRecentWrites, showOthersWrites } from './results/receiveRecentWrites';
import { areAwaited, receiveResult, receiveResults } from './results/receiveResults';
import { isRecorded, recordAgentWrite } from './results/recordWrites';
import { LatePages } from './stored/LatePages';

interface Writers {
  edits: PendingEdits;
  undoRuns: UndoRuns;
}

/** Hears everything that happens to items outside the page, until the returned function is called. */
export function listenToWrites(context: PendingContext, { edits, undoRuns }: Writers): () => void {
  const { channel, queue, saves, tabs, history } = context;
  // Goes out with the request and is compared in WRITES_TOLD, so that what another page was told
  // of does not raise the number of this one.
  const pageId = randomId(2);
  // Read before anything is subscribed, so that the request below names what the history knew at
  // the start.
  const { knownUpTo } = history.getState();
  const latePages = new LatePages(context);
  const readItems = new ReadWaitingItems(context, latePages);
  const lostUndos = new LostUndos(context);
  const stops = [
    // First: it has to know an answer by the time that the queue does.
    followLostChanges(context),
    listenIpc(channel, 'ITEM_OPERATION_RESULT', (_event, answer) => {
      const result = completeAnswer(context, answer);
      latePages.remember([result]);
      if (!areAwaited(context, [result])) return showOthersWrites(context, [result]);
      // An undo takes its own way: lostUndos gets the result before undoRuns does, and
      // receiveResult is not called for it.
      if (result.undoOf) {
        lostUndos.follow(result);
        return undoRuns.receive(result);
      }
      undoRuns.showAnswers();
      receiveResult(context, result, undoRuns.undoLosses);
    }),
    listenIpc(channel, 'ITEM_OPERATION_RESULTS', (_event, answers) => {
      // Runs for a batch that nobody awaits, too, while the handler of single answers returns
      // before this step in that case.
      undoRuns.showAnswers();
      const results = answers.map(answer => completeAnswer(context, answer));
      latePages.remember(results);
      // The batch is judged as a whole, and its results go down one of the two ways together.
      if (areAwaited(context, results)) receiveResults(context, results, undoRuns.undoLosses);
      else showOthersWrites(context, results);
    }),
    listenIpc(channel, 'RECENT_WRITES_RESULT', (_event, save) => receiveRecentWrites(context, save)),
    listenIpc(channel, 'WRITES_TOLD', (_event, told) => {
      if (told.pageId !== pageId) return;
      undoRuns.showAnswers();
      history.dispatch({ type: 'KNOW', upTo: told.upTo });
    }),
    () => lostUndos.stop(),
    followLeftUpdates(context),
    queue.subscribe(() => saves.follow(queue.getState())),
    queue.subscribe(() => noticeDoubtfulDiscards(context)),
    queue.subscribe(() => context.gone.check()),
    ...[queue, history, tabs].map(store => store.subscribe(checkToasts)),
    history.subscribe(() => latePages.learn(history.getState())),
    tabs.subscribe(() => latePages.check()),
    tabs.subscribe(() => readItems.check()),
    tabs.subscribe(() => context.leftOut.check()),
    listenIpc(channel, 'DELETE_TABLE_RESULT', (_event, { tablePath, error }) => {
      // A failed deletion leaves no time behind. With a time, an item that was opened before it is
      // refused when it is saved.
      if (!error) context.deletedTables.set(tablePath, Date.now());
    }),
    listenIpc(channel, 'SAVE_ITEM', (_event, request) => saveItem(context, edits, request)),
    listenIpc(channel, 'MCP_WRITE_PERFORMED', (_event, write) => {
      undoRuns.showAnswers();
      if (!recordAgentWrite(context, write)) return;
      const event = write.isUnanswered ? 'may have written' : 'wrote';
      const text = `MCP client ${event} to ${parseTablePath(write.tablePath).tableName}. See the History panel.`;
      notifyInfo(text);
      // The text points to the History panel, so the notice goes once the write is no longer
      // recorded there.
      withdrawNoticeWhen(() => !isRecorded(context, write), 'info', text);
    }),
    // Some changes may not be saved, or their answers still to come.
    keepPage(() => queue.getState().enqueued.length > 0),
  ];
  // Sent after the listeners are in place, so that its answer finds one.
  channel.send('RECENT_WRITES_REQUEST', { pageId, upTo: knownUpTo });
  return () => {
    for (const stop of stops) stop();
  };
}

/** Queues an item that was edited in a window of its own, and tells that window. */
function saveItem({ channel }: PendingContext, edits: PendingEdits, request: RelayedSaveItemRequest): void {
  const { params, orgItem, opened, tablePath, tabKey, keySchema, requestId, editorWindowId } = request;
  // An empty id means that the edit was refused; the notices then hold the reasons, which are
  // joined into the error for the window.
  const { id, notices } = edits.editElsewhere(
    { tablePath, tabKey, keySchema },
    { item: params, unedited: readItem(orgItem), opened, source: 'editor' },
  );
  channel.send('SAVE_ITEM_RESULT', {
    ...(requestId !== undefined && { requestId }),
    ...(editorWindowId !== undefined && { editorWindowId }),
    success: id !== '',
    // It stands there until the next save, whatever has become of the reason.
    ...(id === '' && { error: `The main Sorvanta window answered: ${notices.map(({ text }) => text).join(' ')}` }),
  });
}

/** Without the item that it started from, an edit can only add an item. */
function readItem(value: unknown): Item | undefined {
  // A value that cannot be normalized does not stop the save: the edit goes on without an unedited
  // item.
  try {
    return normalizeItem(value);
  } catch {
    return undefined;
  }
}

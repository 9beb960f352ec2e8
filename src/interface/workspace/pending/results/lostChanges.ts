import type { ItemOperation } from '../../../../shared/protocol/tables';
import { countOf } from '../../../../shared/text/countOf';
import { parseTablePath } from '../../../../shared/text/tablePath';
import { platform } from '../../../platform';
import { notifyWarning } from '../../../state/Notifications';
import { listenIpc } from '../../../utils/listenIpc';
import { pageStorage } from '../../../utils/pageStorage';
import { CHANGES_GIVEN_UP, whenGivenUp } from '../../../utils/reloadPage';
import { typedTexts } from '../../editor/useTypedText';
import { tellLostItemWindowText } from '../../editor/window/itemWindowText';
import type { PendingContext } from '../PendingServices';
import { isInDoubt } from './failureTexts';
import { LastAnswers } from './LastAnswers';

/**
 * Tells of changes that waited, and of typed text, when the program was ended without a question to the user, and
 * remembers what there is now, until the returned function is called.
 */
export function followLostChanges({ queue, history, channel }: Pick<PendingContext, 'queue' | 'history' | 'channel'>) {
  // The pages of a browser share their storage, and another one may still have its changes.
  if (platform.kind !== 'desktop') return () => {};
  const { unsavedChanges } = pageStorage;
  tellOf(unsavedChanges.read(), history.getState().knownUpTo);
  tellLostItemWindowText();
  const answers = new LastAnswers();
  let known = '';
  const note = () => {
    const counts = countsOf(queue.getState().enqueued, answers);
    const text = JSON.stringify(counts);
    if (text !== known) unsavedChanges.write(counts);
    known = text;
  };
  note();

  const life = new AbortController();
  const { signal } = life;
  whenGivenUp(() => unsavedChanges.remove(), signal);
  const forgetAll = () => {
    unsavedChanges.remove();
    pageStorage.itemWindowText.remove();
  };
  addEventListener(CHANGES_GIVEN_UP, forgetAll, { signal });
  const stops = [
    ...[queue, typedTexts].map(store => store.subscribe(note)),
    listenIpc(channel, 'ITEM_OPERATION_RESULT', (_event, result) => answers.add([result])),
    listenIpc(channel, 'ITEM_OPERATION_RESULTS', (_event, results) => answers.add(results)),
  ];
  return () => {
    life.abort();
    for (const stop of stops) stop();
    // Whoever follows them next in this page must not take them for lost.
    unsavedChanges.remove();
  };
}

/** Stands before the path of a table that may have the changes. */
const DOUBT = '?';
/** In place of the path, for what was typed and does not wait yet. */
const TYPED = '';

/**
 * By table path, with the number of the last answer behind it. What is on its way has a journal of its own, which also
 * tells of failures in a save that was cut off, or that the history did not know yet.
 */
function countsOf(enqueued: readonly ItemOperation[], answers: LastAnswers): Record<string, number> {
  const counts = new Map(typedTexts.getState() > 0 ? [[TYPED, 1]] : []);
  const running = new Set(enqueued.filter(({ isLoading }) => isLoading).map(({ batchId }) => batchId));
  for (const write of enqueued) {
    const name = `${isInDoubt(write) ? DOUBT : ''}${write.tablePath} ${answers.of(write, running)}`;
    if (!write.isLoading) counts.set(name, (counts.get(name) ?? 0) + 1);
  }
  return Object.fromEntries(counts);
}

function tellOf(counts: Readonly<Record<string, number>>, knownUpTo: number): void {
  const untold = new Map<string, number>();
  for (const [name, count] of Object.entries(counts)) {
    const [, path = name, answeredAt = -1] = /^(.*) (-?\d+)$/s.exec(name) ?? [];
    if (Number(answeredAt) < knownUpTo) untold.set(path, (untold.get(path) ?? 0) + count);
  }
  const textsOf = (isDoubtful: boolean) =>
    [...untold]
      .filter(([path]) => path.startsWith(DOUBT) === isDoubtful)
      .map(([path, count]) =>
        path === TYPED
          ? 'text that was typed but not saved'
          : `${countOf(count, 'unsaved change')} of ${parseTablePath(path).tableName}`,
      );
  const [lost, doubtful] = [textsOf(false), textsOf(true)];
  const sentences = [
    lost.length > 0 && `When Sorvanta was ended, it lost ${lost.join(' and ')}.`,
    doubtful.length > 0 && `The table may hold ${doubtful.join(' and ')} after answers got lost: look at the items.`,
  ];
  const text = sentences.filter(Boolean).join(' ');
  if (text) notifyWarning(text);
}

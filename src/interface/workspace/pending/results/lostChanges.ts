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
import { isInDoubt } from '../notices/failureTexts';
import type { PendingContext } from '../PendingServices';
import { LastAnswers } from './LastAnswers';

/** Changes of one table that were answered together, if ever. */
interface Unsaved {
  /** Absent for text that was typed and does not wait yet. */
  tablePath?: string;
  /** Whether the table may have them all the same. */
  isDoubtful: boolean;
  /** The number of the last answer to their save, as `LastAnswers` gives it. */
  lastAnswer: number;
  count: number;
}

/**
 * Tells of changes that waited, and of typed text, when the program was ended without a question to the user, and
 * remembers what there is now, until the returned function is called.
 */
export function followLostChanges({ queue, history, channel }: Pick<PendingContext, 'queue' | 'history' | 'channel'>) {
  // The pages of a browser share their storage, and another one may still have its changes.
  if (platform.kind !== 'desktop') return () => {};
  const { unsavedChanges } = pageStorage;
  tellOf(unsavedChanges.read() as readonly Unsaved[], history.getState().knownUpTo);
  tellLostItemWindowText();
  const answers = new LastAnswers();
  let known = '';
  const note = () => {
    const unsaved = unsavedOf(queue.getState().enqueued, answers);
    const text = JSON.stringify(unsaved);
    if (text !== known) unsavedChanges.write(unsaved);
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

/**
 * What waits now. What is on its way has a journal of its own, which also tells of failures in a save that was cut off, or
 * that the history did not know yet.
 */
function unsavedOf(enqueued: readonly ItemOperation[], answers: LastAnswers): Unsaved[] {
  const running = new Set(enqueued.filter(({ isLoading }) => isLoading).map(({ batchId }) => batchId));
  const groups = new Map<string, Unsaved>();
  for (const write of enqueued.filter(({ isLoading }) => !isLoading)) {
    const { tablePath } = write;
    const group = { tablePath, isDoubtful: isInDoubt(write), lastAnswer: answers.of(write, running) };
    const name = JSON.stringify(group);
    groups.set(name, { ...group, count: (groups.get(name)?.count ?? 0) + 1 });
  }
  const typed = { isDoubtful: false, lastAnswer: -1, count: 1 };
  return [...(typedTexts.getState() > 0 ? [typed] : []), ...groups.values()];
}

function tellOf(unsaved: readonly Unsaved[], knownUpTo: number): void {
  const untold = unsaved.filter(({ lastAnswer }) => lastAnswer < knownUpTo);
  const lost = textOf(untold.filter(({ isDoubtful }) => !isDoubtful));
  const doubtful = textOf(untold.filter(({ isDoubtful }) => isDoubtful));
  const sentences = [
    lost && `When Sorvanta was ended, it lost ${lost}.`,
    doubtful && `The table may hold ${doubtful} after answers got lost: look at the items.`,
  ];
  const text = sentences.filter(Boolean).join(' ');
  if (text) notifyWarning(text);
}

function textOf(unsaved: readonly Unsaved[]): string {
  const counts = new Map<string | undefined, number>();
  for (const { tablePath, count } of unsaved) counts.set(tablePath, (counts.get(tablePath) ?? 0) + count);
  const texts = Array.from(counts, ([tablePath, count]) =>
    tablePath === undefined
      ? 'text that was typed but not saved'
      : `${countOf(count, 'unsaved change')} of ${parseTablePath(tablePath).tableName}`,
  );
  return texts.join(' and ');
}

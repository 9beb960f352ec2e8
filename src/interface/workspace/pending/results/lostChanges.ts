import { countOf } from '../../../../shared/text/countOf';
import { parseTablePath } from '../../../../shared/text/tablePath';
import { platform } from '../../../platform';
import { notifyWarning } from '../../../state/Notifications';
import type { ItemOperationsState } from '../../../state/operations';
import { pageStorage } from '../../../utils/pageStorage';
import { CHANGES_GIVEN_UP } from '../../../utils/reloadPage';
import type { PendingContext } from '../PendingServices';
import { isInDoubt } from './failureTexts';

/**
 * Tells of changes that waited when the program was ended without a question to the user, and remembers those that wait
 * now, until the returned function is called.
 */
export function followLostChanges({ queue }: Pick<PendingContext, 'queue'>): () => void {
  // The pages of a browser share their storage, and another one may still have its changes.
  if (platform.kind !== 'desktop') return () => {};
  const { unsavedChanges } = pageStorage;
  tellOf(unsavedChanges.read());
  let known = '';
  const note = () => {
    const counts = waitingCounts(queue.getState());
    const text = JSON.stringify(counts);
    if (text !== known) unsavedChanges.write(counts);
    known = text;
  };
  note();

  const life = new AbortController();
  const { signal } = life;
  let isAsked = false;
  const on = (names: readonly string[], listener: (event: Event) => void) => {
    for (const name of names) addEventListener(name, listener, { signal, capture: true });
  };
  // Others only ask whether there are changes. Whoever goes on working has stayed.
  on(['beforeunload'], ({ isTrusted }) => {
    isAsked ||= isTrusted;
  });
  on(['pointerdown', 'keydown'], () => {
    isAsked = false;
  });
  on(['pagehide'], () => isAsked && unsavedChanges.remove());
  on([CHANGES_GIVEN_UP], () => unsavedChanges.remove());
  const stopFollowing = queue.subscribe(note);
  return () => {
    life.abort();
    stopFollowing();
    // Whoever follows them next in this page must not take them for lost.
    unsavedChanges.remove();
  };
}

/**
 * By table path, with a mark in front where the table may have the changes. What is on its way has a journal of its own.
 */
function waitingCounts({ enqueued }: ItemOperationsState): Record<string, number> {
  const counts = new Map<string, number>();
  for (const write of enqueued) {
    const name = (isInDoubt(write) ? DOUBT : '') + write.tablePath;
    if (!write.isLoading) counts.set(name, (counts.get(name) ?? 0) + 1);
  }
  return Object.fromEntries(counts);
}

const DOUBT = '?';

function tellOf(counts: Readonly<Record<string, number>>): void {
  const [lost, doubtful] = [false, true].map(isDoubtful => {
    const own = Object.entries(counts).filter(([name]) => name.startsWith(DOUBT) === isDoubtful);
    return own.map(([name, count]) => `${countOf(count, 'unsaved change')} of ${parseTablePath(name).tableName}`);
  }) as [string[], string[]];
  const verb = lost.length === 1 && lost[0]!.startsWith('1 ') ? 'was' : 'were';
  const sentences = [
    lost.length > 0 && `When Sorvanta was ended, ${lost.join(' and ')} ${verb} lost.`,
    doubtful.length > 0 && `The table may hold ${doubtful.join(' and ')} after answers got lost: look at the items.`,
  ];
  const text = sentences.filter(Boolean).join(' ');
  if (text) notifyWarning(text);
}

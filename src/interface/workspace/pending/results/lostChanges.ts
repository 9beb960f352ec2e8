import { countOf } from '../../../../shared/text/countOf';
import { parseTablePath } from '../../../../shared/text/tablePath';
import { platform } from '../../../platform';
import { notifyWarning } from '../../../state/Notifications';
import type { ItemOperationsState } from '../../../state/operations';
import { pageStorage } from '../../../utils/pageStorage';
import { CHANGES_GIVEN_UP } from '../../../utils/reloadPage';
import type { PendingContext } from '../PendingServices';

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

/** By table path. What is on its way has a journal of its own. */
function waitingCounts({ enqueued }: ItemOperationsState): Record<string, number> {
  const counts = new Map<string, number>();
  for (const { tablePath, isLoading } of enqueued) {
    if (!isLoading) counts.set(tablePath, (counts.get(tablePath) ?? 0) + 1);
  }
  return Object.fromEntries(counts);
}

function tellOf(counts: Readonly<Record<string, number>>): void {
  const texts = Object.entries(counts).map(
    ([tablePath, count]) => `${countOf(count, 'unsaved change')} of ${parseTablePath(tablePath).tableName}`,
  );
  const verb = Object.values(counts).join() === '1' ? 'was' : 'were';
  if (texts.length > 0) notifyWarning(`When Sorvanta was ended, ${texts.join(' and ')} ${verb} lost.`);
}

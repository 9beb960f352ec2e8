/*
 * Keeps the list of a table's backups current and runs changes on it. The first load sets the
 * view; after that the list is asked for again at an interval as long as some backup is being
 * created or deleted. A change marks itself as running, awaits its result, then either uses the
 * answer or reports the failure and fetches the list afresh. In a change or a refresh, an
 * unsupported error replaces the view, while other errors raise a notification.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import type { ControlPlaneError } from '../../../shared/protocol/tableSettings';
import type { BackupSummary } from '../../../shared/protocol/tableTools';
import { notifyError, notifySuccess } from '../../state/Notifications';
import { isBackupInProgress } from './backupTexts';
import { type BackupDetails, useBackupRequests } from './useBackupRequests';

const REFRESH_INTERVAL_MS = 5_000;

/** "unsupported" is an endpoint that knows no backups. */
export type BackupsView =
  { status: 'loading' | 'ready' } | { status: 'error' | 'unsupported'; error: ControlPlaneError };

export type BackupChange = 'create' | 'restore' | 'delete';

/** The backups of a table while the dialog is open, with what can be done to them, one thing at a time. */
export function useBackups(tablePath: string, isVisible: boolean) {
  const ask = useBackupRequests(tablePath, isVisible);
  const [view, setView] = useState<BackupsView>({ status: 'loading' });
  const [backups, setBackups] = useState<BackupSummary[]>([]);
  const [runningChange, setRunningChange] = useState<BackupChange>();

  async function load(): Promise<void> {
    // Leaving "ready" also stops the timer until the list has arrived. The old backups stay in
    // state meanwhile, and after a failure too.
    setView({ status: 'loading' });
    const { error, answer } = await ask('list', {});
    if (answer) setBackups(answer.backups);
    setView(error ? { status: error.kind === 'unsupported' ? 'unsupported' : 'error', error } : { status: 'ready' });
  }

  // Unlike load, this does not pass through "loading", so the view stays put while the list is
  // renewed in the background.
  async function refresh(): Promise<void> {
    const { error, answer } = await ask('list', {});
    if (error) reportFailure(error, 'Failed to refresh backups');
    else setBackups(answer.backups);
  }

  function reportFailure(error: ControlPlaneError, title: string): void {
    if (error.kind === 'unsupported') setView({ status: 'unsupported', error });
    else notifyError(error.message, title);
  }

  /** Gives nothing when it failed, which the user then knows. */
  async function change<A extends BackupChange>(action: A, details: BackupDetails<A>) {
    setRunningChange(action);
    const { error, answer } = await ask(action, details);
    setRunningChange(undefined);
    if (error) {
      reportFailure(error, `Failed to ${action} backup`);
      // It may have been done all the same, or by somebody else.
      void ask('list', {}).then(({ answer: now }) => now && setBackups(now.backups));
    }
    return answer;
  }

  /** Each of these gives whether it went well. */
  async function create(backupName: string): Promise<boolean> {
    const answer = await change('create', { backupName });
    if (!answer) return false;
    const { backup, backups: list } = answer;
    // A full list in the answer wins. Otherwise the new backup goes first and an entry with the
    // same ARN is dropped, so nothing is listed twice: [a, b] and a new b give [b, a].
    setBackups(known => list ?? [backup, ...known.filter(({ backupArn }) => backupArn !== backup.backupArn)]);
    notifySuccess(`Backup ${backup.backupName} is being created.`);
    return true;
  }

  async function restore({ backupArn }: BackupSummary, targetTableName: string): Promise<boolean> {
    const answer = await change('restore', { backupArn, targetTableName });
    if (!answer) return false;
    // A restore changes no entry of the list, so only the notification follows.
    const { restoredTableName: name } = answer;
    notifySuccess(`Restoring into table ${name}. It will appear in the table list once ACTIVE (reload the profile).`);
    return true;
  }

  async function remove({ backupArn, backupName }: BackupSummary): Promise<boolean> {
    const answer = await change('delete', { backupArn });
    if (!answer) return false;
    setBackups(known => answer.backups ?? known.filter(backup => backup.backupArn !== backupArn));
    notifySuccess(`Backup ${backupName} deleted.`);
    return true;
  }

  const onOpened = useEffectEvent(load);
  // Loads once per mount. The effect event calls the current load without making it a dependency.
  useEffect(() => void onOpened(), []);

  // Turns false by itself when no backup is CREATING or DELETING any more, which clears the timer.
  const isRefreshing = isVisible && view.status === 'ready' && backups.some(isBackupInProgress);
  const onTick = useEffectEvent(refresh);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the wait begins anew with every list
  useEffect(() => {
    if (!isRefreshing) return;
    // With an answer that takes 2 s, requests are 7 s apart: the new list clears this timer and
    // starts another. After a failed refresh the list is the same, so the timer simply ticks on.
    const timer = setInterval(() => void onTick(), REFRESH_INTERVAL_MS);
    return () => clearInterval(timer);
  }, [isRefreshing, backups]);

  return { view, backups, runningChange, isRefreshing, load, create, restore, remove };
}

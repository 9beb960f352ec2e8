/*
 * Holds the state machine behind the settings dialog and exchanges its messages with the backend.
 * A read moves it from loading to ready, where edits go into a draft beside the untouched
 * snapshot. Saving sends the difference between the two, and the answer leads back to ready, to a
 * fresh read or to an error. Results and progress count only if they carry the table path and the
 * id of the latest read. A successful sign-in starts a new read.
 */
import { useCallback, useEffect, useEffectEvent, useState } from 'react';
import type {
  ControlPlaneError,
  TableSettingsDraft,
  TableSettingsError,
  TableSettingsProgress,
  TableSettingsSnapshot,
  UpdateTableSettingsRequest,
} from '../../../../shared/protocol/tableSettings';
import { controlPlaneError } from '../../../../shared/text/controlPlaneError';
import { parseTablePath } from '../../../../shared/text/tablePath';
import { platform } from '../../../platform';
import { safeErrorMessage } from '../../../platform/safeErrors';
import { randomId } from '../../../utils/randomId';
import { useIpcListener } from '../../../utils/useIpcListener';
import { changedSettings } from '../draft/changedSettings';
import { draftFromTableSettings } from '../draft/draftFromTableSettings';
import type { DraftChange } from '../sections/SectionProps';
import { endFailedSave, finishSave, followSave, noteSave } from './finishedSaves';

interface Settings {
  snapshot: TableSettingsSnapshot;
  draft: TableSettingsDraft;
}

/**
 * Snapshot and draft exist only while ready or saving, so code that needs them has to check the
 * status first. An error keeps neither, and `wasSaving` tells a failed save from a failed read.
 */
export type TableSettingsModalState =
  | { status: 'loading' | 'authenticating' }
  | { status: 'error'; error: ControlPlaneError | TableSettingsError; wasSaving?: boolean }
  | ({ status: 'ready' } & Settings)
  | ({ status: 'saving'; progress?: TableSettingsProgress } & Settings);

/**
 * The confirmation flags and names alone. `save` fills in the four omitted fields itself, so a
 * caller cannot override them.
 */
export type ConfirmedChanges = Omit<UpdateTableSettingsRequest, 'tablePath' | 'requestId' | 'draft' | 'seen'>;

export interface TableSettingsOptions {
  isVisible: boolean;
  tablePath: string;
  tabKey: string;
}

/** The settings of one table while its dialog is open: read afresh, edited, and saved step by step. */
export function useTableSettings({ isVisible, tablePath, tabKey }: TableSettingsOptions) {
  const [state, setState] = useState<TableSettingsModalState>({ status: 'loading' });
  // A save carries the id of the read that it began with. Answers with another one are late.
  const [requestId, setRequestId] = useState('');
  const { profileName } = parseTablePath(tablePath);
  const isMine = (answer: { tablePath: string; requestId: string }) =>
    answer.tablePath === tablePath && answer.requestId === requestId;

  // Starts a new read under a new id, which makes answers to earlier reads late. Going back to
  // loading drops the draft, and with it edits that were not saved.
  function load(): void {
    const nextId = randomId(2);
    setRequestId(nextId);
    setState({ status: 'loading' });
    platform.channelClient.send('TABLE_SETTINGS_REQUEST', { tablePath, requestId: nextId });
  }
  // `load` is a new function on each render. As a dependency of the effect it would start a read
  // after every render, and each read sets state and so renders again.
  const loadOpened = useEffectEvent(load);
  useEffect(() => {
    if (isVisible && tablePath) loadOpened();
  }, [isVisible, tablePath]);

  const show = (snapshot: TableSettingsSnapshot) =>
    setState({ status: 'ready', snapshot, draft: draftFromTableSettings(snapshot) });

  useIpcListener('TABLE_SETTINGS_RESULT', result => {
    if (!isMine(result)) return;
    // An answer with neither an error nor settings counts as an error too, so the dialog does not
    // stay in loading.
    if (result.error || !result.settings) setState({ status: 'error', error: result.error ?? NO_ANSWER });
    else show(result.settings);
  });
  // The path and the id are taken out here, so that only the rest is stored as progress. They
  // shadow the outer names on purpose: these are the ones of the message.
  useIpcListener('UPDATE_TABLE_SETTINGS_PROGRESS', ({ tablePath, requestId, ...progress }) => {
    if (!isMine({ tablePath, requestId })) return;
    // Progress that comes after the save has ended must not bring the saving state back.
    setState(current => (current.status === 'saving' ? { ...current, progress } : current));
  });
  useIpcListener('UPDATE_TABLE_SETTINGS_RESULT', result => {
    if (!isVisible || !isMine(result)) return;
    if (result.error) {
      setState({ status: 'error', error: result.error, wasSaving: true });
      endFailedSave(result, tabKey);
      return;
    }
    // Without settings in the answer the new state of the table is unknown, so it is read again.
    if (result.settings) show(result.settings);
    else load();
    finishSave(result, tabKey);
  });
  // Counts only while this dialog waits for a sign-in to its own profile. Results for other
  // profiles are ignored.
  useIpcListener('PROFILE_RESULT', profile => {
    if (!isVisible || state.status !== 'authenticating' || profile.name !== profileName) return;
    if (!profile.error) {
      load();
      return;
    }
    const message = safeErrorMessage(profile.error, `Failed to authenticate profile ${profileName}.`);
    setState({ status: 'error', error: controlPlaneError('aws', message, { code: profile.error.code }) });
  });

  // Merges one level deep: a change to `table` has to bring the whole of `table`. A function gets
  // the latest draft, so several edits before the next render build on each other. Outside ready,
  // edits are dropped.
  const edit = useCallback((change: DraftChange) => {
    setState(current => {
      if (current.status !== 'ready') return current;
      const { draft } = current;
      return { ...current, draft: { ...draft, ...(typeof change === 'function' ? change(draft) : change) } };
    });
  }, []);

  return {
    state,
    load,
    edit,
    save: (confirmed: ConfirmedChanges) => {
      if (state.status !== 'ready') return;
      const { snapshot, draft } = state;
      setState({ status: 'saving', snapshot, draft });
      // `draft` holds just the changes, while `seen` holds the whole snapshot that they were made
      // against.
      const request = { tablePath, requestId, draft: changedSettings(snapshot, draft), seen: snapshot, ...confirmed };
      noteSave(request);
      platform.channelClient.send('UPDATE_TABLE_SETTINGS_REQUEST', request);
    },
    authenticate: () => {
      setState({ status: 'authenticating' });
      platform.channelClient.send('SSO_REQUEST', { profileName });
    },
    /** To be called when the dialog closes: a running save goes on, and a notice will tell how it ended. */
    leave: () => {
      if (state.status === 'saving') followSave({ tablePath, requestId }, tabKey);
    },
  };
}

const NO_ANSWER = controlPlaneError('aws', 'The settings came back empty. Fetch them again.');

/*
 * Sends one inference request to the backend, follows its progress and puts the resulting model
 * into the selected tab. Each request gets its own id and its own AbortController; the controller
 * is kept at module level, so a new request silences the one before it. Progress goes to the
 * caller through onChange, while success and failure are also shown as notifications. Because
 * nothing here depends on a mounted component, the answer is handled even after the dialog has
 * gone.
 */
import type { ImportTableModelResponse } from '../../../shared/protocol/tableTools';
import { formatCount } from '../../../shared/text/countOf';
import { platform } from '../../platform';
import { notifyError, notifySuccess } from '../../state/Notifications';
import { getSelectedTab, type TabsAction, type TabsState } from '../../state/tabs';
import type { Store } from '../../utils/createStore';
import { listenIpc } from '../../utils/listenIpc';
import { randomId } from '../../utils/randomId';
import { importModelState } from '../files';
import { showModel } from '../model';

export interface Inference {
  isRunning: boolean;
  percent: number;
  message: string;
}

export const NO_INFERENCE: Inference = { isRunning: false, percent: 0, message: '' };

interface InferenceRequest {
  tablePath: string;
  /** How many items to learn from. */
  limit: number;
  tabs: Store<TabsState, TabsAction>;
  onChange: (inference: Inference) => void;
  /** The designer is there now, and wants to be seen. */
  onOpened: () => void;
}

/** Only the last request is listened to. */
let life = new AbortController();

/** Has the backend make a model of a table and opens it, also when whoever asked is gone by then. */
export function inferTableModel({ tablePath, limit, tabs, onChange, onOpened }: InferenceRequest): void {
  // Removes the listeners of the request before. The backend is not told to stop; its late answers
  // merely find nobody listening.
  life.abort();
  life = new AbortController();
  const requestId = randomId(6);
  // Kept here because a progress message carries only some of the fields, while onChange takes the
  // whole state.
  let inference: Inference = { isRunning: true, percent: 5, message: 'Preparing...' };
  const change = (changes: Partial<Inference>) => {
    inference = { ...inference, ...changes };
    onChange(inference);
  };
  const { channelClient } = platform;
  const stops = [
    listenIpc(channelClient, 'IMPORT_TABLE_MODEL_PROGRESS', (_event, progress) => {
      // Answers to different requests arrive under the same message name, so the id tells them
      // apart.
      if (progress.requestId !== requestId) return;
      // Holds the bar between 0 and 99: a reported 120 shows as 99 and -3 as 0. The run ends with
      // the response, not with a percentage.
      change({ message: progress.message, percent: Math.min(99, Math.max(0, progress.percent)) });
    }),
    listenIpc(channelClient, 'IMPORT_TABLE_MODEL_RESPONSE', (_event, response) => {
      if (response.requestId !== requestId) return;
      // These listeners live only as long as their own controller, so life is still the one of
      // this request. Aborting it removes both listeners before the model is opened.
      life.abort();
      if (openModel(response, tabs)) onOpened();
      // Runs after a failure too, so that the dialog can be used for another try.
      change(NO_INFERENCE);
    }),
  ];
  // Has to come after both listeners are registered, as it takes their stop functions from the
  // list.
  life.signal.addEventListener('abort', () => {
    for (const stop of stops) stop();
  });
  change({});
  // Sent last, so that the listeners are in place and the starting state is published before an
  // answer can come.
  channelClient.send('IMPORT_TABLE_MODEL_REQUEST', { tablePath, limit, requestId });
}

/** Returns whether the model is open now. */
function openModel(response: ImportTableModelResponse, tabs: InferenceRequest['tabs']): boolean {
  if (response.error || !response.model) {
    notifyError(response.error?.message || 'Failed to infer the table model.');
    return false;
  }
  try {
    const file = JSON.parse(response.model);
    // Parsing and importing come before any change to the tab, so a file that cannot be read
    // leaves the open model alone.
    const model = importModelState(file);
    // Read when the answer arrives, so it is the tab selected by then.
    const tab = getSelectedTab(tabs.getState());
    if (tab) showModel(tab.key, model);
    notifySuccess(`Table model inferred from ${formatCount(file.DataModel[0]?.TableData?.length ?? 0)} items.`);
    // The action would close a designer that is open.
    if (tab?.activeSection !== 'DESIGNER') tabs.dispatch({ type: 'CHANGE_CURRENT_TAB_SECTION', section: 'DESIGNER' });
    return true;
  } catch (error) {
    console.error('Could not load an inferred model', error);
    notifyError(error, 'Failed to load single-table model.');
    return false;
  }
}

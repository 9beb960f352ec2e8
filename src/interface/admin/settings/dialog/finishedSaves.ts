import type { Events } from '../../../../shared/protocol/channels';
import type { TableSettingsError } from '../../../../shared/protocol/tableSettings';
import type { TableRequest } from '../../../../shared/protocol/tables';
import { countOf } from '../../../../shared/text/countOf';
import { parseTablePath } from '../../../../shared/text/tablePath';
import { platform } from '../../../platform';
import { notifyError, notifySuccess } from '../../../state/Notifications';
import { beginTableWork } from '../../../state/tableWork';
import { listenIpc } from '../../../utils/listenIpc';

type SaveResult = Events['UPDATE_TABLE_SETTINGS_RESULT'];

interface FinishedSave {
  tablePath: string;
  noOp?: boolean;
  appliedUpdates?: readonly string[];
}

/** Tells that the settings are saved, and has the tab describe its table anew. */
export function finishSave({ tablePath, noOp, appliedUpdates = [] }: FinishedSave, tabKey: string): void {
  const steps = countOf(appliedUpdates.length, 'step');
  notifySuccess(noOp ? 'Table settings are already current' : `Table settings updated (${steps})`);
  describeAnew(tablePath, tabKey);
}

/** Has the tab describe its table anew after a save that failed on its way: the steps before that have changed it. */
export function endFailedSave({ tablePath, error }: SaveResult, tabKey: string): void {
  if (error && 'failedUpdate' in error) describeAnew(tablePath, tabKey);
}

function describeAnew(tablePath: string, tabKey: string): void {
  platform.channelClient.send('TABLE_DETAILS_REQUEST', { tablePath, key: tabKey });
}

/** Waits for the end of a save whose dialog was closed, and tells it. */
export function followSave(save: TableRequest, tabKey: string): void {
  whenSaved(save, result => {
    if (!result.error) {
      finishSave(result, tabKey);
      return;
    }
    endFailedSave(result, tabKey);
    const { tableName } = parseTablePath(save.tablePath);
    notifyError(failureText(result.error), `The settings of ${tableName} were not saved completely`);
  });
}

/** To be called before a save begins: it goes on without its dialog, and also without its page. */
export function noteSave(save: TableRequest): void {
  whenSaved(save, beginTableWork('settings', save.tablePath));
}

function whenSaved({ tablePath, requestId }: TableRequest, tell: (result: SaveResult) => void): void {
  const stop = listenIpc(platform.channelClient, 'UPDATE_TABLE_SETTINGS_RESULT', (_event, result) => {
    if (result.tablePath !== tablePath || result.requestId !== requestId) return;
    stop();
    tell(result);
  });
}

function failureText({ message, failedUpdate, appliedUpdates = [], skippedUpdates = [] }: FailedSave): string {
  const steps = [
    appliedUpdates.length > 0 && `Applied: ${appliedUpdates.join('; ')}.`,
    failedUpdate && `Failed: ${failedUpdate}.`,
    skippedUpdates.length > 0 && `Not attempted: ${skippedUpdates.join('; ')}.`,
  ];
  return [message, ...steps.filter(Boolean)].join(' ');
}

type FailedSave = Pick<TableSettingsError, 'message'> & Partial<TableSettingsError>;

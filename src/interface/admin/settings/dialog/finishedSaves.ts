import type { TableSettingsError } from '../../../../shared/protocol/tableSettings';
import type { TableRequest } from '../../../../shared/protocol/tables';
import { parseTablePath } from '../../../../shared/text/tablePath';
import { platform } from '../../../platform';
import { notifyError, notifySuccess } from '../../../state/Notifications';
import { listenIpc } from '../../../utils/listenIpc';

interface FinishedSave {
  tablePath: string;
  noOp?: boolean;
  appliedUpdates?: readonly string[];
}

/** Tells that the settings are saved, and has the tab describe its table anew. */
export function finishSave({ tablePath, noOp, appliedUpdates = [] }: FinishedSave, tabKey: string): void {
  const { length } = appliedUpdates;
  const steps = `${length} step${length === 1 ? '' : 's'}`;
  notifySuccess(noOp ? 'Table settings are already current' : `Table settings updated (${steps})`);
  platform.channelClient.send('TABLE_DETAILS_REQUEST', { tablePath, key: tabKey });
}

/** Waits for the end of a save whose dialog was closed, and tells it. */
export function followSave({ tablePath, requestId }: TableRequest, tabKey: string): void {
  const stop = listenIpc(platform.channelClient, 'UPDATE_TABLE_SETTINGS_RESULT', (_event, result) => {
    if (result.tablePath !== tablePath || result.requestId !== requestId) return;
    stop();
    if (!result.error) {
      finishSave(result, tabKey);
      return;
    }
    const { tableName } = parseTablePath(tablePath);
    notifyError(failureText(result.error), `The settings of ${tableName} were not saved completely`);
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

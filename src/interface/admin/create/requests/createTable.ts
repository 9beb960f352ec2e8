import type { CreateTableRequest } from '../../../../shared/protocol/tables';
import { platform } from '../../../platform';
import { listenIpc } from '../../../utils/listenIpc';
import { awaitAnswer } from './awaitAnswer';

/**
 * The name of the table that the window is creating. The answers of the backend do not say which request they belong
 * to, so there is one at a time.
 */
let creating: string | undefined;

/** Comes back when the table can be used, which may take minutes. Fails with a sentence for the user. */
export async function createTable(request: CreateTableRequest, onAccepted: () => void): Promise<void> {
  if (creating !== undefined) {
    throw new Error(`The table "${creating}" is still being created. Create this one when that has ended.`);
  }
  const { TableName } = request.params;
  creating = TableName;
  try {
    await awaitAnswer<void>(({ succeed, fail }) => {
      const { channelClient } = platform;
      const stops = [
        listenIpc(channelClient, 'CREATE_TABLE_PROGRESS', onAccepted),
        listenIpc(channelClient, 'CREATE_TABLE_ERROR', (_event, message) => fail(message)),
        listenIpc(channelClient, 'CREATE_TABLE_SUCCESS', (_event, { TableDescription }) => {
          // A creation that began before the page was loaded anew may end now.
          if ((TableDescription?.TableName ?? TableName) === TableName) succeed();
        }),
      ];
      channelClient.send('CREATE_TABLE_REQUEST', request);
      return stops;
    });
  } finally {
    creating = undefined;
  }
}

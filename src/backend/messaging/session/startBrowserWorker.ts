import { join } from 'node:path';
import type { MessagePort } from 'node:worker_threads';
import type { Listener } from '../../../shared/protocol/messaging';
import { decodeTransportFrame } from '../../../shared/protocol/transport';
import { readMember } from '../../../shared/text/causes';
import type { SecretBox } from '../../agent/server/McpSettingsRecord';
import { dataDirectory } from '../../connections/settings/dataDirectory';
import { settingsStore } from '../../connections/settings/settingsStore';
import { ssoClients } from '../../connections/sso/ssoClients';
import { ProfileStore } from '../../connections/store/ProfileStore';
import { handleSaveResultsRequest } from '../../tables/files/saveResults';
import { finishWrites, journal } from '../../tables/items/itemOperationHandlers';
import type { DesktopServices } from '../desktopServices';
import type { MessageRouter } from '../MessageRouter';
import { registerBackendHandlers } from '../registerBackendHandlers';
import { SessionLink } from './SessionLink';

export interface BrowserWorkerOptions {
  /** To the main process. */
  port: MessagePort;
  /** Whether the main process has the scheduled exports and the server for AI tools. */
  hasDesktopServices: boolean;
  /** Where the backend attaches itself, beside what its host has put there. */
  router: MessageRouter;
  secrets: SecretBox;
}

/** Runs the whole backend for one page in the user's browser, until that page is gone. */
export async function startBrowserWorker(options: BrowserWorkerOptions): Promise<void> {
  const { port, router, hasDesktopServices, secrets } = options;
  await settingsStore.ready();
  const link = new SessionLink(port);
  const send = link.sendWorkerEvent;
  // The desktop window has one of its own, and each page must hear only of what it wrote itself.
  journal.locate = () => join(dataDirectory(), 'recent-browser-writes.jsonl');
  ssoClients.openExternal = async url => send('BROWSER_OPEN_EXTERNAL', { url });

  const store = new ProfileStore(send, router);
  const forwarded = hasDesktopServices ? desktopServiceProxies(link) : undefined;
  const wiring = registerBackendHandlers(store, send, router, forwarded ? { forwarded } : { secrets });
  const saveText = handleSaveResultsRequest(send) as Listener<'SAVE_RESULTS_REQUEST'>;
  // The main process has heard it on the way.
  router.on('BROWSER_UNSAVED_CHANGES', () => {});
  router.handle('BROWSER_SAVE_TEXT', async (event, request) => void (await saveText(event, request)));

  async function end(): Promise<void> {
    link.close();
    wiring.dispose();
    store.dispose();
    await finishWrites();
    process.exit();
  }

  port.on('message', (message: unknown) => {
    if (typeof message === 'string') return void answer(link, router, message);
    const serviceReply = readMember(message, 'serviceReply');
    const ack = readMember(message, 'ack');
    if (typeof serviceReply === 'string') link.receiveServiceReply(serviceReply);
    else if (typeof ack === 'number') link.acknowledge(ack);
    else if (readMember(message, 'end') === true) void end();
  });
  port.postMessage({ ready: true });
}

/** Every request gets one answer; one that cannot be sent is answered with the reason. */
async function answer(link: SessionLink, router: MessageRouter, frame: string): Promise<void> {
  let id: number | undefined;
  try {
    const request = decodeTransportFrame(frame);
    id = readMember(request, 'id') as number;
    link.postToMain({ kind: 'reply', id, result: await router.dispatch(request, link.sendWorkerEvent) });
  } catch (failure) {
    const error = (failure instanceof Error && failure.message) || 'Request failed';
    link.postToMain({ kind: 'reply', ...(id !== undefined && { id }), error });
  }
}

function desktopServiceProxies(link: SessionLink): DesktopServices {
  return {
    SCHEDULED_EXPORTS_REQUEST: (_event, request) => link.callService('SCHEDULED_EXPORTS_REQUEST', request),
    MCP_SERVER_REQUEST: (_event, request) => link.callService('MCP_SERVER_REQUEST', request),
    RESET_SETTINGS: () => link.callService('RESET_SETTINGS', undefined),
  };
}

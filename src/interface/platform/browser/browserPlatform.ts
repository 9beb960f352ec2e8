/*
 * Builds the platform for a page in a browser tab, where server calls, prompts and downloads stand
 * in for what a desktop window can do itself. Channel traffic goes through one BrowserIpcClient,
 * which the secrets and the saving of text share. ready has to resolve before requests can go out,
 * since it opens the session and then the socket.
 */
import { isFileReference } from '../../../shared/protocol/browserMode';
import { keptSecrets } from '../keptSecrets';
import { pageClipboard } from '../pageClipboard';
import type { ChannelListener, Platform } from '../types';
import { BrowserIpcClient } from './BrowserIpcClient';
import { browserDialogs } from './browserDialogs';
import { followTheme, listenToKeys, reportUnsavedChanges } from './followBrowser';
import { openExternalLink } from './openExternalLink';
import { promptForText } from './promptForText';
import { callServer, downloadFile, readUploadedText } from './sessionFiles';

/** The page in a tab of the user's own browser, which speaks with the server that it came from. */
export function createBrowserPlatform(): Platform {
  const channelClient = new BrowserIpcClient();
  let version = '';
  // Kept so that repeated calls of ready share one connection attempt and its outcome, failure
  // included.
  let isReady: Promise<void> | undefined;

  async function connect(): Promise<void> {
    // Needs no connection, as it emits straight to the listeners in the page, so the theme is
    // known before the server answers.
    followTheme(channelClient);
    const token = launchTokenIn(location.hash);
    if (token) {
      // Nobody shall find it in the address or the history.
      history.replaceState(history.state, '', `${location.pathname}${location.search}`);
      await callServer('session', { method: 'POST', headers: { Authorization: `Bearer ${token}` } });
    }
    version = String((await callServer('session')).version);
    await channelClient.connect();
    const isConnected = () => channelClient.isConnected;
    listenToKeys(channelClient, isConnected);
    reportUnsavedChanges(channelClient, isConnected);
  }

  channelClient.on('BROWSER_DOWNLOAD_READY', (_event, { id, name }) => downloadFile(id, name));
  // A change of the hash alone does not load the page again, so a new token in an open tab would
  // go unused without this. Other hashes are ignored.
  window.addEventListener('hashchange', () => {
    if (/^[0-9a-f]{64}$/.test(launchTokenIn(location.hash) ?? '')) location.reload();
  });

  return {
    kind: 'browser',
    channelClient,
    ready: () => {
      isReady ??= connect();
      return isReady;
    },
    app: { getVersion: () => version },
    shell: {
      openExternal: openWithClick,
      showItemInFolder: async path => {
        // A reference names a file of the session, which can be downloaded; any other path can
        // only be shown to the user.
        if (isFileReference(path)) downloadFile(path);
        else await showPath(path);
      },
      openPath: async path => {
        await showPath(path);
        return '';
      },
    },
    clipboard: pageClipboard,
    dialog: browserDialogs,
    secrets: keptSecrets(channelClient),
    readText: readUploadedText,
    writeText: (reference, contents) => saveText(channelClient, reference, contents),
  };
}

function launchTokenIn(hash: string): string | null {
  // "#connect=abc" gives "abc"; a hash without that key gives null.
  return new URLSearchParams(hash.slice(1)).get('connect');
}

/** Browsers refuse a new tab that no click or key asked for, such as one at the end of long work, and tell nobody. */
async function openWithClick(address: string): Promise<void> {
  // Browsers that do not offer userActivation give undefined here and open the link directly.
  if (navigator.userActivation?.isActive !== false) return openExternalLink(address);
  // The user's click on the answering button is what lets the browser open the tab.
  const answer = await promptForText({
    title: 'Open page',
    label: 'Address',
    initial: address,
    button: 'Open',
    hint: 'Your browser opens new pages only when you ask for them.',
  });
  if (answer) openExternalLink(answer);
}

async function showPath(path: string): Promise<void> {
  await promptForText({
    title: 'Open file on this machine',
    label: 'File path',
    initial: path,
    button: 'Done',
    hint: 'Open this path in your preferred text editor. The browser cannot launch a local editor.',
  });
}

/** Has the backend write the file, which the browser then downloads. */
async function saveText(client: BrowserIpcClient, reference: string, contents: string): Promise<void> {
  const requestId = crypto.randomUUID();
  await new Promise<void>((resolve, reject) => {
    const finish: ChannelListener<'SAVE_RESULTS_RESULT'> = (_event, result) => {
      // Every save that is waiting hears this event, so each picks out its own result by the id.
      if (result.requestId !== requestId) return;
      client.removeListener('SAVE_RESULTS_RESULT', finish);
      if (result.error) reject(new Error(result.error));
      else resolve();
    };
    // Listens before it asks, so the result cannot come too early to be heard. The reply to the
    // invoke does not settle the promise; only its failure does.
    client.on('SAVE_RESULTS_RESULT', finish);
    client.invoke('BROWSER_SAVE_TEXT', { requestId, fileName: reference, contents }).catch(failure => {
      client.removeListener('SAVE_RESULTS_RESULT', finish);
      reject(failure);
    });
  });
}

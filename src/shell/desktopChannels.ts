/*
 * Connects the pages to what the desktop program does for them: links, item windows, saves and the
 * automatic updates setting. An item window does not save by itself: its SAVE_ITEM goes on to the
 * main window with the id of the page that sent it, and the SAVE_ITEM_RESULT finds its way back by
 * that id or by the request id. When the channels are ended, a substitute listener refuses saves
 * until the app is activated again.
 */
import { logger } from '../backend/logging/logger';
import { keysOfCommand } from '../shared/protocol/commands';
import type { Listener, SendFunction } from '../shared/protocol/messaging';
import type { EditorData } from '../shared/protocol/windows';
import { parseAccelerator } from '../shared/text/accelerators';
import { writeAutoUpdatesSetting } from './autoUpdates';
import type { ShellApp, ShellWindow } from './desktop/types';
import { applyTheme } from './systemTheme';

export interface DesktopChannelOptions {
  app: ShellApp;
  /** Sends to the main window. */
  sendToMain: SendFunction;
  openLink(address: string): void;
  /** Where a window finds the interface. */
  pageAddress: string;
}

/** Serves what only the desktop program has. Returns the function that ends it. */
export function registerDesktopChannels(options: DesktopChannelOptions): () => void {
  const { app, sendToMain } = options;
  /** The editor page that waits for the answer to a save, by the save's request id. */
  const pendingEditorSaves = new Map<string, number | undefined>();

  const openLink: Listener<'BROWSER'> = (_event, address) => options.openLink(address);

  const openEditor: Listener<'EDIT_ITEM_IN_A_NEW_WINDOW'> = (_event, data) => {
    void openItemEditorWindow(options, data);
  };

  const forwardSaveItem: Listener<'SAVE_ITEM'> = ({ sender }, payload) => {
    // The fields are copied one by one, so nothing else in the payload goes on, and the window id
    // comes from the sender and not from what the page wrote.
    const { params, orgItem, opened, tablePath, tabKey, keySchema, requestId } = payload;
    logger.info('SAVE_ITEM', { tablePath, tabKey, requestId, senderId: sender.id });
    // Remembered before the request is sent, so that even an immediate answer finds its window.
    if (requestId !== undefined) pendingEditorSaves.set(requestId, sender.id);
    const request = { params, orgItem, opened, tablePath, tabKey, keySchema, editorWindowId: sender.id };
    sendToMain('SAVE_ITEM', requestId === undefined ? request : { ...request, requestId });
  };

  const routeSaveItemResult: Listener<'SAVE_ITEM_RESULT'> = (
    { sender },
    { requestId, editorWindowId, success, error },
  ) => {
    // A window named in the answer goes first. Without one, the request id decides: if page 3 sent
    // 'save 3', the answer to 'save 3' goes to page 3. With neither, no window is found.
    const target = editorWindowId ?? (requestId === undefined ? undefined : pendingEditorSaves.get(requestId));
    // Forgotten even when the window is gone, so the map does not keep saves that were answered.
    if (requestId !== undefined) pendingEditorSaves.delete(requestId);
    logger.info('SAVE_ITEM_RESULT', { requestId, editorWindowId: target, success });
    const editor = findWindowByContentsId(app, target);
    if (!editor) {
      logger.warn(`SAVE_ITEM_RESULT: editor window ${target} no longer exists`);
      return;
    }
    // A request id is left out rather than sent as undefined. A failure carries a text in any
    // case; an empty one is replaced too.
    editor.page.send('SAVE_ITEM_RESULT', {
      ...(requestId !== undefined && { requestId }),
      success,
      ...(!success && { error: error || 'Saving the item failed.' }),
    });
    // A successful save closes the editor, unless the editor's own page sent this result.
    if (success && target !== sender.id) editor.close();
  };

  const setAutoUpdates: Listener<'SET_AUTO_UPDATES'> = (_event, autoUpdates) => {
    logger.info({ autoUpdates }, 'AutoUpdates');
    // A failure to write the setting ends in the log and does not reach the channels.
    try {
      writeAutoUpdatesSetting(autoUpdates);
    } catch (error) {
      logger.error('Failed to persist the automatic updates setting', error);
    }
  };

  app.channels.on('BROWSER', openLink);
  app.channels.on('EDIT_ITEM_IN_A_NEW_WINDOW', openEditor);
  app.channels.on('SAVE_ITEM', forwardSaveItem);
  app.channels.on('SAVE_ITEM_RESULT', routeSaveItemResult);
  app.channels.on('SET_AUTO_UPDATES', setAutoUpdates);
  // Removing takes the very functions that were registered. The forwarding listener goes before
  // the refusing one comes, so a save never gets both.
  return () => {
    app.channels.removeListener('BROWSER', openLink);
    app.channels.removeListener('EDIT_ITEM_IN_A_NEW_WINDOW', openEditor);
    app.channels.removeListener('SAVE_ITEM', forwardSaveItem);
    app.channels.removeListener('SAVE_ITEM_RESULT', routeSaveItemResult);
    app.channels.removeListener('SET_AUTO_UPDATES', setAutoUpdates);
    refuseSaves(app);
  };
}

/** Has item windows hear at once that nothing takes what they save, until the user opens the main window again. */
function refuseSaves(app: ShellApp): void {
  const refuse: Listener<'SAVE_ITEM'> = ({ sender }, { requestId }) => {
    // A window that closed in the meantime is not found and hears nothing.
    findWindowByContentsId(app, sender.id)?.page.send('SAVE_ITEM_RESULT', {
      ...(requestId !== undefined && { requestId }),
      success: false,
      error: 'The main Sorvanta window was closed, and items are saved through it. Start Sorvanta again, then save.',
    });
  };
  app.channels.on('SAVE_ITEM', refuse);
  // Listens once, so each ending of the channels takes back just the refusal it added.
  app.once('activated', () => app.channels.removeListener('SAVE_ITEM', refuse));
}

/** Opens one item of a table in a window of its own, which saves through the main window. */
async function openItemEditorWindow({ app, pageAddress }: DesktopChannelOptions, data: EditorData): Promise<void> {
  const { tablePath, item, keySchema, tabKey, attributeDefinitions, opened } = data;
  const window = app.createWindow({ width: 800, height: 600 });

  // A page that reloads asks again.
  const sendData: Listener<'EDITOR_READY'> = ({ sender }) => {
    // Every item window has a listener on this channel, so each must pass over the messages of the
    // other pages.
    if (sender.id !== window.page.id || window.isDestroyed()) return;
    window.page.send('SET_DATA', { tablePath, item, keySchema, tabKey, attributeDefinitions, opened });
  };
  // Registered before the page loads, so its first EDITOR_READY is not missed.
  app.channels.on('EDITOR_READY', sendData);
  // Without this, each closed window would leave a listener behind that holds its item.
  window.once('closed', () => app.channels.removeListener('EDITOR_READY', sendData));

  // It has no menu; the other keys are those of the main window.
  const isMac = process.platform === 'darwin';
  const event = 'UI/SAVE_CHANGES';
  // A command may have several keys; each becomes an accelerator of its own that triggers the same
  // event.
  window.page.setAccelerators(
    keysOfCommand(event, { isMac }).map(keys => ({ id: event, event, ...parseAccelerator(keys, isMac) })),
  );

  // Stays registered, so the theme is applied again after a reload.
  window.page.on('load-finished', () => {
    applyTheme(window, app.theme).catch(error => logger.warn('Failed to apply theme to the editor window', error));
  });

  const address = `${pageAddress}?editor=true`;
  logger.info(`Opening ${address}`);
  // The failure is caught here because the caller does not wait for this promise.
  await window.page.load(address).catch(error => logger.error('Error file loading URL', error));
}

/**
 * Closed windows are passed over even while they are still in the list. An undefined id matches
 * none.
 */
function findWindowByContentsId(app: Pick<ShellApp, 'windows'>, id: number | undefined): ShellWindow | undefined {
  return app.windows.find(window => !window.isDestroyed() && window.page.id === id);
}

/*
 * Runs the desktop channels against real MainChannels, with an app and windows that are fakes.
 * Before each test the main page asks for two item windows, so each test starts with two open
 * editors. The tests then send messages in the name of a page and look at what reaches the main
 * window or the editors' pages.
 */
import { EventEmitter } from 'node:events';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { SaveItemResult } from '../shared/protocol/windows';
import { MainChannels } from './desktop/messages/MainChannels';
import type { ShellApp, ShellWindow } from './desktop/types';
import { registerDesktopChannels } from './desktopChannels';

const MAIN_PAGE = 1;
const data = {
  item: '{}',
  tablePath: 'a#b#c',
  tabKey: '1',
  keySchema: [],
  attributeDefinitions: [],
  opened: { at: 5, isWhole: true },
};
/**
 * What an item window sends when it saves. It has no request id, so a test that needs one adds it.
 */
const saved = { params: {}, orgItem: {}, opened: data.opened, tablePath: 'a#b#c', tabKey: '1', keySchema: [] };

let channels: MainChannels;
let app: EventEmitter;
let windows: ReturnType<typeof createFakeWindow>[];
let removeChannels: () => void;
const sendToMain = vi.fn();
const reportError = vi.fn();

function createFakeWindow(id: number) {
  let isOpen = true;
  const page = Object.assign(new EventEmitter(), {
    id,
    send: vi.fn(),
    setAccelerators: vi.fn(),
    load: vi.fn(async () => {}),
    executeJavaScript: async () => {},
  });
  // The window is marked as closed before it emits, so listeners of 'closed' already find it
  // destroyed.
  const window = Object.assign(new EventEmitter(), { page, isDestroyed: () => !isOpen, close: () => close() });
  const close = () => {
    isOpen = false;
    window.emit('closed');
  };
  return window;
}

// A test that expects a report must check and clear it before it ends, as the last one does;
// otherwise it fails here.
afterEach(() => expect(reportError).not.toHaveBeenCalled());

beforeEach(() => {
  sendToMain.mockClear();
  reportError.mockClear();
  channels = new MainChannels(reportError);
  windows = [];
  app = Object.assign(new EventEmitter(), {
    channels,
    theme: { prefersDark: () => true },
    windows: windows as unknown as ShellWindow[],
    createWindow: () => {
      // The ids follow that of the main page: the first item window gets 2, the second 3.
      const window = createFakeWindow(MAIN_PAGE + 1 + windows.length);
      windows.push(window);
      return window as unknown as ShellWindow;
    },
  });
  removeChannels = registerDesktopChannels({
    app: app as unknown as ShellApp,
    sendToMain,
    openLink: vi.fn(),
    pageAddress: '/',
  });
  // The two items differ only in their tab key, '1' and '2', which shows whether a window got the
  // item of the other.
  for (let count = 1; count <= 2; count++)
    send(MAIN_PAGE, 'EDIT_ITEM_IN_A_NEW_WINDOW', { ...data, tabKey: `${count}` });
});

function send(pageId: number, channel: string, payload?: unknown): void {
  // Only the sender's id tells the listeners which page speaks.
  channels.send({ sender: { id: pageId, send: () => {} } }, channel, payload);
}

test('each item window gets its own item, as often as its page loads', () => {
  const [first, second] = windows;
  expect(first?.page.load).toHaveBeenCalledWith('/?editor=true');
  send(first!.page.id, 'EDITOR_READY');
  send(first!.page.id, 'EDITOR_READY');
  // The data has tab key '1', that of the first window. Two calls for two EDITOR_READY messages
  // stand for a page that was reloaded.
  expect(first?.page.send.mock.calls).toEqual(Array(2).fill(['SET_DATA', data]));
  expect(second?.page.send).not.toHaveBeenCalled();
});

test('two windows that save at once get their own answers; only the successful one closes', () => {
  const [first, second] = windows;
  for (const { page } of windows) send(page.id, 'SAVE_ITEM', { ...saved, requestId: `save ${page.id}` });
  const relayed = sendToMain.mock.calls.map(([, payload]) => payload);
  expect(relayed).toEqual(
    windows.map(({ page }) => ({ ...saved, requestId: `save ${page.id}`, editorWindowId: page.id })),
  );

  const answer = (result: SaveItemResult) => send(MAIN_PAGE, 'SAVE_ITEM_RESULT', result);
  // This answer names no window, so it can reach the second one only through the request id
  // remembered from its save.
  answer({ requestId: relayed[1].requestId, success: false });
  answer({ requestId: relayed[0].requestId, editorWindowId: first!.page.id, success: true });
  expect(second?.page.send).toHaveBeenCalledWith('SAVE_ITEM_RESULT', {
    requestId: relayed[1].requestId,
    success: false,
    error: 'Saving the item failed.',
  });
  expect(windows.map(window => window.isDestroyed())).toEqual([true, false]);
  // The answer to a window that is gone is dropped.
  answer({ editorWindowId: first!.page.id, success: true });
  // The one call is the successful answer from before.
  expect(first?.page.send).toHaveBeenCalledTimes(1);
});

test('without a main window an item window hears at once that its item was not saved', () => {
  const { page } = windows[0]!;
  // Ends the channels as if the main window had closed, while the item windows stay open.
  removeChannels();
  send(page.id, 'SAVE_ITEM', { ...saved, requestId: 'save' });
  expect(sendToMain).not.toHaveBeenCalled();
  expect(page.send).toHaveBeenCalledWith('SAVE_ITEM_RESULT', {
    requestId: 'save',
    success: false,
    error: expect.stringContaining('Start Sorvanta again'),
  });
  // The next main window answers for itself.
  app.emit('activated');
  send(page.id, 'SAVE_ITEM', saved);
  expect(page.send).toHaveBeenCalledTimes(1);
  // After 'activated' the refusing listener is gone and no new one has been registered, so the
  // message finds no listener and is reported.
  expect(reportError.mock.calls).toEqual([['A message of the page reached nobody', { channel: 'SAVE_ITEM' }]]);
  reportError.mockClear();
});

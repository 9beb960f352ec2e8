/*
 * Drives a desktop platform through a fake shell, from the channels to dialogs, secrets and the
 * version. The fake keeps the listener that the client registers for a channel, so the test can
 * play the main process by calling it. Calls in the other direction are read from the mocks.
 */
import { expect, test, vi } from 'vitest';
import { createDesktopPlatform } from './desktopPlatform';

test('a desktop window hears its channels, asks its services and keeps secrets through the main process', async () => {
  const listeners = new Map<string, (payload: unknown) => void>();
  const shell = {
    version: '3.0.9',
    send: vi.fn(),
    invoke: vi.fn(async () => ({ isProtected: true })),
    modulesAddress: '/modules',
    offerCommands: vi.fn(),
    call: vi.fn(async () => ({ canceled: false, filePath: '/tmp/a.json' })),
    on: vi.fn((channel: string, listener: (payload: unknown) => void) => void listeners.set(channel, listener)),
  };
  const platform = createDesktopPlatform(shell);
  const { channelClient } = platform;
  const always = vi.fn();
  // Throws on purpose: the listener after it must still be called, and the error must reach
  // reportError.
  const once = vi.fn(() => {
    throw new Error('A fault of one screen');
  });
  const reportError = vi.fn();
  vi.stubGlobal('reportError', reportError);
  channelClient.once('PROFILE_LOADED', once);
  channelClient.on('PROFILE_LOADED', always);
  // Listeners are held in a set, so adding the same one twice still gives one call for each event.
  channelClient.on('PROFILE_LOADED', always);
  listeners.get('PROFILE_LOADED')?.('dev');
  channelClient.emit('PROFILE_LOADED', 'prod');
  channelClient.removeListener('PROFILE_LOADED', always);
  listeners.get('PROFILE_LOADED')?.('test');
  expect(always.mock.calls).toEqual([
    [{}, 'dev'],
    [{}, 'prod'],
  ]);
  // It is removed before it is called, so its failure does not keep it listening for "prod".
  expect(once.mock.calls).toEqual([[{}, 'dev']]);
  expect(reportError).toHaveBeenCalledTimes(1);
  // Three listeners share the one subscription that the first of them made with the shell.
  expect(shell.on).toHaveBeenCalledTimes(1);

  const open = vi.fn();
  channelClient.on('UI/NEW_TAB', open);
  channelClient.send('UI', 'UI/NEW_TAB');
  expect(open).toHaveBeenCalledTimes(1);
  channelClient.send('LOAD_REQUESTED_PROFILES', true);
  // The UI command is missing from this list because it went straight to the page's listeners.
  expect(shell.send.mock.calls).toEqual([['LOAD_REQUESTED_PROFILES', true]]);
  const dialog = { title: 'Save as JSON' };
  await expect(platform.dialog.showSaveDialog(dialog)).resolves.toEqual({ canceled: false, filePath: '/tmp/a.json' });
  expect(shell.call).toHaveBeenCalledWith('showSaveDialog', dialog);
  await platform.secrets.write('openaiApiKey', '');
  expect(shell.invoke).toHaveBeenCalledWith('WRITE_SECRET', { name: 'openaiApiKey' });
  expect(platform.app.getVersion()).toBe('3.0.9');
});

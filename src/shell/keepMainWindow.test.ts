/*
 * Drives keepMainWindow with a bare event emitter as the app and plain objects as windows, for a
 * given platform.
 */
import { EventEmitter } from 'node:events';
import { expect, test, vi } from 'vitest';
import type { ShellAppEvents, ShellWindow } from './desktop/types';
import { keepMainWindow } from './keepMainWindow';

/**
 * Calls the function that keepMainWindow returns right away, so each test begins with one window
 * already created.
 */
function start(platform: NodeJS.Platform) {
  const app = new EventEmitter<ShellAppEvents>();
  const windows: { isOpen: boolean; show: () => void }[] = [];
  const createMainWindow = () => {
    const window = { isOpen: true, show: vi.fn(), isDestroyed: () => !window.isOpen };
    windows.push(window);
    return window as unknown as ShellWindow;
  };
  const quit = vi.fn();
  keepMainWindow(app, { platform, createMainWindow, quit })();
  return { app, windows, quit };
}

test('starting the program again shows its window, or a new one when only others are open', () => {
  const { app, windows } = start('linux');
  app.emit('activated');
  expect(windows).toHaveLength(1);
  expect(windows[0]?.show).toHaveBeenCalledOnce();
  // Only the flag changes and no event is sent: the next activation has to notice by itself that
  // the window is gone.
  windows[0]!.isOpen = false;
  app.emit('activated');
  expect(windows).toHaveLength(2);
});

test.each<{ platform: NodeJS.Platform; problem?: Error; ends: boolean }>([
  { platform: 'linux', ends: true },
  { platform: 'win32', ends: true },
  { platform: 'darwin', ends: false },
  { platform: 'darwin', problem: new Error('The browser is gone.'), ends: true },
])('without windows the program ends on $platform: $ends, after $problem', ({ platform, problem, ends }) => {
  const { app, quit } = start(platform);
  app.emit('all-windows-closed', problem);
  // The problem must be handed on to quit. On darwin it is also what makes the program end at all.
  expect(quit.mock.calls).toEqual(ends ? [[problem]] : []);
});

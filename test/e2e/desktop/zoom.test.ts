/*
 * Checks that the zoom entries of the menu step as the browser's own zoom does, in a visible
 * window on a screen made for the test: from 100 to 110 percent and back.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { performRole } from '../../../src/shell/desktop/menu/roles';
import { startScreen, type TestScreen } from '../../support/window/startScreen';
import { startShellApp, type TestShell } from '../../support/window/startShellApp';

let screen: TestScreen;
let shell: TestShell;

beforeAll(async () => {
  screen = await startScreen();
  vi.stubEnv('DISPLAY', screen.display);
  shell = await startShellApp({ 'index.html': '<!doctype html><title>Zoom' }, { isHeadless: false });
});
afterAll(async () => {
  await shell.stop();
  await screen.stop();
});

test('the menu zooms as the browser itself does', async () => {
  const window = shell.app.createWindow({ width: 800, height: 600 });
  await window.page.load('/');
  // Zoom changes `devicePixelRatio`, so 1.1 reads as 110; rounding removes the remainders of
  // binary fractions.
  const zoomed = () => window.page.executeJavaScript('Math.round(devicePixelRatio * 100)');
  expect(await zoomed()).toBe(100);
  await performRole('zoomIn', window, 'linux');
  await expect.poll(zoomed).toBe(110);
  await performRole('zoomOut', window, 'linux');
  await expect.poll(zoomed).toBe(100);
});

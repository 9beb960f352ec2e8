/*
 * Tests the application menu that is drawn inside a window, with real key presses and mouse
 * movements. What is open is read from the accessibility tree, as lines that the tests compare,
 * and the same tree gives the places to point at. Before each test the page gets a fresh editor
 * that removes itself on blur, so a menu that took the focus even briefly would destroy it.
 * Window, template and the record of chosen commands are shared, and a test that changes the
 * template has to put it back.
 */
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { setApplicationMenu } from '../../../src/shell/desktop/menu/setApplicationMenu';
import type { MenuItem } from '../../../src/shell/desktop/menu/types';
import { provideServices } from '../../../src/shell/desktop/services/provideServices';
import type { ShellPage, ShellWindow } from '../../../src/shell/desktop/types';
import { startShellApp, type TestShell } from '../../support/window/startShellApp';
import { moveMouse, pressKeys } from '../../support/window/userInput';

/** An editor as grids have them: it is gone as soon as it loses the focus. */
const editor = '<input id="editor" value="one two" onblur="this.remove()">';

/**
 * Receives the label of each chosen command, so its calls show both which commands ran and in what
 * order.
 */
const chosen = vi.fn();
const command = (label: string, more = {}) => ({ label, click: () => chosen(label), ...more });
const template: MenuItem[] = [
  { label: 'Program', submenu: [command('Version', { isDisabled: true }), command('Quit')] },
  { label: 'Edit', submenu: [{ role: 'cut' }, { role: 'copy' }, { role: 'paste' }, { role: 'selectAll' }] },
  {
    label: 'View',
    submenu: [
      command('New Tab', { accelerator: 'CmdOrCtrl+T' }),
      command('Next Tab', { accelerator: 'Ctrl+PageDown', isHidden: true }),
      { type: 'separator' },
      { label: 'Export', submenu: [command('As JSON'), command('As CSV')] },
    ],
  },
];
let shell: TestShell;
let window: ShellWindow;
let page: ShellPage;

beforeAll(async () => {
  shell = await startShellApp({
    'index.html': '<!doctype html><title>Menu</title><main style="margin-top: 60px"></main>',
  });
  provideServices(shell.app.services, { platform: 'linux' });
  window = shell.app.createWindow({ width: 800, height: 600 });
  page = window.page;
  setApplicationMenu(template, window, 'linux');
  await page.load('/');
});
afterAll(() => shell.stop());

beforeEach(async () => {
  chosen.mockClear();
  // Blurring first lets an editor left by the test before remove itself. The new one starts with
  // its whole text selected, so typing or cutting affects all of it.
  await page.executeJavaScript(`
    document.activeElement.blur();
    document.querySelector('main').innerHTML = ${JSON.stringify(editor)};
    editor.focus();
    editor.select()`);
  await expect.poll(readMenu).toEqual(['button Menu']);
});

/** What a screen reader finds of the menu. */
async function findEntries() {
  const session = await page.session();
  const { nodes } = await session.send('Accessibility.getFullAXTree');
  return nodes.flatMap(({ role, name, properties = [], backendDOMNodeId = 0 }) => {
    // Separators and the rest of the page have other roles and drop out here, which is why the
    // expected lists do not mention them.
    if (!['button', 'menu', 'menuitem'].includes(role?.value)) return [];
    const isFocused = properties.some(property => property.name === 'focused' && property.value.value);
    // A focused entry reads like menuitem Quit *, with its accelerator before the star if it has
    // one.
    return [{ text: `${role?.value} ${name?.value}${isFocused ? ' *' : ''}`, node: backendDOMNodeId }];
  });
}

/** One line for every part of the menu that is open; a star marks the focus. */
async function readMenu(): Promise<string[]> {
  return (await findEntries()).map(entry => entry.text);
}

/** The middle of a part of the menu, which may take a moment to appear. */
async function placeOf(text: string): Promise<[x: number, y: number]> {
  const { node } = await vi.waitFor(async () => {
    // The star is ignored, so an entry is found whether or not it has the focus. Throwing makes
    // waitFor try again, for up to ten seconds.
    const found = (await findEntries()).find(entry => entry.text.replace(' *', '') === text);
    if (!found) throw new Error(`There is no ${text}.`);
    return found;
  }, 10_000);
  const { model } = await (await page.session()).send('DOM.getBoxModel', { backendNodeId: node });
  // The border is a list of corner coordinates that starts with x and y of the top left one. An
  // entry at 100, 40 that is 80 wide and 20 high gives 140, 50.
  const [left = 0, top = 0] = model.border;
  return [left + model.width / 2, top + model.height / 2];
}

test('the keyboard finds every command and gives the focus back', async () => {
  // Alt opens the menu, the letter goes to View and the arrow enters its submenu. Next Tab is
  // hidden and therefore missing from the list.
  await pressKeys(page, 'Alt', 'v', 'ArrowRight');
  expect(await readMenu()).toEqual([
    'button Menu',
    'menu Menu',
    'menu View',
    'menuitem Program',
    'menuitem Edit',
    'menuitem View',
    'menuitem New Tab Ctrl+T *',
    'menuitem Export',
  ]);
  // End reaches Export and Enter opens it on As JSON. The letter then moves on to the next entry
  // that begins with it, As CSV.
  await pressKeys(page, 'End', 'Enter', 'a', 'Enter');
  expect(await readMenu()).toEqual(['button Menu']);
  await expect.poll(() => chosen.mock.calls).toEqual([['As CSV']]);
  // The selected text is replaced by the x, so the editor has kept its selection as well as the
  // focus.
  await pressKeys(page, 'x');
  expect(await page.executeJavaScript('editor.value')).toBe('x');
});

test('the keyboard passes over what is disabled, and Escape goes back one menu at a time', async () => {
  // Version is disabled, which leaves Quit as the one stop in this submenu, and ArrowDown has to
  // end there.
  await pressKeys(page, 'F10', 'ArrowRight', 'ArrowDown');
  expect(await readMenu()).toContain('menuitem Quit *');
  await pressKeys(page, 'Escape');
  expect(await readMenu()).toContain('menuitem Program *');
  // Going up from the first entry wraps round to the last.
  await pressKeys(page, 'ArrowUp');
  expect(await readMenu()).toContain('menuitem View *');
  await pressKeys(page, 'Escape');
  expect(await readMenu()).toEqual(['button Menu']);
  expect(chosen).not.toHaveBeenCalled();
});

test('Alt with another key is no call for the menu', async () => {
  // Alt alone opens the menu when it is released, so a key pressed in between has to cancel that.
  await pressKeys(page, 'Alt+x');
  await moveMouse(page, 400, 300, 'press', 'release');
  expect(await readMenu()).toEqual(['button Menu']);
});

test('the mouse cuts and pastes in an editor that must not lose the focus', async () => {
  const button = await placeOf('button Menu');
  // Cutting takes the selected one two and leaves the field empty. Pasting twice then gives one
  // twoone two, as the caret stays behind the pasted text.
  for (const label of ['Cut Ctrl+X', 'Paste Ctrl+V', 'Paste Ctrl+V']) {
    await moveMouse(page, ...button, 'move', 'press', 'release');
    // Moving over Edit is enough to open its submenu; placeOf waits for the entry inside to
    // appear.
    await moveMouse(page, ...(await placeOf('menuitem Edit')), 'move');
    await moveMouse(page, ...(await placeOf(`menuitem ${label}`)), 'move', 'press', 'release');
    // The next round presses the menu button again, which must not happen while the menu is still
    // open.
    await expect.poll(readMenu).toEqual(['button Menu']);
  }
  await expect.poll(() => page.executeJavaScript('editor.value')).toBe('one twoone two');
});

test('one movement opens the menu and chooses, and a click beside it closes it', async () => {
  // The button stays down from here until the release over Quit, so one gesture opens, travels and
  // chooses.
  await moveMouse(page, ...(await placeOf('button Menu')), 'move', 'press');
  await moveMouse(page, ...(await placeOf('menuitem Program')), 'move');
  await moveMouse(page, ...(await placeOf('menuitem Quit')), 'move', 'release');
  await expect.poll(() => chosen.mock.calls).toEqual([['Quit']]);

  await moveMouse(page, ...(await placeOf('button Menu')), 'move', 'press', 'release');
  expect(await readMenu()).toContain('menuitem Program');
  // This point lies inside the window of 800 by 600 but away from the menu, and the editor must
  // still have the focus after the click.
  await moveMouse(page, 700, 500, 'move', 'press', 'release');
  await expect.poll(readMenu).toEqual(['button Menu']);
  expect(await page.executeJavaScript('document.activeElement.id')).toBe('editor');
});

test('accelerators work without the menu, also those of hidden commands, and close it', async () => {
  // A fresh document shows that accelerators do not depend on the menu having been opened before.
  await page.load('/');
  await expect.poll(readMenu).toEqual(['button Menu']);
  // The first accelerator belongs to a hidden command and comes while the menu is closed. Alt then
  // opens the menu, and the second one has to run its command and close it.
  await pressKeys(page, 'Control+PageDown', 'Alt', 'Control+t');
  await expect.poll(() => chosen.mock.calls).toEqual([['Next Tab'], ['New Tab']]);
  expect(await readMenu()).toEqual(['button Menu']);
});

test('a window shows its own menu only', async () => {
  const other = shell.app.createWindow({ width: 400, height: 300 });
  await other.page.load('/');
  // The one child is the main element of the page, so a window without a menu of its own gets
  // nothing added.
  expect(await other.page.executeJavaScript('document.body.children.length')).toBe(1);
  other.destroy();

  // The menu is open when its template is replaced. It has to close, and opening it again must
  // show the new command alone.
  await pressKeys(page, 'Alt');
  setApplicationMenu([command('Only')], window, 'linux');
  await expect.poll(readMenu).toEqual(['button Menu']);
  await pressKeys(page, 'Alt');
  expect(await readMenu()).toEqual(['button Menu', 'menu Menu', 'menuitem Only *']);
  // Gives the shared window back the template that the tests above rely on.
  setApplicationMenu(template, window, 'linux');
});

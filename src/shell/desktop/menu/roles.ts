import type { ShellWindow } from '../types';
import type { MenuRole } from './types';

type Role = MenuRole['role'];

interface KeyPress {
  key: string;
  code: string;
  /** The same on all platforms. */
  keyCode: number;
  /** The editing command that macOS takes from the system's key bindings. */
  command?: string;
  /** What the keyboard itself reports. The browser looks at nothing else to find its own shortcuts. */
  nativeKeyCode?: Partial<Record<NodeJS.Platform, number>>;
}

export const ROLE_DEFAULTS: Record<Role, { label: string; accelerator: string }> = {
  cut: { label: 'Cut', accelerator: 'CmdOrCtrl+X' },
  copy: { label: 'Copy', accelerator: 'CmdOrCtrl+C' },
  paste: { label: 'Paste', accelerator: 'CmdOrCtrl+V' },
  selectAll: { label: 'Select All', accelerator: 'CmdOrCtrl+A' },
  zoomIn: { label: 'Zoom In', accelerator: 'CmdOrCtrl++' },
  zoomOut: { label: 'Zoom Out', accelerator: 'CmdOrCtrl+-' },
  minimize: { label: 'Minimize', accelerator: 'CmdOrCtrl+M' },
  hide: { label: 'Hide', accelerator: 'Cmd+H' },
};

/**
 * The browser has shortcuts for these roles that do more than any command of ours could: its zoom keeps the layout
 * right and is remembered, and an editor in the page may take the editing keys for itself.
 */
const BROWSER_KEYS: Partial<Record<Role, KeyPress>> = {
  cut: { key: 'x', code: 'KeyX', keyCode: 88, command: 'cut' },
  copy: { key: 'c', code: 'KeyC', keyCode: 67, command: 'copy' },
  paste: { key: 'v', code: 'KeyV', keyCode: 86, command: 'paste' },
  selectAll: { key: 'a', code: 'KeyA', keyCode: 65, command: 'selectAll' },
  zoomIn: { key: '=', code: 'Equal', keyCode: 187, nativeKeyCode: { linux: 21, win32: 13, darwin: 24 } },
  zoomOut: { key: '-', code: 'Minus', keyCode: 189, nativeKeyCode: { linux: 20, win32: 12, darwin: 27 } },
};

/** Whether the keys of the role work without the menu. */
export function isRoleOfBrowser(role: Role): boolean {
  return role in BROWSER_KEYS;
}

export async function performRole(role: Role, window: ShellWindow, platform: NodeJS.Platform): Promise<void> {
  const press = BROWSER_KEYS[role];
  if (press) await pressKeys(press, window, platform);
  else window.minimize();
}

/** Presses the keys in the page as the user would. */
async function pressKeys(press: KeyPress, window: ShellWindow, platform: NodeJS.Platform): Promise<void> {
  const { key, code, keyCode, command, nativeKeyCode } = press;
  const event = {
    key,
    code,
    windowsVirtualKeyCode: keyCode,
    nativeVirtualKeyCode: nativeKeyCode?.[platform] ?? 0,
    // Command or Control
    modifiers: platform === 'darwin' ? 4 : 2,
  };
  const session = await window.page.session();
  await session.send('Input.dispatchKeyEvent', {
    ...event,
    type: 'rawKeyDown',
    ...(command !== undefined && { commands: [command] }),
  });
  await session.send('Input.dispatchKeyEvent', { ...event, type: 'keyUp' });
}

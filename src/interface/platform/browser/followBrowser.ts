import { keysOfCommand, UI_COMMANDS, type UiCommand } from '../../../shared/protocol/commands';
import { parseAccelerator } from '../../../shared/text/accelerators';
import { findPressed } from '../../../shared/text/pressedKeys';
import type { ChannelClient } from '../types';

/** Tells the page which theme the browser prefers, now and whenever that changes. */
export function followTheme(client: Pick<ChannelClient, 'emit'>): void {
  const preference = matchMedia('(prefers-color-scheme: dark)');
  const announce = () => client.emit('THEME_CHANGED', { theme: preference.matches ? 'dark' : 'light' });
  preference.addEventListener('change', announce);
  announce();
}

const LOOK_INTERVAL_MS = 1_000;

/** Tells the program whether changes would be lost with the page: whoever ends it elsewhere is then asked. */
export function reportUnsavedChanges(client: Pick<ChannelClient, 'send'>, isConnected: () => boolean): void {
  let last = false;
  const look = () => {
    const hasChanges = !dispatchEvent(new Event('beforeunload', { cancelable: true }));
    if (hasChanges === last || !isConnected()) return;
    last = hasChanges;
    client.send('BROWSER_UNSAVED_CHANGES', hasChanges);
  };
  setInterval(look, LOOK_INTERVAL_MS);
  // Nobody ends the program before the window has lost the focus.
  window.addEventListener('blur', look);
}

/** Takes the keys of the program's commands, as far as the browser lets a page have them. */
export function listenToKeys(client: Pick<ChannelClient, 'emit'>, isConnected: () => boolean): void {
  const isMac = navigator.platform.startsWith('Mac');
  const commands = Object.keys(UI_COMMANDS) as UiCommand[];
  const accelerators = commands.flatMap(command =>
    keysOfCommand(command, { isMac, isInTab: true }).map(keys => ({ command, ...parseAccelerator(keys, isMac) })),
  );
  const press = (event: KeyboardEvent) => {
    // Without a connection the user needs the browser's own, which load the page again.
    const pressed = isConnected() ? findPressed(accelerators, event, isMac) : undefined;
    if (!pressed) return;
    event.preventDefault();
    event.stopPropagation();
    client.emit(pressed.command);
  };
  // Before the page: an editor there may use the same keys.
  window.addEventListener('keydown', press, { capture: true });
}

import { UI_COMMANDS, type UiCommand } from '../../../shared/protocol/commands';
import type { ChannelClient } from '../types';

/** Tells the page which theme the browser prefers, now and whenever that changes. */
export function followTheme(client: Pick<ChannelClient, 'emit'>): void {
  const preference = matchMedia('(prefers-color-scheme: dark)');
  const announce = () => client.emit('THEME_CHANGED', { theme: preference.matches ? 'dark' : 'light' });
  preference.addEventListener('change', announce);
  announce();
}

/** Takes the keys of the few commands that have some in a browser, before the browser acts on them. */
export function listenToKeys(client: Pick<ChannelClient, 'emit'>): void {
  const commands = new Map<string, UiCommand>();
  for (const name of Object.keys(UI_COMMANDS) as UiCommand[]) {
    const { keys = [], hasKeysInBrowser } = UI_COMMANDS[name];
    for (const keysText of hasKeysInBrowser ? keys : []) commands.set(keysText.toLowerCase(), name);
  }
  window.addEventListener(
    'keydown',
    event => {
      if (!(event.ctrlKey || event.metaKey) || event.altKey || event.shiftKey) return;
      const command = commands.get(`cmdorctrl+${event.key.toLowerCase()}`);
      if (!command) return;
      event.preventDefault();
      event.stopPropagation();
      client.emit(command);
    },
    { capture: true },
  );
}

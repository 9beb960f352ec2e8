import type { PageServices, ShellPage, ShellWindow } from '../types';
import { type CompiledMenu, compileMenu } from './compileMenu';
import { CHOOSE_CHANNEL, MENU_CHANNEL } from './pageMenu';
import { performRole } from './roles';
import type { MenuItem } from './types';

interface WindowMenu extends CompiledMenu {
  window: ShellWindow;
  platform: NodeJS.Platform;
}

const menus = new WeakMap<ShellPage, WindowMenu>();

/** Gives the window a menu, or another in place of the one that it has. Needs `provideMenu`. */
export function setApplicationMenu(
  template: readonly MenuItem[],
  window: ShellWindow,
  platform: NodeJS.Platform = process.platform,
): void {
  const { page } = window;
  if (!menus.has(page)) page.on('accelerator', id => void choose(page, Number(id)));
  const menu = { ...compileMenu(template, platform), window, platform };
  menus.set(page, menu);
  page.setAccelerators(menu.accelerators);
  page.notify(MENU_CHANNEL, menu.shown);
}

/** Lets pages ask for the menu of their window and choose from it. */
export function provideMenu(services: PageServices): void {
  services.provide(MENU_CHANNEL, page => menus.get(page)?.shown);
  services.provide(CHOOSE_CHANNEL, choose);
}

async function choose(page: ShellPage, id: unknown): Promise<void> {
  const menu = menus.get(page);
  const choice = typeof id === 'number' ? menu?.choices[id] : undefined;
  if (!menu || !choice) return;
  if ('role' in choice) await performRole(choice.role, menu.window, menu.platform);
  else if (!choice.isDisabled) choice.click();
}

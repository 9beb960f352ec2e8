/*
 * Walks a menu template once, depth first, and fills three results that share one numbering. Each
 * command or role is put into `choices`, and its place there is the id under which it is drawn and
 * heard. Separators and submenus get no id, since they cannot be chosen themselves.
 */
import { acceleratorLabel, parseAccelerator } from '../../../shared/text/accelerators';
import type { Accelerator } from '../types';
import type { PageMenu, PageMenuEntry } from './pageMenu';
import { isRoleOfBrowser, ROLE_DEFAULTS } from './roles';
import type { MenuCommand, MenuItem, MenuRole } from './types';

export interface CompiledMenu {
  shown: PageMenu;
  /** Their ids are places in `choices`, as those of the shown commands are. */
  accelerators: Accelerator[];
  /**
   * Holds hidden and disabled items too; leaving them out would shift the ids after them.
   */
  choices: (MenuCommand | MenuRole)[];
}

/** Takes a menu apart into what the page draws, the keys that it hears, and what is done on a choice. */
export function compileMenu(template: readonly MenuItem[], platform: NodeJS.Platform): CompiledMenu {
  const isMac = platform === 'darwin';
  const choices: CompiledMenu['choices'] = [];
  const accelerators: Accelerator[] = [];

  function compileChoice(choice: MenuCommand | MenuRole): PageMenuEntry[] {
    // `push` returns the new length, so the first choice gets 0.
    const id = choices.push(choice) - 1;
    const isRole = 'role' in choice;
    // The item is spread last, so its own label or accelerator wins over the role's default.
    const { label, accelerator } = isRole ? { ...ROLE_DEFAULTS[choice.role], ...choice } : choice;
    const event = isRole ? undefined : choice.event;
    const isDisabled = !isRole && choice.isDisabled === true;
    if (accelerator && !isDisabled && !(isRole && isRoleOfBrowser(choice.role))) {
      accelerators.push({ id: String(id), ...(event && { event }), ...parseAccelerator(accelerator, isMac) });
    }
    // Comes after the accelerator is recorded, so a hidden command still answers to its keys.
    if (choice.isHidden) return [];
    const keys = accelerator && acceleratorLabel(accelerator, isMac);
    return [
      { type: 'command', id, label, ...(keys && { keys }), ...(event && { event }), ...(isDisabled && { isDisabled }) },
    ];
  }

  function compile(items: readonly MenuItem[]): PageMenuEntry[] {
    return items.flatMap((item): PageMenuEntry[] => {
      if ('type' in item) return [{ type: 'separator' }];
      if ('submenu' in item) return [{ type: 'submenu', label: item.label, entries: compile(item.submenu) }];
      return compileChoice(item);
    });
  }

  return { shown: { entries: compile(template), hasMenuKeys: !isMac }, accelerators, choices };
}

/** The application menu as far as the page needs it to draw it. */
export interface PageMenu {
  entries: PageMenuEntry[];
  /** Whether the Alt key alone and F10 open the menu, as everywhere but on macOS. */
  hasMenuKeys: boolean;
}

export type PageMenuEntry = PageMenuItem | { type: 'separator' };
export type PageMenuItem = PageCommand | PageSubmenu;

export interface PageCommand {
  type: 'command';
  /** Comes back when the user chooses the command. */
  id: number;
  label: string;
  /** The accelerator as the platform writes it. */
  keys?: string;
  /** What the page hears of a choice. It may say that it would do nothing then. */
  event?: string;
  isDisabled?: boolean;
}

export interface PageSubmenu {
  type: 'submenu';
  label: string;
  entries: PageMenuEntry[];
}

/** The service that gives the page its menu, and the notice that it has a new one. */
export const MENU_CHANNEL = 'applicationMenu';
/** The service that does what a menu command says. */
export const CHOOSE_CHANNEL = 'chooseMenuCommand';

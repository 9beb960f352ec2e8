/** One entry of the application menu, or of one of its submenus. */
export type MenuItem = MenuCommand | MenuRole | Submenu | MenuSeparator;

export interface MenuCommand {
  label: string;
  /** Such as "CmdOrCtrl+Shift+[". CmdOrCtrl is the Command key on macOS and the Control key elsewhere. */
  accelerator?: string;
  click(): void;
  /** The event that `click` sends to the window's page, if it does nothing else: its keys then need no way round. */
  event?: string;
  /** Shown, but greyed out. */
  isDisabled?: boolean;
  /** Not shown; its accelerator works all the same. */
  isHidden?: boolean;
}

/** What every program has: the shell knows its label, its accelerator and what it does. */
export interface MenuRole {
  role: 'cut' | 'copy' | 'paste' | 'selectAll' | 'zoomIn' | 'zoomOut' | 'minimize' | 'hide';
  label?: string;
  accelerator?: string;
  isHidden?: boolean;
}

export interface Submenu {
  label: string;
  submenu: MenuItem[];
}

export interface MenuSeparator {
  type: 'separator';
}

/*
 * Shows a menu button in the page and opens the menu by mouse, click, F10 or Alt. A new menu first
 * closes the open one, then adds or removes the button. Opening and closing each go through one
 * method, and the field that holds the open menu tells both whether there is anything to do. Keys
 * are caught at the window in the capture phase, so an open menu gets them before the page's
 * elements do.
 */
import type { PageLink } from '../../types';
import { CHOOSE_CHANNEL, type PageCommand, type PageMenu, type PageMenuEntry } from '../pageMenu';
import { drawMenuButton } from './drawMenuButton';
import { FocusLoan } from './FocusLoan';
import { OpenMenu } from './OpenMenu';

const MODIFIER_KEYS = new Set(['Control', 'Meta', 'Shift', 'Alt']);

/** The menu button of a page, and what opens and closes its menu. Lives as long as the document. */
export class PageMenuBar {
  readonly #drawn = drawMenuButton();
  readonly #focus = new FocusLoan();
  #menu: PageMenu | undefined;
  #open: OpenMenu | undefined;
  /** The Alt key is down, and nothing else has happened since. */
  #isAltAlone = false;

  constructor(
    private readonly link: PageLink,
    private readonly isOffered: (event: string) => boolean,
  ) {
    const { host, button } = this.#drawn;
    // The page keeps its selection.
    host.addEventListener('mousedown', event => event.preventDefault());
    host.addEventListener('contextmenu', event => event.preventDefault());
    button.addEventListener('mousedown', event => event.button === 0 && this.#show({ withKeyboard: false }));
    // Enter or Space on the button gives a click without a mousedown, hence the keyboard mode.
    // After a mousedown the menu is already open, and #show returns early.
    button.addEventListener('click', () => this.#show({ withKeyboard: true }));
    window.addEventListener('keydown', event => this.#pressKey(event), true);
    window.addEventListener('keyup', event => this.#releaseKey(event), true);
    window.addEventListener('pointerdown', () => this.#forgetAlt(), true);
    window.addEventListener('blur', () => this.#leaveWindow());
    // A menu may arrive before there is a body to hold the button; #drawButton then leaves it to
    // this call.
    document.addEventListener('DOMContentLoaded', () => this.#drawButton());
  }

  setMenu(menu: PageMenu | undefined): void {
    this.#close();
    this.#menu = menu;
    this.#drawButton();
  }

  #drawButton(): void {
    if (!this.#menu) this.#drawn.host.remove();
    else if (document.readyState !== 'loading') document.body.prepend(this.#drawn.host);
  }

  #show(options: { withKeyboard: boolean }): void {
    // showPopover throws on an element that is not in the document.
    if (this.#open || !this.#menu || !this.#drawn.host.isConnected) return;
    const { button, layer } = this.#drawn;
    this.#focus.take();
    layer.showPopover();
    button.ariaExpanded = 'true';
    this.#open = new OpenMenu({
      ...options,
      entries: this.#withoutIdle(this.#menu.entries),
      layer,
      opener: button,
      onClose: chosen => this.#close(chosen),
    });
  }

  /** Greys out what the page would do nothing with. */
  #withoutIdle(entries: readonly PageMenuEntry[]): PageMenuEntry[] {
    return entries.map(entry => {
      if (entry.type === 'submenu') return { ...entry, entries: this.#withoutIdle(entry.entries) };
      const isIdle = entry.type === 'command' && entry.event !== undefined && !this.isOffered(entry.event);
      return isIdle ? { ...entry, isDisabled: true } : entry;
    });
  }

  #close(chosen?: PageCommand): void {
    if (!this.#open) return;
    this.#open.dispose();
    this.#open = undefined;
    this.#drawn.layer.hidePopover();
    this.#drawn.button.ariaExpanded = 'false';
    this.#focus.giveBack();
    // Sent last, after the focus went back: roles such as paste press keys in the page, and these
    // go to whatever has the focus then.
    if (chosen) void this.link.call(CHOOSE_CHANNEL, chosen.id);
  }

  /** An open menu has all keys to itself, but for the program's shortcuts, which close it. */
  #pressKey(event: KeyboardEvent): void {
    const hasModifier = event.ctrlKey || event.shiftKey || event.metaKey;
    // Alt down and up toggles the menu. Alt, then F, clears the flag, so releasing Alt does
    // nothing; repeats of a held Alt leave the flag as it is.
    if (event.key !== 'Alt') this.#isAltAlone = false;
    else if (!event.repeat) this.#isAltAlone = !hasModifier;

    if (event.key === 'F10' && !hasModifier && !event.altKey) this.#toggle(event);
    else if ((event.ctrlKey || event.metaKey) && !MODIFIER_KEYS.has(event.key)) this.#close();
    else if (this.#open) {
      consume(event);
      this.#open.pressKey(event);
    }
  }

  #releaseKey(event: KeyboardEvent): void {
    if (event.key === 'Alt' && this.#isAltAlone) this.#toggle(event);
    else if (this.#open) consume(event);
  }

  #toggle(event: KeyboardEvent): void {
    // Returns before consuming, so without menu keys F10 and Alt still reach the page.
    if (!this.#menu?.hasMenuKeys) return;
    consume(event);
    if (this.#open) this.#close();
    else this.#show({ withKeyboard: true });
  }

  #forgetAlt(): void {
    this.#isAltAlone = false;
  }

  #leaveWindow(): void {
    this.#forgetAlt();
    this.#close();
  }
}

function consume(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

/**
 * Lets the menu have the focus without the page noticing: an editor that closes when it loses the focus stays open,
 * so there is something to paste into. Must exist before the page's scripts run, to hear the focus events first.
 */
export class FocusLoan {
  #owner: Element | null = null;
  #isTaken = false;

  constructor() {
    for (const type of ['focus', 'blur', 'focusin', 'focusout']) {
      window.addEventListener(type, event => this.#hide(event), true);
    }
  }

  take(): void {
    this.#owner = document.activeElement;
    this.#isTaken = true;
  }

  giveBack(): void {
    if (this.#owner instanceof HTMLElement) this.#owner.focus({ preventScroll: true });
    this.#owner = null;
    this.#isTaken = false;
  }

  #hide(event: Event): void {
    // The window's own events tell that the user went to another program.
    if (this.#isTaken && event.target !== window) event.stopImmediatePropagation();
  }
}

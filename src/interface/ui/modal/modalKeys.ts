import { focusableElements } from './focusableElements';

export interface ModalKeyContext {
  container: HTMLElement | null;
  /** Whether no dialog was opened after this one. */
  isTopmost: boolean;
  isBusy: boolean;
  onClose: (() => void) | undefined;
  onSubmit: (() => void) | undefined;
}

/** Does what a dialog does on Escape, Tab and Enter, unless the key belongs to something else. */
export function handleModalKey(event: KeyboardEvent, modal: ModalKeyContext): void {
  if (event.defaultPrevented || event.isComposing || !isKeyFor(modal, event.target)) return;
  if (event.key === 'Escape') close(event, modal);
  if (event.key === 'Tab' && modal.container) keepInside(event, modal.container);
  if (event.key === 'Enter') submit(event, modal);
}

/** A key pressed in a dialog belongs to that dialog, any other key to the topmost one. */
function isKeyFor({ container, isTopmost }: ModalKeyContext, target: EventTarget | null): boolean {
  const dialog = target instanceof Element && target.closest('[role="dialog"], [aria-modal="true"]');
  return dialog ? dialog.contains(container) : isTopmost || contains(container, target);
}

function close(event: KeyboardEvent, { isBusy, onClose }: ModalKeyContext): void {
  // A key held down to close a menu must not go on to close the dialog.
  if (isBusy || !onClose || event.repeat) return;
  event.preventDefault();
  onClose();
}

/** Has the Tab key go round in the container. */
export function keepInside(event: KeyboardEvent, container: HTMLElement): void {
  const elements = focusableElements(container);
  const [first, last] = event.shiftKey ? [elements.at(-1), elements[0]] : [elements[0], elements.at(-1)];
  const { activeElement } = document;
  if (activeElement !== last && activeElement !== container && container.contains(activeElement)) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  first?.focus();
}

const singleLineTypes = ['text', 'search', 'number', 'email', 'url', 'password', 'tel'];

function submit(event: KeyboardEvent, { container, isBusy, onSubmit }: ModalKeyContext): void {
  const { target } = event;
  if (event.altKey || event.ctrlKey || event.metaKey || event.shiftKey) return;
  if (!(target instanceof HTMLInputElement && singleLineTypes.includes(target.type) && contains(container, target))) {
    return;
  }
  const form = contains(container, target.form) ? target.form : null;
  if (!isBusy && !form && !onSubmit) return;
  event.preventDefault();
  if (isBusy) return;
  if (form) form.requestSubmit();
  else onSubmit?.();
}

function contains(container: HTMLElement | null, target: EventTarget | null): boolean {
  return target instanceof Node && container !== null && container.contains(target);
}

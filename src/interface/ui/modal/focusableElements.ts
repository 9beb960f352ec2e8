const focusable =
  'a[href], button:enabled, input:enabled:not([type="hidden"]), select:enabled, textarea:enabled, [tabindex], [contenteditable]:not([contenteditable="false"])';

/** The elements inside the container that the Tab key reaches, in their order. */
export function focusableElements(container: HTMLElement): HTMLElement[] {
  return [...container.querySelectorAll<HTMLElement>(focusable)].filter(
    element => element.tabIndex !== -1 && element.getAttribute('tabindex') !== '-1' && !isHidden(element, container),
  );
}

/** Puts the focus where work in a newly opened dialog begins, unless it is inside already. */
export function focusFirst(container: HTMLElement): void {
  const focused = document.activeElement;
  if (focused !== container && container.contains(focused)) return;
  const candidates = focusableElements(container);
  const first =
    markedElement(container) ?? candidates.find(element => !element.hasAttribute('data-modal-close')) ?? candidates[0];
  if (!first && !container.hasAttribute('tabindex')) container.tabIndex = -1;
  (first ?? container).focus();
}

function markedElement(container: HTMLElement): HTMLElement | undefined {
  const marked = container.querySelectorAll<HTMLElement>('[data-autofocus]:not(:disabled)');
  const shown = [...marked].find(element => !isHidden(element, container));
  // An area stands for the first element in it that can have the focus, also one that takes it after a click.
  const isArea = !shown?.matches(focusable) || shown.getAttribute('tabindex') === '-1';
  return isArea ? shown && focusableElements(shown)[0] : shown;
}

function isHidden(element: HTMLElement, container: HTMLElement): boolean {
  for (let part: HTMLElement | null = element; part && part !== container; part = part.parentElement) {
    const { display, visibility } = part.style;
    if (part.hidden || part.ariaHidden === 'true' || display === 'none' || visibility === 'hidden') return true;
  }
  return false;
}

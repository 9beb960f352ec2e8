import { type RefObject, useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import { focusFirst } from './focusableElements';
import { focusTrail, lastFocusedIn, returnFocus } from './focusTrail';
import { handleModalKey } from './modalKeys';

export interface ModalFocusOptions {
  isOpen: boolean;
  /** The dialog's work is running: Escape and Enter do nothing. */
  isBusy?: boolean | undefined;
  onClose?: (() => void) | undefined;
  /** Enter in a single-line field calls it, unless the field has a form, which is submitted instead. */
  onSubmit?: (() => void) | undefined;
  /** Whether opening moves the focus into the dialog. */
  autoFocus?: boolean | undefined;
  /** Whether closing gives the focus back. */
  returnFocus?: boolean | undefined;
}

export interface ModalFocus<E extends HTMLElement> {
  /** Goes on the element that holds all of the dialog. */
  containerRef: RefObject<E | null>;
  /** Puts the focus where it goes on opening; false when it could not. */
  focusInitialElement(): boolean;
}

/** The dialogs that are open, the topmost last. */
const openModals: RefObject<HTMLElement | null>[] = [];

/** The keyboard rules of a dialog: where the focus goes, that it stays, and what Tab, Escape and Enter do. */
export function useModalFocus<E extends HTMLElement = HTMLDivElement>({
  isOpen,
  isBusy = false,
  onClose,
  onSubmit,
  autoFocus = true,
  returnFocus: returnsFocus = true,
}: ModalFocusOptions): ModalFocus<E> {
  const containerRef = useRef<E>(null);
  const trail = useTrailBefore(isOpen);

  const focusInitialElement = useCallback(() => {
    if (!autoFocus || !containerRef.current) return false;
    focusFirst(containerRef.current);
    return true;
  }, [autoFocus]);

  // What the dialog holds may come a moment after the dialog.
  const takeFocus = useEffectEvent(() => (focusInitialElement() ? undefined : setTimeout(focusInitialElement)));
  const giveFocusBack = useEffectEvent(() => {
    if (returnsFocus) returnFocus(trail);
  });
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const isTopmost = openModals.at(-1) === containerRef;
    handleModalKey(event, { container: containerRef.current, isTopmost, isBusy, onClose, onSubmit });
  });

  useEffect(() => {
    if (!isOpen) return;
    const listener = (event: KeyboardEvent) => onKeyDown(event);
    openModals.push(containerRef);
    document.addEventListener('keydown', listener);
    const timer = takeFocus();
    return () => {
      clearTimeout(timer);
      openModals.splice(openModals.indexOf(containerRef), 1);
      document.removeEventListener('keydown', listener);
      giveFocusBack();
    };
  }, [isOpen]);

  // A control that is off while the work runs loses the focus to the page.
  const recoverFocus = useEffectEvent(() => {
    const { current: container } = containerRef;
    if (!container || document.activeElement !== document.body) return;
    lastFocusedIn(container)?.focus();
    if (document.activeElement === document.body) focusInitialElement();
  });
  useEffect(() => {
    if (isOpen && !isBusy) recoverFocus();
  }, [isOpen, isBusy]);

  return { containerRef, focusInitialElement };
}

/** Where the focus was before the dialog opened, read before a field of the dialog can take it. */
function useTrailBefore(isOpen: boolean): HTMLElement[] {
  const [before, setBefore] = useState({ isOpen: false, trail: [] as HTMLElement[] });
  if (before.isOpen !== isOpen) setBefore({ isOpen, trail: isOpen ? focusTrail() : before.trail });
  return before.trail;
}

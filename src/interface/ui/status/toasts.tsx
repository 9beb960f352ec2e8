import { type FocusEvent, type MouseEvent, useRef, useState, useSyncExternalStore } from 'react';
import { createPortal } from 'react-dom';
import { keepFocus } from '../modal/keepFocus';
import { Toast } from './Toast';
import { type ShownToast, toastStore } from './toastStore';
import { useFreePlace } from './useFreePlace';
import { useStrayClicks } from './useStrayClicks';

/** More would cover what they are about; the older ones wait behind the newest. */
const MOST_IN_VIEW = 5;

/** The place of the toasts, above every dialog and never blocked by one. They leave the keyboard where it is. */
export function ToastContainer() {
  const toasts = useSyncExternalStore(toastStore.subscribe, toastStore.getState);
  const region = useRef<HTMLElement>(null);
  const place = useFreePlace(region);
  /** Where the keyboard was before it came to a toast. */
  const focusedBefore = useRef<EventTarget>(null);
  function rememberFocus({ relatedTarget }: FocusEvent): void {
    if (relatedTarget && !region.current!.contains(relatedTarget as Node)) focusedBefore.current = relatedTarget;
  }
  const refuseStrayClick = useStrayClicks(toasts);
  /** Those that were there when a stack was laid out. */
  const [laidOut, setLaidOut] = useState<readonly ShownToast[]>([]);
  const visible = toasts.filter(toast => topOfStack(toast, toasts) === toast || laidOut.includes(toast));
  const inView = new Set(visible.slice(-MOST_IN_VIEW));
  return createPortal(
    <section
      ref={region}
      aria-label="Notifications"
      aria-live="polite"
      // Otherwise a dialog would make them unreachable.
      data-react-aria-top-layer="true"
      className="pointer-events-none fixed z-10000010 flex w-95 max-w-[calc(100vw-32px)] flex-col gap-2"
      style={place}
      onMouseDown={holdFocus}
      onClickCapture={refuseStrayClick}
      onFocus={rememberFocus}
    >
      {toasts.map(toast => (
        <Toast
          key={toast.id}
          toast={toast}
          isHidden={!inView.has(toast)}
          covered={toasts.filter(other => !visible.includes(other) && topOfStack(other, toasts) === toast).length}
          onLayOut={() => setLaidOut(toasts)}
          onFocusLost={() => focusOn(focusedBefore.current)}
        />
      ))}
    </section>,
    document.body,
  );
}

function topOfStack(toast: ShownToast, toasts: readonly ShownToast[]): ShownToast {
  return toasts.findLast(({ stack }) => stack !== undefined && stack === toast.stack) ?? toast;
}

/** The text of a toast can be marked; any other press on one leaves the keyboard where it was. */
function holdFocus(event: MouseEvent): void {
  if (event.target instanceof Element && event.target.closest('button, a')) event.preventDefault();
  else keepFocus();
}

function focusOn(element: EventTarget | null): void {
  if (element instanceof HTMLElement) element.focus({ preventScroll: true });
}

import X from 'lucide-react/icons/x';
import { type PointerEvent, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { countOf } from '../../../shared/text/countOf';
import { Button } from '../actions/Button';
import { firstClick } from '../actions/firstClick';
import { IconButton } from '../actions/IconButton';
import { renderIcon } from '../icons';
import { noticeIcons } from './Callout';
import { dismissToast, type ShownToast } from './toastStore';

const kinds = {
  error: { icon: noticeIcons.danger, color: 'text-bad' },
  warning: { icon: noticeIcons.warning, color: 'text-warn' },
  info: { icon: noticeIcons.info, color: 'text-accent-soft' },
  success: { icon: noticeIcons.success, color: 'text-good' },
};

/** Long enough to see that the pointer has let go of it. */
const SHORTEST_REST = 1000;

interface ToastProps {
  toast: ShownToast;
  /** Out of view, its time runs all the same. */
  isHidden: boolean;
  /** How many toasts of its stack lie below it. */
  covered: number;
  onLayOut: () => void;
  /** The toast goes while the keyboard is on it. */
  onFocusLost: () => void;
}

export function Toast({ toast, isHidden, covered, onLayOut, onFocusLost }: ToastProps) {
  const { icon, color } = kinds[toast.kind];
  const [isHeld, setHeld] = useState(false);
  const isAway = useIsAway(toast);
  useTimeOnScreen(toast, isHeld || isAway);

  const frame = useRef<HTMLDivElement>(null);
  const loseFocus = useEffectEvent(onFocusLost);
  useLayoutEffect(() => {
    const element = frame.current!;
    return () => {
      if (element.contains(document.activeElement)) loseFocus();
    };
  }, []);

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: nothing is done with it, it only waits
    <div
      ref={frame}
      hidden={isHidden}
      className="pointer-events-auto flex gap-2.5 rounded-panel border border-line bg-raised py-2.5 pr-2 pl-3 text-body text-normal shadow-menu transition-[opacity,translate] duration-200 starting:translate-y-2 starting:opacity-0 dark:border-line-strong"
      // A toast that has slid under a resting pointer is not being read.
      onPointerMove={({ movementX, movementY }: PointerEvent) => (movementX || movementY) && setHeld(true)}
      onPointerLeave={() => setHeld(false)}
      onFocus={() => setHeld(true)}
      onBlur={() => setHeld(false)}
    >
      <span className="mt-px">{renderIcon(icon, `size-4 ${color}`)}</span>
      <div className="min-w-0 flex-1 select-text whitespace-pre-wrap wrap-anywhere">
        {toast.content}
        {covered > 0 && (
          <Button size="xs" variant="ghost" className="mt-1 -ml-2.75 flex" onClick={onLayOut}>
            {`Show ${countOf(covered, 'earlier notice')}`}
          </Button>
        )}
      </div>
      <IconButton
        label="Close notification"
        tooltip={false}
        size="xs"
        className="-my-0.5 size-6"
        icon={<X aria-hidden className="size-3.5" />}
        onClick={firstClick(() => dismissToast(toast.id))}
      />
    </div>
  );
}

/** Milliseconds after which somebody who still types has seen the toast. */
const SEEN_AFTER = 1500;

/** Milliseconds without a touch after which nobody seems to be there. */
const AWAY_AFTER = 3000;

/**
 * Whether the toast has to wait for somebody who sees it. Whoever was there some time after it came has seen it: it must not
 * be the last word on what has gone well since.
 */
function useIsAway(toast: ShownToast): boolean {
  const [isAway, setAway] = useState(false);
  useEffect(() => {
    if (!toast.waitsForUser) return;
    const start = Date.now();
    let timer: ReturnType<typeof setTimeout>;
    function stay(): void {
      clearTimeout(timer);
      setAway(false);
      if (Date.now() - start > SEEN_AFTER) stop.abort();
      else timer = setTimeout(() => setAway(true), AWAY_AFTER);
    }
    const stop = new AbortController();
    for (const type of ['pointermove', 'keydown']) addEventListener(type, stay, { capture: true, signal: stop.signal });
    stay();
    return () => {
      stop.abort();
      clearTimeout(timer);
    };
  }, [toast]);
  return isAway;
}

/** Takes the toast away when its time is over, which stands still while it is held. */
function useTimeOnScreen(toast: ShownToast, isHeld: boolean): void {
  const rest = useRef({ toast, time: toast.duration });
  useEffect(() => {
    // A timer would take an endless time for none.
    if (isHeld || toast.duration === Number.POSITIVE_INFINITY) return;
    if (rest.current.toast !== toast) rest.current = { toast, time: toast.duration };
    const current = rest.current;
    const start = Date.now();
    const timer = setTimeout(() => dismissToast(toast.id), current.time);
    return () => {
      clearTimeout(timer);
      current.time = Math.max(SHORTEST_REST, current.time - (Date.now() - start));
    };
  }, [toast, isHeld]);
}

import X from 'lucide-react/icons/x';
import type { CSSProperties, ReactNode } from 'react';
import { createPortal } from 'react-dom';
import { Toaster, toast } from 'sonner';
import { IconButton } from '../actions/IconButton';
import { renderIcon } from '../icons';
import { noticeIcons } from './Callout';

export type ToastKind = 'error' | 'info' | 'success' | 'warning';

export interface ToastOptions {
  /** A toast with the id of one on screen takes its place. */
  id?: string | undefined;
  kind?: ToastKind | undefined;
  /** Milliseconds on screen; the pointer over a toast holds it. */
  duration?: number | undefined;
}

const kinds = {
  error: { icon: noticeIcons.danger, color: 'text-bad', duration: 10_000 },
  warning: { icon: noticeIcons.warning, color: 'text-warn', duration: 8_000 },
  info: { icon: noticeIcons.info, color: 'text-accent-soft', duration: 6_000 },
  success: { icon: noticeIcons.success, color: 'text-good', duration: 4_000 },
};

/** Above the bar at the lower edge, whose buttons stay in reach. */
const OFFSET = { right: 16, bottom: 44 };

let toastCount = 0;

/** Shows a toast and returns its id. */
export function showToast(content: ReactNode, { id, kind = 'info', duration }: ToastOptions = {}): string {
  const toastId = id ?? `toast-${++toastCount}`;
  toast.custom(() => <Toast id={toastId} kind={kind} content={content} />, {
    id: toastId,
    duration: duration ?? kinds[kind].duration,
    // Not to be swiped away: its text can be selected instead.
    dismissible: false,
  });
  return toastId;
}

/** Takes one toast away, or without an id all of them. */
export function dismissToast(id?: string): void {
  toast.dismiss(id);
}

function Toast({ id, kind, content }: { id: string; kind: ToastKind; content: ReactNode }) {
  const { icon, color } = kinds[kind];
  return (
    <div className="flex w-(--width) gap-2.5 rounded-panel border border-line bg-raised py-2.5 pr-2 pl-3 text-body text-normal shadow-menu dark:border-line-strong">
      <span className="mt-px">{renderIcon(icon, `size-4 ${color}`)}</span>
      <div className="min-w-0 flex-1 wrap-anywhere">{content}</div>
      <IconButton
        label="Close notification"
        tooltip={false}
        size="xs"
        className="-my-0.5 size-6"
        icon={<X aria-hidden className="size-3.5" />}
        onClick={() => dismissToast(id)}
      />
    </div>
  );
}

const hostStyle: CSSProperties & { '--width': string } = {
  '--width': '380px',
  fontFamily: 'inherit',
  zIndex: 10_000_010,
};

/** The place of the toasts, above every dialog and never blocked by one. */
export function ToastContainer() {
  return createPortal(
    <Toaster position="bottom-right" expand visibleToasts={5} gap={8} offset={OFFSET} style={hostStyle} />,
    document.body,
  );
}

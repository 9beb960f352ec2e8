import { safeErrorMessage } from '../platform/safeErrors';
import { Button, dismissToast, dismissToastWhen, firstClick, showToast, type ToastKind } from '../ui';
import { DetailsButton } from './DetailsButton';
import type { ShowModal } from './errorModal';
import { toastId } from './toastId';

/**
 * Says what went wrong, without secrets. `details` is asked only when the user wants to know more.
 * A notice takes the place of an earlier one on the same subject; by default its own words are the subject.
 */
export function notifyError(message: unknown, title?: string, details?: () => ShowModal, subject?: string): void {
  const text = safeErrorMessage(message, 'An error occurred.');
  showToast(
    <>
      {title && <strong className="block font-semibold">{title}</strong>}
      {text}
      {details && (
        <span className="mt-2 flex">
          <DetailsButton label="Show Error Details" details={details} />
        </span>
      )}
    </>,
    { kind: 'error', id: toastId('error', subject ? [subject] : [title, text, details !== undefined]) },
  );
}

export function notifyInfo(message: string, onChangeProfiles?: () => void, subject = message): void {
  showToast(
    <>
      {message}
      {onChangeProfiles && (
        <Button size="xs" className="mt-2 flex" onClick={firstClick(onChangeProfiles)}>
          Change included profiles
        </Button>
      )}
    </>,
    { kind: 'info', id: toastId('info', onChangeProfiles ? [subject, 'profiles'] : [subject]) },
  );
}

/** With an endless duration, it stands there until the user closes it. */
export function notifyWarning(message: string, subject = message, duration?: number): void {
  showToast(message, { kind: 'warning', id: toastId('warning', [subject]), duration });
}

export function notifySuccess(message: string): void {
  showToast(message, { kind: 'success', id: toastId('success', [message]) });
}

/** Takes back what was said on a subject, when it is no longer true. An information is its own subject. */
export function withdrawNotice(kind: 'error' | 'warning' | 'info', subject: string): void {
  dismissToast(toastId(kind, [subject]));
}

/**
 * Takes it back as soon as `isOver` gives true. For what was said of changes: it is asked whenever waiting changes, the
 * history or the tabs have changed. The next notice on the subject needs its own.
 */
export function withdrawNoticeWhen(isOver: () => boolean, kind: ToastKind, subject: string): void {
  dismissToastWhen(isOver, toastId(kind, [subject]));
}

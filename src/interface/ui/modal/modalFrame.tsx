import { type ReactNode, useCallback, useRef } from 'react';
import { UNSAFE_PortalProvider as PortalProvider } from 'react-aria/PortalProvider';
import { Dialog as AriaDialog } from 'react-aria-components/Dialog';
import { Modal as AriaModal, ModalOverlay as AriaModalOverlay } from 'react-aria-components/Modal';
import { classNames } from '../classNames';
import { type PassedAttributes, present } from '../passedAttributes';
import { canBlurSmoothly } from './canBlurSmoothly';

export interface ModalOverlayProps {
  isOpen: boolean;
  /** Whether a press outside the panel closes it. */
  isDismissable?: boolean | undefined;
  isKeyboardDismissDisabled?: boolean | undefined;
  className?: string | undefined;
  children: ReactNode;
}

/** The backdrop over the whole window. What opens inside the dialog is attached to it and so stays above the dialog. */
export function ModalOverlay({
  isOpen,
  isDismissable = false,
  isKeyboardDismissDisabled = false,
  className,
  children,
}: ModalOverlayProps) {
  const backdrop = useRef<HTMLDivElement>(null);
  const getContainer = useCallback(() => backdrop.current ?? document.body, []);
  return (
    <AriaModalOverlay
      ref={backdrop}
      isOpen={isOpen}
      isDismissable={isDismissable}
      isKeyboardDismissDisabled={isKeyboardDismissDisabled}
      // While it fades out it takes neither clicks nor keys.
      inert={!isOpen}
      className={classNames(
        'fixed inset-0 z-50 flex items-end justify-center bg-bubble/30 px-4 pt-4 pb-[clamp(16px,8vh,64px)] sm:items-center sm:py-8 dark:bg-sunken/65',
        canBlurSmoothly() && 'backdrop-blur-[6px]',
        'transition-opacity duration-300 ease-out data-exiting:opacity-0 data-exiting:duration-200 starting:opacity-0',
        className,
      )}
    >
      <PortalProvider getContainer={getContainer}>{children}</PortalProvider>
    </AriaModalOverlay>
  );
}

interface FrameProps {
  className?: string | undefined;
  children: ReactNode;
}

/** The panel on the backdrop, as large as its content and never larger than the window leaves room for. */
export function Modal({ className, children }: FrameProps) {
  return (
    <AriaModal
      className={classNames(
        'flex max-h-full w-full max-w-full flex-col overflow-hidden rounded-panel border border-line bg-raised text-normal shadow-modal sm:w-auto dark:border-line-strong',
        'transition-[scale] duration-300 ease-out data-exiting:scale-95 data-exiting:duration-200 starting:scale-95',
        className,
      )}
    >
      {children}
    </AriaModal>
  );
}

/** The dialog element inside the panel. */
export function Dialog({ className, children, ...rest }: FrameProps & PassedAttributes) {
  return (
    <AriaDialog
      {...present(rest)}
      className={classNames('flex min-h-0 w-full max-w-full flex-col overflow-y-auto outline-none', className)}
      render={domProps => <section {...domProps} role="dialog" aria-modal="true" />}
    >
      {children}
    </AriaDialog>
  );
}

import { type CSSProperties, memo, type ReactNode, type Ref, useState } from 'react';
import { classNames } from '../classNames';
import { CloseButton } from './CloseButton';
import { keepFocus } from './keepFocus';
import { Dialog, Modal, ModalOverlay } from './modalFrame';
import { useModalFocus } from './useModalFocus';

export interface ModalBaseProps {
  isVisible: boolean;
  onClose: () => void;
  /** Enter in a single-line field calls it, unless the field has a form, which is submitted instead. */
  onSubmit?: (() => void) | undefined;
  /** Work is running: neither the close button nor Escape closes the dialog. */
  isBusy?: boolean | undefined;
  /** Gives the close button back while busy; Escape stays off. */
  allowCloseWhileBusy?: boolean | undefined;
  modalTitle: string;
  /** Draws the body, a `ModalBody` as a rule. */
  content: () => ReactNode;
  /** Draws the footer, a `ModalFooter` as a rule. */
  footer: () => ReactNode;
  /** Sizes the dialog, which is 480 px wide and as high as its content otherwise. */
  className?: string | undefined;
  windowProps?: CSSProperties | undefined;
  headerProps?: CSSProperties | undefined;
  /** The content scrolls inside itself: its area has a fixed height to fill. */
  noContentOverflow?: boolean | undefined;
}

let modalCount = 0;

/** A titled dialog over the page. One that was never opened costs next to nothing, however often its owner is drawn. */
export function ModalBase(props: ModalBaseProps) {
  const [wasOpened, setWasOpened] = useState(props.isVisible);
  if (props.isVisible && !wasOpened) setWasOpened(true);
  return wasOpened && <OpenedModal {...props} />;
}

function OpenedModal(props: ModalBaseProps) {
  const { isVisible, isBusy, onClose, onSubmit, className } = props;
  const [titleId] = useState(() => `modal-title-${++modalCount}`);
  const { containerRef } = useModalFocus({ isOpen: isVisible, isBusy, onClose, onSubmit });
  return (
    <ModalOverlay isOpen={isVisible} isKeyboardDismissDisabled>
      <Modal>
        <Dialog aria-labelledby={titleId} className={classNames('sm:w-120', className)}>
          <ModalWindow {...props} titleId={titleId} ref={containerRef} />
        </Dialog>
      </Modal>
    </ModalOverlay>
  );
}

/** Stays as it was while the dialog fades out: what it showed may be gone by then. */
const ModalWindow = memo(
  function ModalWindow({
    onClose,
    isBusy = false,
    allowCloseWhileBusy = false,
    modalTitle,
    content,
    footer,
    windowProps,
    headerProps,
    noContentOverflow = false,
    titleId,
    ref,
  }: ModalBaseProps & { titleId: string; ref: Ref<HTMLDivElement> }) {
    return (
      <div
        ref={ref}
        style={windowProps}
        className="flex min-h-0 flex-1 flex-col outline-none"
        onPointerDown={keepFocus}
      >
        <header className="flex shrink-0 items-center gap-4 border-line border-b py-2 pr-2 pl-4">
          <h2
            id={titleId}
            style={headerProps}
            className="line-clamp-2 min-w-0 flex-1 font-semibold text-title wrap-anywhere"
          >
            {modalTitle}
          </h2>
          <CloseButton
            id="close-modal-button"
            size="xs"
            label={`Close ${modalTitle}`}
            data-modal-close=""
            isDisabled={isBusy && !allowCloseWhileBusy}
            onPress={() => onClose()}
          />
        </header>
        <div
          className={classNames(
            'min-h-0 flex-1',
            noContentOverflow ? 'flex flex-col overflow-hidden' : 'overflow-y-auto',
          )}
        >
          {content()}
        </div>
        {footer()}
      </div>
    );
  },
  (_shown, next) => !next.isVisible,
);

/*
 * Puts content into a titled dialog with a Close button under it. It is visible from the moment it
 * is drawn, so the parent has to stop drawing it when `onClose` is called.
 */
import type { ReactNode } from 'react';
import { Button, classNames, ModalBase, ModalBody, ModalFooter } from '../../../ui';

interface InspectionModalProps {
  title: string;
  onClose: () => void;
  /** Sets the width. */
  className: string;
  children: ReactNode;
}

/** A large dialog to look around in: its content fills it. */
export function InspectionModal({ title, onClose, className, children }: InspectionModalProps) {
  // The height is the smaller of both limits: a window 800px high gives 680px.
  return (
    <ModalBase
      isVisible
      onClose={onClose}
      modalTitle={title}
      className={classNames('h-[min(850px,85vh)]', className)}
      noContentOverflow
      content={() => <ModalBody className="min-h-0 flex-1">{children}</ModalBody>}
      footer={() => (
        <ModalFooter>
          <Button onClick={onClose}>Close</Button>
        </ModalFooter>
      )}
    />
  );
}

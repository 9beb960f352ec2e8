/*
 * Shows a small dialog with two answers and leaves it to the caller to act on them. Closing the
 * dialog itself counts as keeping, because onClose is onKeep, so what was typed is given up only
 * by pressing Discard.
 */
import { Button, ModalBase, ModalBody, ModalFooter } from '../../ui';

interface DiscardQuestionProps {
  isVisible: boolean;
  onKeep: () => void;
  onDiscard: () => void;
}

/** Asks before the item editor closes with what was typed in it. */
export function DiscardQuestion({ isVisible, onKeep, onDiscard }: DiscardQuestionProps) {
  return (
    <ModalBase
      isVisible={isVisible}
      onClose={onKeep}
      modalTitle="Discard your changes?"
      className="sm:w-100"
      content={() => <ModalBody>What you have typed into this item is not saved.</ModalBody>}
      footer={() => (
        <ModalFooter>
          <Button onClick={onKeep} data-autofocus="">
            Keep Editing
          </Button>
          <Button variant="danger" onClick={onDiscard}>
            Discard
          </Button>
        </ModalFooter>
      )}
    />
  );
}

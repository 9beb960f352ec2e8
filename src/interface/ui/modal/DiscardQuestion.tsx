/*
 * Asks for a decision in a `ModalBase` and reports it through two callbacks. Neither button hides
 * the dialog; the owner does that through `isVisible`.
 */
import { Button } from '../actions/Button';
import { ModalBody, ModalFooter } from '../layout/modalParts';
import { ModalBase } from './ModalBase';

interface DiscardQuestionProps {
  isVisible: boolean;
  text?: string;
  onKeep: () => void;
  onDiscard: () => void;
}

const ITEM = 'What you have typed into this item is not saved.';

/** Asks before an editor closes with what was typed in it. */
export function DiscardQuestion({ isVisible, text = ITEM, onKeep, onDiscard }: DiscardQuestionProps) {
  // The close button and Escape count as keeping, so only the danger button discards.
  // `data-autofocus` starts the focus on Keep Editing for the same reason.
  return (
    <ModalBase
      isVisible={isVisible}
      onClose={onKeep}
      modalTitle="Discard your changes?"
      className="sm:w-100"
      content={() => <ModalBody>{text}</ModalBody>}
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

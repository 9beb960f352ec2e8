/*
 * Puts the semantic search panel into a dialog. The dialog uses up `isVisible` and `onClose` and
 * hands the other props on to the panel, which keeps its own state and starts loading the indexes
 * as soon as it mounts.
 */
import type { DialogControl } from '../../state/dialogs';
import { Button, ModalBase, ModalBody, ModalFooter } from '../../ui';
import { SemanticSearch, type SemanticSearchProps } from './SemanticSearch';

/** Finds items like a given one, over whatever the window shows. */
export function SemanticSearchModal({ isVisible, onClose, ...search }: SemanticSearchProps & DialogControl) {
  return (
    <ModalBase
      isVisible={isVisible}
      onClose={onClose}
      modalTitle="Semantic search"
      className="h-[min(950px,90vh)] sm:w-[min(1300px,95vw)]"
      content={() => (
        <ModalBody>
          <SemanticSearch {...search} />
        </ModalBody>
      )}
      footer={() => (
        <ModalFooter>
          <Button onClick={onClose}>Close</Button>
        </ModalFooter>
      )}
    />
  );
}

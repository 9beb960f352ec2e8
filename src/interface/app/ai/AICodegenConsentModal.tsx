/*
 * Shows the notice about sending the table structure away, with a button to accept and one to
 * decline. Its wording follows `productServices.codeCompletion`: with a service configured the
 * text names the program's own servers as the receiver, otherwise OpenAI. The answer goes to the
 * caller through the callbacks.
 */
import { productServices } from '../../../shared/productServices';
import { Button, ModalBase, ModalBody, ModalFooter } from '../../ui';

export interface AICodegenConsentModalProps {
  /**
   * The caller alone controls this. The modal keeps no state and does not hide itself, so both
   * callbacks have to lead to `false` here.
   */
  isVisible: boolean;
  onAccept: () => void;
  /**
   * Also runs when the modal is closed without a choice, so only the accept button counts as
   * consent.
   */
  onDecline: () => void;
}

/** Tells the user what leaves the computer before anything does. */
export function AICodegenConsentModal({ isVisible, onAccept, onDecline }: AICodegenConsentModalProps) {
  return (
    <ModalBase
      isVisible={isVisible}
      onClose={onDecline}
      modalTitle="AI Notice"
      content={() => (
        <ModalBody>
          <p>
            This functionality of Sorvanta uses 3rd party services and LLMs (Large Language Models) to generate code. By
            using this feature, you agree that your table structure (not data) will be sent to{' '}
            {productServices.codeCompletion ? 'our servers' : 'OpenAI'} and used to generate code.
          </p>
          <p>
            {productServices.codeCompletion
              ? 'While we do not store any of your data and we do not share any of your data with any 3rd parties, we cannot guarantee that OpenAI is doing the same.'
              : 'We cannot guarantee what OpenAI does with it.'}
          </p>
          <p>
            It is also important to note that the generated code is not always 100% correct and may require manual
            intervention. Use at your own risk.
          </p>
        </ModalBody>
      )}
      footer={() => (
        <ModalFooter>
          <Button onClick={onDecline}>Not now</Button>
          <Button variant="accent" onClick={onAccept}>
            I understand the risks and I want to use Sorvanta AI
          </Button>
        </ModalFooter>
      )}
    />
  );
}

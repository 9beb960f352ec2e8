/*
 * Holds three dialogs of the connection gate, each visible while its text is not empty. The first
 * two get their text from the gate. The third listens for an address itself and needs the gate
 * only to know whether the connection stands. Reloading the page is the one way out of the first;
 * the others close by clearing their text.
 */
import { useState } from 'react';
import { platform } from '../../../platform';
import { notifyError } from '../../../state/Notifications';
import { Button, HelperText, ModalBase, ModalBody, ModalFooter } from '../../../ui';
import { reloadPage } from '../../../utils/reloadPage';
import { useIpcListener } from '../../../utils/useIpcListener';

/** Stays until the page reloads: nothing works without the connection. */
export function DisconnectedModal({ message }: { message: string }) {
  // Closing does nothing here, so neither Escape nor a click can bring back a window that has no
  // connection behind it.
  return (
    <ModalBase
      isVisible={message !== ''}
      modalTitle="Sorvanta is disconnected"
      onClose={() => {}}
      isBusy
      content={() => (
        <ModalBody>
          <p>{message}</p>
          <HelperText>
            Keep the desktop app or the local server of browser mode running. If a write was in progress, check the item
            before you repeat it. Reconnecting reloads the app and may discard unsaved edits.
          </HelperText>
        </ModalBody>
      )}
      footer={() => (
        <ModalFooter>
          <Button variant="accent" onClick={reloadPage}>
            Reconnect
          </Button>
        </ModalFooter>
      )}
    />
  );
}

/**
 * Keeps no state: onClose has to empty the message, or the dialog stays.
 */
export function RequestFailedModal({ message, onClose }: { message: string; onClose: () => void }) {
  return (
    <ModalBase
      isVisible={message !== ''}
      modalTitle="Could not complete the request"
      onClose={onClose}
      content={() => <ModalBody>{message}</ModalBody>}
      footer={() => (
        <ModalFooter>
          <Button onClick={onClose}>Close</Button>
        </ModalFooter>
      )}
    />
  );
}

/** The browser opens a page only when the user presses a button for it. */
export function AccessPortalModal({ isConnected }: { isConnected: boolean }) {
  // The address outlives a hidden dialog, since isConnected affects only visibility. A second
  // event replaces the address of the first.
  const [address, setAddress] = useState('');
  const close = () => setAddress('');
  useIpcListener('BROWSER_OPEN_EXTERNAL', ({ url }) => setAddress(url));

  function open(): void {
    // The dialog closes without waiting for the page to open, so a failure is told by a notice
    // instead.
    platform.shell.openExternal(address).catch(error => notifyError(error, 'Could not open the AWS access portal'));
    close();
  }

  return (
    <ModalBase
      isVisible={isConnected && address !== ''}
      modalTitle="Authenticate with AWS"
      onClose={close}
      content={() => (
        <ModalBody>
          Continue in the AWS access portal to authorize this session. Return to Sorvanta when you finish.
        </ModalBody>
      )}
      footer={() => (
        <ModalFooter>
          <Button variant="accent" onClick={open}>
            Open AWS access portal
          </Button>
        </ModalFooter>
      )}
    />
  );
}

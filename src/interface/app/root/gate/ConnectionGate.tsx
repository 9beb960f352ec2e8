/*
 * Holds back its children until the platform is ready, and draws the dialogs about the connection
 * over them. A failed start and a later loss end in the same message, and an empty message means
 * connected. That one value also decides whether the lesser dialogs may show.
 */
import { type PropsWithChildren, useEffect, useState } from 'react';
import { platform } from '../../../platform';
import { safeErrorMessage } from '../../../platform/safeErrors';
import { FilePromptModal } from './FilePromptModal';
import { AccessPortalModal, DisconnectedModal, RequestFailedModal } from './gateModals';
import { useWindowEvent } from './useWindowEvent';

/** Shows the window as soon as messages can flow, and beside it whatever the connection has to say. */
export function ConnectionGate({ children }: PropsWithChildren) {
  // On desktop the children are drawn at once, without waiting for ready().
  const [isReady, setReady] = useState(platform.kind === 'desktop');
  const [disconnectedMessage, setDisconnectedMessage] = useState('');
  const [requestFailedMessage, setRequestFailedMessage] = useState('');
  const isConnected = disconnectedMessage === '';

  useWindowEvent('sorvanta:connection', setDisconnectedMessage);
  useWindowEvent('sorvanta:backend-error', setRequestFailedMessage);
  useEffect(() => {
    // A rejection leaves isReady false, so the children stay away and the reason appears in the
    // disconnected dialog.
    platform.ready().then(
      () => setReady(true),
      error => setDisconnectedMessage(safeErrorMessage(error)),
    );
  }, []);

  return (
    <>
      {isReady ? (
        children
      ) : (
        <div className="flex h-full items-center justify-center text-soft">Connecting to Sorvanta...</div>
      )}
      <DisconnectedModal message={disconnectedMessage} />
      <RequestFailedModal
        message={isConnected ? requestFailedMessage : ''}
        onClose={() => setRequestFailedMessage('')}
      />
      <AccessPortalModal isConnected={isConnected} />
      <FilePromptModal />
    </>
  );
}

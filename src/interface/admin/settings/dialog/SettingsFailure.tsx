/*
 * Turns an error from reading or saving the settings into a modal body with a title, the message,
 * the steps of an unfinished save and the buttons to go on. A credential error changes the title
 * in any case, but brings the Authenticate button only where SSO can be used. What the buttons do
 * is up to the caller.
 */
import type { ControlPlaneError, TableSettingsError } from '../../../../shared/protocol/tableSettings';
import { isCredentialError } from '../../../platform/safeErrors';
import { Button, ButtonRow, Callout, ModalBody } from '../../../ui';
import { failureTitle } from '../../parts/failureTitle';
import { FailedUpdateSteps } from './UpdateSteps';

export interface SettingsFailureProps {
  /**
   * Only an error with step lists makes FailedUpdateSteps draw anything; without them it renders
   * null.
   */
  error: ControlPlaneError | TableSettingsError;
  wasSaving?: boolean | undefined;
  canAuthenticateWithSso: boolean;
  onAuthenticate: () => void;
  onRetry: () => void;
}

/** Stands in the place of the settings when they could not be read, or not all be saved. */
export function SettingsFailure({
  error,
  wasSaving,
  canAuthenticateWithSso,
  onAuthenticate,
  onRetry,
}: SettingsFailureProps) {
  const { message, code, requestId } = error;
  // Absent parts are dropped before joining: code "Throttled" and request "a1" give "Throttled,
  // Request a1", the code alone gives "Throttled". With neither, the text is empty and its
  // paragraph is left out.
  const reference = [code, requestId && `Request ${requestId}`].filter(Boolean).join(', ');
  return (
    <ModalBody role="alert">
      <Callout tone="danger" icon title={settingsErrorTitle(error)}>
        <p>{message}</p>
        {reference && <p className="mt-1 font-code text-bar">{reference}</p>}
      </Callout>
      <FailedUpdateSteps error={error} />
      {wasSaving && (
        <p>Fetch the settings again to see which of your changes were made. The others must be entered anew.</p>
      )}
      <ButtonRow>
        {canAuthenticateWithSso && isCredentialError(error) && (
          <Button variant="accent" onClick={onAuthenticate}>
            Authenticate
          </Button>
        )}
        <Button onClick={onRetry}>Fetch again</Button>
      </ButtonRow>
    </ModalBody>
  );
}

/**
 * The credential check has to come first, or failureTitle would choose the title for an expired
 * session too.
 */
function settingsErrorTitle(error: ControlPlaneError): string {
  if (isCredentialError(error)) return 'AWS session expired';
  return failureTitle(error, {
    unsupported: 'Settings are not supported here',
    timeout: 'The update is taking too long',
    validation: 'Check these settings',
  });
}

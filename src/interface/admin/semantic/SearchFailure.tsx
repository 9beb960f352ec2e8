/*
 * Shows a failed search as an alert, with the raw AWS error folded away when there is one. If the
 * failure names a missing permission, it adds advice and a button that copies a request for an
 * administrator.
 */
import { useState } from 'react';
import type { VectorSearchFailure } from '../../../shared/protocol/tableTools';
import { platform } from '../../platform';
import { notifyError } from '../../state/Notifications';
import { Button, Callout } from '../../ui';

/**
 * The one action that brings up the extra advice about model access, on the screen and in the
 * copied text.
 */
const INVOKE_MODEL = 'bedrock:InvokeModel';

/** Says what went wrong, and what to ask an administrator for when a permission is missing. */
export function SearchFailure({ failure: { error, permission, awsError } }: { failure: VectorSearchFailure }) {
  return (
    <Callout tone="danger" icon role="alert">
      <p>{error}</p>
      {permission && <MissingPermission permission={permission} />}
      {awsError && (
        <details className="mt-2">
          <summary>AWS error details</summary>
          <p className="font-code text-bar">{awsError}</p>
        </details>
      )}
    </Callout>
  );
}

function MissingPermission({ permission }: { permission: NonNullable<VectorSearchFailure['permission']> }) {
  const { action, resource } = permission;
  // Stays true once a copy has worked, so the button keeps saying Copied until the component is
  // mounted again.
  const [isCopied, setCopied] = useState(false);
  const needsModel = action === INVOKE_MODEL;

  // The label changes only after the clipboard has accepted the text. If writing fails, the label
  // stays and a notification tells why.
  function copyRequest(): void {
    const request = `Please check my AWS profile's access to ${action} on ${resource}, including any explicit denies.`;
    platform.clipboard
      .writeText(needsModel ? `${request} Please also check Bedrock model access in this Region.` : request)
      .then(() => setCopied(true))
      .catch(problem => notifyError(problem, 'Nothing was copied'));
  }

  return (
    <>
      <p className="mt-1">
        Ask your AWS administrator to allow <code className="font-code text-bar">{action}</code> on {resource} for the
        selected profile. They should also check for explicit denies in your AWS policies.
      </p>
      {needsModel && (
        <p>
          Check that the model is available in this Region and your account has access. You can use Paste vector with a
          matching embedding to search without Bedrock.
        </p>
      )}
      <Button size="xs" className="mt-2" onClick={copyRequest}>
        {isCopied ? 'Copied' : 'Copy access request'}
      </Button>
    </>
  );
}

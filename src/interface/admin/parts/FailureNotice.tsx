/*
 * Shows a failed request as an alert with its message and, where they are given, its code, its AWS
 * request id and a button to try again.
 */
import type { ControlPlaneError } from '../../../shared/protocol/tableSettings';
import { Button, Callout } from '../../ui';

export interface FailureNoticeProps {
  title: string;
  error: ControlPlaneError;
  /**
   * Without it there is no button, for failures where the caller offers no second attempt.
   */
  onRetry?: () => void;
}

/** Says in the place of what failed why there is nothing to see. */
export function FailureNotice({ title, error, onRetry }: FailureNoticeProps) {
  const { message, code, requestId } = error;
  return (
    <Callout tone="danger" icon role="alert" title={title}>
      <p>{message}</p>
      {code && <code className="block font-code text-bar">{code}</code>}
      {requestId && <p className="text-bar">AWS request id: {requestId}</p>}
      {onRetry && (
        <Button size="xs" className="mt-2" onClick={onRetry}>
          Try again
        </Button>
      )}
    </Callout>
  );
}

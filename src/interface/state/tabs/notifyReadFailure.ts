import type { RequestFailure } from '../../../shared/protocol/tables';
import { failureKindOf } from '../../../shared/text/failureKind';
import type { ShowModal } from '../errorModal';
import { notifyError } from '../Notifications';

/** Says why a table could not be read. A session that ended is told once for its profile, not with every request. */
export function notifyReadFailure(
  error: RequestFailure,
  title: string,
  details: () => ShowModal,
  subject?: string,
): void {
  if (failureKindOf(error) !== 'signed-out') notifyError(error.message, title, details, subject);
}

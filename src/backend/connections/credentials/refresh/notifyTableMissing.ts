import { failureCauseOf } from '../../../../shared/text/failureKind';
import { logger } from '../../../logging/logger';
import { getCredentialHost } from './CredentialHost';

/** Has the table's region listed again when the error says that the table is gone. Gives whether it says so. */
export function notifyTableMissing(error: unknown, tablePath: string | undefined): boolean {
  if (!tablePath || failureCauseOf(error) !== 'missing') return false;
  try {
    getCredentialHost()?.onTableMissing(tablePath);
  } catch (failure) {
    logger.warn('Table-missing handler failed', tablePath, failure);
  }
  return true;
}

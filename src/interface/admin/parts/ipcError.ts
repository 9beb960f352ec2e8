import type { ControlPlaneError } from '../../../shared/protocol/tableSettings';
import { safeErrorMessage } from '../../platform/safeErrors';

/** Of a question that did not reach the backend. */
export function ipcError(failure: unknown): ControlPlaneError {
  return { kind: 'aws', code: 'IPC_FAILED', message: safeErrorMessage(failure) };
}

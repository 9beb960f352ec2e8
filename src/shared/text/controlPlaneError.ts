import type { ControlPlaneError, ControlPlaneErrorKind } from '../protocol/tableSettings';

/** The record with which actions on whole tables fail. It is thrown as it is, and travels to the page. */
export function controlPlaneError(
  kind: ControlPlaneErrorKind,
  message: string,
  extra: Partial<ControlPlaneError> = {},
): ControlPlaneError {
  return { kind, message, ...extra };
}

/** The user can put it right. */
export function validationError(message: string): ControlPlaneError {
  return controlPlaneError('validation', message);
}

import type { ControlPlaneError, ControlPlaneErrorKind } from '../../../shared/protocol/tableSettings';
import { readMember } from '../../../shared/text/causes';
import { controlPlaneError } from '../../../shared/text/controlPlaneError';
import { failureCauseOf } from '../../../shared/text/failureKind';

const KINDS: readonly unknown[] = [
  'validation',
  'unsupported',
  'access-denied',
  'not-found',
  'timeout',
  'aws',
] satisfies ControlPlaneErrorKind[];

const DENIED = /AccessDenied|Unauthorized|UnrecognizedClient/i;
const UNSUPPORTED = /UnknownOperation|Unsupported|not supported|unknown.*(?:field|parameter)/is;

/** What the page learns of a failure. Records that the settings code throws itself pass as they are. */
export function toSettingsError(failure: unknown): ControlPlaneError {
  if (isControlPlaneError(failure)) return failure;
  const text = (name: string) => {
    const value = readMember(failure, name);
    return typeof value === 'string' && value ? value : undefined;
  };
  const code = text('code') ?? text('name');
  const message = text('message') ?? String(failure);
  const statusCode = readMember(failure, 'statusCode');
  return controlPlaneError(kindOf(failure, code, message), message, {
    code,
    statusCode: typeof statusCode === 'number' ? statusCode : undefined,
    requestId: text('requestId'),
  });
}

function isControlPlaneError(failure: unknown): failure is ControlPlaneError {
  return KINDS.includes(readMember(failure, 'kind')) && Boolean(readMember(failure, 'message'));
}

function kindOf(failure: unknown, code = '', message: string): ControlPlaneErrorKind {
  // The table is no longer loaded: the user has to choose one that is.
  if (failureCauseOf(failure) === 'not-loaded') return 'validation';
  const everything = `${code} ${message}`;
  if (DENIED.test(everything)) return 'access-denied';
  if (UNSUPPORTED.test(everything)) return 'unsupported';
  return /Validation/i.test(code) ? 'validation' : 'aws';
}

import type { ControlPlaneError, ControlPlaneErrorKind } from '../../shared/protocol/tableSettings';
import { readMember } from '../../shared/text/causes';
import { failureKindOf, failureNames, withoutChosenNames } from '../../shared/text/failureKind';
import { toDataRequestError } from './dataRequestError';
import { writeOutcomeOf } from './items/writeOutcome';

/** Tried in this order, after what is known of failures in general. */
const SIGNS: readonly (readonly [ControlPlaneErrorKind, { code?: RegExp; anywhere?: RegExp }])[] = [
  ['access-denied', { anywhere: failureNames(['denied'], /Unauthorized/) }],
  [
    'unsupported',
    {
      anywhere:
        /Unknown ?Operation|Unsupported|not supported|not implemented|InvalidAction|unknown.*(?:field|parameter)/is,
    },
  ],
  ['not-found', { code: /NotFound/i }],
  // A resource in use is only busy, while these names are taken.
  ['validation', { code: /Validation|INVALID_REQUEST|(?:Table|Backup)InUse|AlreadyExists/i }],
];

/**
 * The record of a failed action on a whole table. One that was thrown as such a record passes as it is. Failures
 * without a code get the one given.
 */
export function toControlPlaneError(failure: unknown, unnamedCode?: string): ControlPlaneError {
  if (isControlPlaneError(failure)) {
    return unnamedCode
      ? { code: failure.kind === 'validation' ? 'ValidationException' : unnamedCode, ...failure }
      : failure;
  }
  const { name, message, statusCode, requestId, ...facts } = toDataRequestError(failure);
  const code = facts.code ?? (name === 'Error' ? unnamedCode : name);
  return { kind: kindOf(failure, code, message), code, message, statusCode, requestId };
}

/** The same for a change of a table. */
export function toChangeError(failure: unknown, unnamedCode?: string): ControlPlaneError {
  return withLostChange(toControlPlaneError(failure, unnamedCode), failure);
}

/** Says in the error of a change whose answer got lost that it may have been made. */
export function withLostChange<Failure extends { message: string }>(error: Failure, failure: unknown): Failure {
  if (writeOutcomeOf(failure) !== 'unknown') return error;
  return { ...error, message: `${error.message} The change may have been made all the same.` };
}

const KINDS = ['validation', 'unsupported', 'access-denied', 'not-found', 'timeout', 'aws'];

function isControlPlaneError(failure: unknown): failure is ControlPlaneError {
  return KINDS.includes(String(readMember(failure, 'kind'))) && typeof readMember(failure, 'message') === 'string';
}

function kindOf(failure: unknown, code = '', message: string): ControlPlaneErrorKind {
  const general = failureKindOf(failure);
  if (general === 'denied' || general === 'signed-out') return 'access-denied';
  if (general === 'missing') return 'not-found';
  const text = `${code} ${withoutChosenNames(message)}`;
  return SIGNS.find(([, sign]) => sign.code?.test(code) || sign.anywhere?.test(text))?.[0] ?? 'aws';
}

/*
 * Turns any thrown value into the one record that describes a failed profile load. A value that
 * already is such a record is checked and rebuilt field by field; anything else is flattened into
 * a chain of causes, classified to a code, and given its category and message from ERROR_CODES.
 * Both ways end in the same helpers for time, request and causes, so a record that is passed in
 * twice keeps its meaning.
 */
import {
  type ErrorCause,
  PROFILE_LOAD_ERROR_CATEGORIES,
  PROFILE_LOAD_ERROR_CODES,
  PROFILE_LOAD_OPERATIONS,
  type ProfileLoadErrorCode,
  type ProfileLoadErrorRecord,
  type ProfileLoadOperation,
  type RequestInfo,
} from '../../../shared/protocol/connections';
import { readMember } from '../../../shared/text/causes';
import { redactSecrets } from '../../../shared/text/redaction';
import { classifyAwsError } from './classifyAwsError';
import { ERROR_CODES } from './errorCodes';
import { requestInfoOf } from './requestInfo';
import {
  causeChainOf,
  findAlongCauseChain,
  hasStatus,
  normalizeThrownValue,
  readText,
  toFieldText,
} from './thrownValue';

export interface FailureContext {
  profile: string;
  operation: ProfileLoadOperation;
  region?: string | undefined;
  /** When it happened; by default what the error says, or now. */
  timestamp?: Date | number | string | undefined;
  request?: RequestInfo | undefined;
}

/**
 * Describes any thrown value to the user, without a secret in it. Never fails.
 * A record that was made here before keeps what it says.
 */
export function toProfileLoadError(error: unknown, context: FailureContext): ProfileLoadErrorRecord {
  // The order matters: described would classify a finished record anew and could lose its code and
  // message.
  return revalidated(error, context) ?? described(error, context);
}

function described(error: unknown, context: FailureContext): ProfileLoadErrorRecord {
  const { profile, region, operation } = context;
  const causes = causeChainOf(error);
  const code = classifyAwsError({ causes, profile, operation, region, hasStatus: hasStatus(error) });
  const { category, retryable, hint } = ERROR_CODES[code];
  // The table's retryable and hint come first; the error's own flag counts only when the category
  // is unknown and the table is silent.
  return {
    kind: 'SorvantaProfileLoadError',
    version: 1,
    category,
    code,
    retryable: retryable ?? (category === 'unknown' && readMember(error, 'retryable') === true),
    message: messageOf(code, context, toFieldText(findAlongCauseChain(error, 'keysFile'))),
    hint: hint ?? toFieldText(findAlongCauseChain(error, 'hint')),
    profile: redactSecrets(profile),
    region: redactSecrets(region) || undefined,
    operation,
    timestamp: timestampOf(error, context),
    request: requestInfoOf(error, context.request),
    cause: withChain(causes, operation),
  };
}

/** A record that came back, cleaned again; nothing when the value is none that can be trusted. */
function revalidated(value: unknown, context: FailureContext): ProfileLoadErrorRecord | undefined {
  if (readMember(value, 'kind') !== 'SorvantaProfileLoadError' || readMember(value, 'version') !== 1) return;
  // Comparing with the known lists yields one of the program's own constants; an unknown code or
  // category makes the whole value count as an ordinary thrown one.
  const code = PROFILE_LOAD_ERROR_CODES.find(known => known === readMember(value, 'code'));
  const category = PROFILE_LOAD_ERROR_CATEGORIES.find(known => known === readMember(value, 'category'));
  if (!code || !category) return;
  const operation =
    PROFILE_LOAD_OPERATIONS.find(known => known === readMember(value, 'operation')) ?? context.operation;
  const cause = readMember(value, 'cause');
  const chain = readMember(cause, 'chain');
  // One cause and at most five links are taken; a chain that is no array is ignored.
  const causes = [cause, ...(Array.isArray(chain) ? chain.slice(0, 5) : [])].map(normalizeThrownValue);
  return {
    kind: 'SorvantaProfileLoadError',
    version: 1,
    category,
    code,
    retryable: readMember(value, 'retryable') === true,
    message: readText(value, 'message') ?? messageOf(code, context),
    hint: readText(value, 'hint') ?? ERROR_CODES[code].hint,
    profile: readText(value, 'profile') ?? redactSecrets(context.profile),
    region: readText(value, 'region') ?? (redactSecrets(context.region) || undefined),
    operation,
    timestamp: timestampOf(value, context),
    request: requestInfoOf(value, context.request),
    cause: withChain(causes, operation),
  };
}

function messageOf(code: ProfileLoadErrorCode, { profile, region }: FailureContext, keysFile?: string): string {
  return ERROR_CODES[code].message({
    profile: redactSecrets(profile) || 'unknown profile',
    region: redactSecrets(region) || undefined,
    keysFile,
  });
}

function withChain(causes: ErrorCause[], operation: ProfileLoadOperation): ProfileLoadErrorRecord['cause'] {
  // For a credential process the messages are replaced in the whole chain, since a nested cause
  // can repeat the output.
  const shown = operation === 'credential-process' ? causes.map(withoutCommandOutput) : causes;
  // With no causes at all, undefined is normalized instead, so the record still gets a first
  // cause.
  const [first = normalizeThrownValue(undefined), ...chain] = shown;
  return chain.length > 0 ? { ...first, chain } : first;
}

/** What the user's own command prints may be the very secret it was run for. */
function withoutCommandOutput({ name, code, errno, syscall }: ErrorCause): ErrorCause {
  const message = `credential_process failed${code ? ` with error code ${code}` : ''}; command output omitted`;
  return { name, message, code, errno, syscall };
}

/** ISO text of the time that is known, or of now. */
function timestampOf(error: unknown, { timestamp }: FailureContext): string {
  // The caller's time wins, then time, then timestamp along the causes. Since ?? skips only null
  // and undefined, a time of 0 counts as known.
  const known = timestamp ?? findAlongCauseChain(error, 'time') ?? findAlongCauseChain(error, 'timestamp');
  const isTime = known instanceof Date || typeof known === 'number' || typeof known === 'string';
  const time = isTime ? new Date(known) : new Date();
  // An unparsable text gives an invalid date, and toISOString would throw a RangeError on it, so
  // the present time is used.
  return (Number.isNaN(time.getTime()) ? new Date() : time).toISOString();
}

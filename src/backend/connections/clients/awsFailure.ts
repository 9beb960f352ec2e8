import { isServerError, isThrottlingError, isTransientError } from '@smithy/core/retry';
import type { MiddlewareStack, SdkError } from '@smithy/types';
import { isExpiredCredentialsError } from '../credentials/refresh/isExpiredCredentialsError';
import { ExplainedError } from '../errors/ExplainedError';
import type { ManagedCredentials } from '../ManagedCredentials';

/**
 * How every failed call of an AWS client looks, whatever went wrong. `code` is the name that AWS gives the failure,
 * or "NetworkingError" or "TimeoutError" when no complete answer came; then `errno` says why and `cause` is the
 * original. An aborted call keeps its "AbortError", and credentials that cannot be had keep their own error.
 */
export interface AwsFailure extends Error {
  code?: string;
  /** Only when the service answered. */
  statusCode?: number;
  requestId?: string;
  extendedRequestId?: string;
  attempts?: number;
  retryable?: boolean;
  time?: Date;
  errno?: string;
  syscall?: string;
  hostname?: string;
  /** Where the user can put new keys in the place of those that AWS refused. */
  keysFile?: string | undefined;
}

/** An error with what Node and the SDK put on it. */
export type RawError = SdkError & { code?: string; syscall?: string; hostname?: string };

export function isRawError(error: unknown): error is RawError {
  return error instanceof Error;
}

/** Gives the errors of a client over these credentials their fields: the outermost of its middlewares. */
export function awsFailureFields(credentials: ManagedCredentials | undefined) {
  return {
    applyToStack<Input extends object, Output extends object>(stack: MiddlewareStack<Input, Output>): void {
      stack.add(
        next => async request => {
          try {
            return await next(request);
          } catch (error) {
            if (!isRawError(error)) throw error;
            const failure = toAwsFailure(error);
            if (isExpiredCredentialsError(failure)) failure.keysFile = credentials?.keysFile;
            throw failure;
          }
        },
        { name: 'awsFailureFields', step: 'initialize', priority: 'high' },
      );
    },
  };
}

function toAwsFailure(error: RawError): AwsFailure {
  const { httpStatusCode, requestId, extendedRequestId, attempts } = error.$metadata ?? {};
  const failure: AwsFailure = isCutOff(error) ? toNetworkFailure(error) : error;
  if (attempts !== undefined) failure.attempts = attempts;
  if (failure !== error || httpStatusCode === undefined) return failure;
  return Object.assign(failure, {
    // So the SDK calls a refusal without a text, of which the name says more.
    message: error.message === 'UnknownError' ? error.name : error.message.replace(SDK_HINT, ''),
    code: error.name,
    statusCode: httpStatusCode,
    ...(requestId !== undefined && { requestId }),
    ...(extendedRequestId !== undefined && { extendedRequestId }),
    retryable: isThrottlingError(error) || isTransientError(error) || isServerError(error),
    time: new Date(),
  });
}

/** Advice for programmers that the SDK appends to the message when it cannot read an answer. */
const SDK_HINT = /\s*Deserialization error: to see the raw response.*$/s;

/** Whether the connection ended while the answer was read. The error then has a status, but no service sent it. */
function isCutOff(error: RawError): boolean {
  return (
    error.$metadata?.httpStatusCode !== undefined && (error.code === 'ECONNRESET' || error.name === 'TimeoutError')
  );
}

/** The failure of a request that got no answer, or only a part of one. */
export function toNetworkFailure(error: RawError, hostname = error.hostname): AwsFailure {
  // The SDK also calls a connection that the other side closed a time-out.
  if (error.code === 'ECONNRESET' || error.code === 'EPIPE') error.name = 'Error';
  const name = error.name === 'TimeoutError' ? 'TimeoutError' : 'NetworkingError';
  return Object.assign(new Error(networkMessage(error, hostname), { cause: error }), {
    name,
    code: name,
    ...(error.code !== undefined && { errno: error.code }),
    ...(error.syscall !== undefined && { syscall: error.syscall }),
    ...(hostname !== undefined && { hostname }),
    retryable: true,
    time: new Date(),
  });
}

function networkMessage({ name, code, message }: RawError, hostname: string | undefined): string {
  if (name === 'TimeoutError') return `The connection to ${hostname ?? 'AWS'} timed out.`;
  const isCut = code === 'ECONNRESET' || code === 'EPIPE' || code === 'ERR_STREAM_PREMATURE_CLOSE';
  return isCut ? `The connection${hostname ? ` to ${hostname}` : ''} broke off.` : message.replace(SDK_HINT, '');
}

/** The failure of a request that something else than the service has answered. */
export function webPageFailure(hostname: string, httpStatusCode: number): Error {
  const message = `The server at ${hostname} answered with a web page instead of data (HTTP ${httpStatusCode}). A proxy may stand in between.`;
  return Object.assign(new ExplainedError(message), { name: 'WebPageError', $metadata: { httpStatusCode } });
}

/*
 * Turns a failed endpoint test into an error code and a sentence for the user.
 * classifyEndpointFailure gathers clues from the error, its chain of causes and the answer, if
 * there was one, and the first entry of RULES that fits decides. The rules go from connection and
 * TLS trouble through refused keys to the status of the answer, so their order is part of the
 * logic.
 */
import type { EndpointTestErrorCode, EndpointTestFailure } from '../../../shared/protocol/connections';
import { type FailureCause, failureCauseOf } from '../../../shared/text/failureKind';
import { causeChainOf } from '../errors/thrownValue';
import { CERTIFICATE_REFUSED } from '../errors/tlsFailures';

export interface EndpointFailure {
  /** What was thrown, if anything was. */
  error: unknown;
  /**
   * Set by the caller, and enough on its own for the timeout rule, whatever the error says.
   */
  hasTimedOut: boolean;
  /** Only when the endpoint answered. */
  status?: number | undefined;
  contentType?: string | undefined;
}

interface Clues extends EndpointFailure {
  cause: FailureCause;
  /** The codes of the failure and of what caused it. */
  codes: string[];
  /** Codes and messages together. */
  text: string;
}

interface Rule {
  errorCode: EndpointTestErrorCode;
  /**
   * A function only where the sentence needs a clue, such as the status.
   */
  message: string | ((clues: Clues) => string);
  applies(clues: Clues): boolean;
}

/** The first rule that fits decides. */
const RULES: readonly Rule[] = [
  {
    errorCode: 'timeout',
    message: 'The endpoint did not respond before the connection test timed out.',
    applies: ({ hasTimedOut, cause }) => hasTimedOut || cause === 'timeout',
  },
  {
    errorCode: 'connection-refused',
    message: 'Connection refused. Check that the local service is running and the port is correct.',
    // Searches codes and messages of the whole chain, so a refusal wrapped in another error is
    // found too.
    applies: ({ text }) => /ECONNREFUSED/i.test(text),
  },
  {
    errorCode: 'tls-certificate',
    message: 'TLS certificate validation failed. Check the hostname, certificate, and custom CA settings.',
    applies: ({ text }) => CERTIFICATE_REFUSED.test(text),
  },
  {
    errorCode: 'tls-protocol',
    message: 'The endpoint rejected the selected HTTP/HTTPS protocol. Check the URL scheme and TLS settings.',
    applies: ({ text }) => /EPROTO|ERR_SSL_WRONG_VERSION_NUMBER/.test(text),
  },
  {
    errorCode: 'tls-protocol',
    message:
      'The connection to the endpoint broke off. Try again. If it always does, the endpoint may speak the other of HTTP and HTTPS: check the URL scheme and TLS settings.',
    // Shares its code with the rule above but has a softer text, since a broken connection may
    // also be a passing fault.
    applies: ({ text }) => /ECONNRESET/.test(text),
  },
  {
    errorCode: 'auth-signature',
    message:
      'The endpoint rejected the DynamoDB request signature. Check its region and local access-key configuration.',
    // KEYS_REFUSED is declared further down. That works because the rules run only after the
    // module has loaded.
    applies: ({ cause }) => KEYS_REFUSED.has(cause),
  },
  {
    errorCode: 'wrong-service',
    message: 'The port is open, but it did not return a DynamoDB-compatible response.',
    // A missing content type proves nothing and is passed over. text/html fits, while
    // application/x-amz-json-1.0 does not.
    applies: ({ codes, contentType }) =>
      codes.includes('WebPageError') || (Boolean(contentType) && !/json/i.test(contentType ?? '')),
  },
  {
    errorCode: 'wrong-service',
    message: 'The port is open, but the service does not support the DynamoDB ListTables API.',
    // Without an answer the status counts as 0, which is not in the list.
    applies: ({ status = 0 }) => [404, 405, 501].includes(status),
  },
  {
    errorCode: 'malformed-response',
    message: 'The endpoint returned malformed or incomplete DynamoDB data.',
    // A success status with a failure means that the answer could not be used. A web page sent
    // with status 200 was already caught above as the wrong service.
    applies: ({ codes, status = 0 }) =>
      codes.some(code => /^(SyntaxError|SerializationException)$/.test(code)) || (status >= 200 && status < 300),
  },
  {
    errorCode: 'wrong-service',
    message: ({ status }) => `The endpoint returned HTTP ${status} instead of a compatible DynamoDB response.`,
    // Takes any answer that is left, for instance a 500, so the message has a status to show.
    applies: ({ status }) => status !== undefined,
  },
  {
    errorCode: 'network-error',
    message: 'Could not reach the endpoint. Check its hostname, port, protocol, and container networking.',
    // Fits everything, so the search below finds a rule. It is reached only if no status was
    // given.
    applies: () => true,
  },
];

/**
 * Causes that mean the endpoint answered but refused the keys or the signature.
 */
const KEYS_REFUSED: ReadonlySet<FailureCause> = new Set([
  'unknown-keys',
  'expired-session',
  'wrong-signature',
  'denied',
]);

/** Says what to check, in fixed sentences: the failure's own text may hold addresses and certificates. */
export function classifyEndpointFailure(failure: EndpointFailure): Pick<EndpointTestFailure, 'errorCode' | 'message'> {
  const causes = causeChainOf(failure.error);
  // Missing codes become empty strings, which match none of the rules' patterns.
  const codes = causes.flatMap(({ code = '', errno = '' }) => [code, errno]);
  const cause = failureCauseOf(failure.error);
  // The text joins codes and messages because some errors name their cause only in the message. It
  // is used for matching and is not returned.
  const clues = { ...failure, cause, codes, text: [...codes, ...causes.map(({ message }) => message)].join(' ') };
  const { errorCode, message } = RULES.find(({ applies }) => applies(clues))!;
  return { errorCode, message: typeof message === 'string' ? message : message(clues) };
}

import type { EndpointTestErrorCode, EndpointTestFailure } from '../../../shared/protocol/connections';
import { causeChainOf } from '../errors/thrownValue';

export interface EndpointFailure {
  /** What was thrown, if anything was. */
  error: unknown;
  hasTimedOut: boolean;
  /** Only when the endpoint answered. */
  status?: number | undefined;
  contentType?: string | undefined;
}

interface Clues extends EndpointFailure {
  /** The codes of the failure and of what caused it. */
  codes: string[];
  /** Codes and messages together. */
  text: string;
}

interface Rule {
  errorCode: EndpointTestErrorCode;
  message: string | ((clues: Clues) => string);
  applies(clues: Clues): boolean;
}

const TLS_CERTIFICATE =
  /CERT_HAS_EXPIRED|DEPTH_ZERO_SELF_SIGNED_CERT|ERR_TLS_CERT_ALTNAME_INVALID|SELF_SIGNED_CERT_IN_CHAIN|UNABLE_TO_GET_ISSUER_CERT_LOCALLY|UNABLE_TO_VERIFY_LEAF_SIGNATURE|self[- ]signed certificate|certificate has expired|unable to verify|unable to get local issuer|hostname.*does not match/is;

/** The first rule that fits decides. */
const RULES: readonly Rule[] = [
  {
    errorCode: 'timeout',
    message: 'The endpoint did not respond before the connection test timed out.',
    applies: ({ hasTimedOut, codes }) =>
      hasTimedOut || codes.some(code => /^(TimeoutError|RequestTimeout)$/.test(code)),
  },
  {
    errorCode: 'connection-refused',
    message: 'Connection refused. Check that the local service is running and the port is correct.',
    applies: ({ text }) => /ECONNREFUSED/i.test(text),
  },
  {
    errorCode: 'tls-certificate',
    message: 'TLS certificate validation failed. Check the hostname, certificate, and custom CA settings.',
    applies: ({ text }) => TLS_CERTIFICATE.test(text),
  },
  {
    errorCode: 'tls-protocol',
    message: 'The endpoint rejected the selected HTTP/HTTPS protocol. Check the URL scheme and TLS settings.',
    applies: ({ text }) => /ECONNRESET|EPROTO|ERR_SSL_WRONG_VERSION_NUMBER/.test(text),
  },
  {
    errorCode: 'auth-signature',
    message:
      'The endpoint rejected the DynamoDB request signature. Check its region and local access-key configuration.',
    applies: ({ codes }) => codes.some(code => SIGNATURE_CODES.has(code)),
  },
  {
    errorCode: 'wrong-service',
    message: 'The port is open, but it did not return a DynamoDB-compatible response.',
    applies: ({ contentType }) => Boolean(contentType) && !/json/i.test(contentType ?? ''),
  },
  {
    errorCode: 'wrong-service',
    message: 'The port is open, but the service does not support the DynamoDB ListTables API.',
    applies: ({ status = 0 }) => [404, 405, 501].includes(status),
  },
  {
    errorCode: 'malformed-response',
    message: 'The endpoint returned malformed or incomplete DynamoDB data.',
    applies: ({ codes, status = 0 }) =>
      codes.some(code => /^(SyntaxError|SerializationException)$/.test(code)) || (status >= 200 && status < 300),
  },
  {
    errorCode: 'wrong-service',
    message: ({ status }) => `The endpoint returned HTTP ${status} instead of a compatible DynamoDB response.`,
    applies: ({ status }) => status !== undefined,
  },
  {
    errorCode: 'network-error',
    message: 'Could not reach the endpoint. Check its hostname, port, protocol, and container networking.',
    applies: () => true,
  },
];

const SIGNATURE_CODES = new Set([
  'AccessDeniedException',
  'IncompleteSignatureException',
  'InvalidClientTokenId',
  'InvalidSignatureException',
  'MissingAuthenticationToken',
  'UnrecognizedClientException',
]);

/** Says what to check, in fixed sentences: the failure's own text may hold addresses and certificates. */
export function classifyEndpointFailure(failure: EndpointFailure): Pick<EndpointTestFailure, 'errorCode' | 'message'> {
  const causes = causeChainOf(failure.error);
  const codes = causes.flatMap(({ code = '', errno = '' }) => [code, errno]);
  const clues = { ...failure, codes, text: [...codes, ...causes.map(({ message }) => message)].join(' ') };
  const { errorCode, message } = RULES.find(({ applies }) => applies(clues))!;
  return { errorCode, message: typeof message === 'string' ? message : message(clues) };
}

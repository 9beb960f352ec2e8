/*
 * Recognises failures of the TLS connection itself and turns them into profile load records that
 * tell the user how to configure a certificate bundle. Both record builders first let
 * toProfileLoadError describe the error, so profile, cause and time are filled in as for other
 * failures. asTlsError then replaces the classification and the wording, whatever code was found
 * before.
 */
import type { ProfileLoadErrorRecord, ProfileLoadOperation } from '../../../shared/protocol/connections';
import type { CaSource } from '../httpsTrust';
import { causeChainOf, hasStatus, isObject, readText } from './thrownValue';
import { TLS_FAILED } from './tlsFailures';
import { toProfileLoadError } from './toProfileLoadError';

export interface TlsFailureContext {
  profile: string;
  /** "validate-profile" by default. */
  operation?: ProfileLoadOperation;
  region?: string | undefined;
}

const CA_BUNDLE_HINT =
  "Configure CA bundle: point Sorvanta at your organisation's certificate bundle (Settings > General > Custom HTTPS Certificates, AWS_CA_BUNDLE or NODE_EXTRA_CA_CERTS, or ca_bundle in the AWS profile), or as a last resort enable Settings > General > Allow untrusted HTTPS certificates.";

/** Whether no trusted connection could be made. What a service answered is never that, whatever words it uses. */
export function isTlsError(error: unknown): boolean {
  // A status shows that a service answered, so the connection was made. Without this check a
  // ValidationException with status 400 and the message "No attribute certificate" would match the
  // pattern.
  if (!isObject(error) || hasStatus(error)) return false;
  return causeChainOf(error).some(({ name, code, message }) => TLS_FAILED.test(`${name} ${code} ${message}`));
}

export function tlsRejectedError(
  error: unknown,
  { unreadableSources = [], ...context }: TlsFailureContext & { unreadableSources?: readonly CaSource[] | undefined },
): ProfileLoadErrorRecord {
  const record = toProfileLoadError(error, { operation: 'validate-profile', ...context });
  const unreadable = unreadableSources.map(source => `${source.path} (${caSourceLabel(source)})`).join(', ');
  // An empty list joins to an empty string, which && passes on, so the message then ends without
  // this sentence.
  const suffix = unreadable && ` The configured CA bundle file(s) could not be read: ${unreadable}.`;
  const message = `AWS rejected the TLS connection for profile ${record.profile}: ${record.cause.message}.${suffix}`;
  return asTlsError(record, message);
}

/** For a profile whose own certificates are missing: it fails before anything is sent. */
export function caBundleUnreadableError(
  source: CaSource,
  readError: unknown,
  context: TlsFailureContext,
): ProfileLoadErrorRecord {
  const code = readText(readError, 'code');
  const message = `The CA bundle file ${source.path} configured by ${caSourceLabel(source)} could not be read${code ? ` (${code})` : ''}. TLS connections to AWS cannot be verified with it.`;
  // The read error is kept as the cause, so it stays in the cause chain of the record.
  const error = Object.assign(new Error(message, { cause: readError }), {
    name: 'CaBundleUnreadableError',
    code: 'CA_BUNDLE_UNREADABLE',
  });
  return asTlsError(toProfileLoadError(error, { operation: 'validate-profile', ...context }), message);
}

function asTlsError(record: ProfileLoadErrorRecord, message: string): ProfileLoadErrorRecord {
  return { ...record, category: 'network', code: 'AWS_TLS_ERROR', retryable: false, message, hint: CA_BUNDLE_HINT };
}

/**
 * Origins other than profile and settings are shown by their own name.
 */
function caSourceLabel({ origin, profileName = '(unknown)' }: CaSource): string {
  if (origin === 'profile') return `ca_bundle of AWS profile ${profileName}`;
  return origin === 'settings' ? 'Sorvanta settings (Custom HTTPS Certificates)' : origin;
}

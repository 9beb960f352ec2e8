/*
 * Turns whatever was thrown while reading a table into the error that the page gets. Profile load
 * failures and TLS failures are told apart first and get the profile and region from the table's
 * path. Everything else becomes a general data request error.
 */
import type { RequestFailure } from '../../../shared/protocol/tables';
import { readMember } from '../../../shared/text/causes';
import { parseTablePath } from '../../../shared/text/tablePath';
import { AuthRequiredError } from '../../connections/credentials/refresh/AuthRequiredError';
import { getCredentialHost } from '../../connections/credentials/refresh/CredentialHost';
import { isTlsError, tlsRejectedError } from '../../connections/errors/tlsErrors';
import { toProfileLoadError } from '../../connections/errors/toProfileLoadError';
import { toDataRequestError } from '../dataRequestError';

/** Why a table could not be read, as the page shows it. */
export function toFetchError(failure: unknown, tablePath: string): RequestFailure {
  const { profileName: profile, region } = parseTablePath(tablePath);
  const context = { profile, region, operation: 'load-region' } as const;
  if (readMember(failure, 'kind') === 'SorvantaProfileLoadError') {
    return toProfileLoadError(failure, context);
  }
  if (isTlsError(failure)) {
    return tlsRejectedError(failure, { ...context, unreadableSources: getCredentialHost()?.getUnreadableCaSources() });
  }
  const error = toDataRequestError(failure);
  // Only a failed sign-in carries more: its own profile name, method, MFA serial and cause are
  // laid over the general error, replacing members of the same name.
  if (!(failure instanceof AuthRequiredError)) return error;
  const { profileName, method, mfaSerial, cause } = failure;
  return { ...error, profileName, method, mfaSerial, cause };
}

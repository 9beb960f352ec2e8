/*
 * Starts a DynamoDB import from S3 and reports on one of two channels whether AWS accepted it.
 * Credentials are renewed first, then the parameters are validated and completed with the bucket
 * owner, and only then is the import submitted. A failure of the submission itself is wrapped in
 * an error class of its own, because only there can the import be running although an error came
 * back.
 */
import type { Listener, SendFunction } from '../../../../shared/protocol/messaging';
import type { ImportTableDescription } from '../../../../shared/protocol/transfer';
import { readMember } from '../../../../shared/text/causes';
import { isAwsAccountId } from '../../../../shared/text/s3Objects';
import { stsClient } from '../../../connections/awsClients';
import { refreshCredentialsWithTimeout } from '../../../connections/refreshCredentialsWithTimeout';
import type { AwsProfile } from '../../../connections/types';
import { ensureRegion } from '../../../tables/create/addTableToProfile';
import { serveRequest } from '../../../tables/requests/serveRequest';
import { findProfile, type ProfileFinder } from '../findProfile';
import { JOB_TIMEOUTS, jobClient } from '../jobClient';
import { jobErrorText } from '../jobErrorText';
import { validateImportTableRequest } from './validateImportTableRequest';

/** Has DynamoDB create a table from objects in S3. Comes back when it has accepted that. */
export function handleImportTableRequest(send: SendFunction, store: ProfileFinder): Listener<'IMPORT_TABLE_REQUEST'> {
  const serve = serveRequest('IMPORT_TABLE_REQUEST', {
    accepts: { requestId: 'text', tablePath: 'text', profile: 'text', region: 'text', params: 'record' },
    echo: ({ requestId, tablePath }) => ({ requestId, tablePath }),
    run: async ({ profile: profileName, region, params, requestId }) => {
      const profile = findProfile(store, profileName);
      await refreshCredentialsWithTimeout(profile.credentials);
      const input = validateImportTableRequest(params, requestId);
      // STS is asked only when the request names no owner. The owner is then the account of the
      // profile's own credentials.
      input.S3BucketSource.S3BucketOwner ??= await ownAccount(profile, region);
      const { ImportTableDescription: description } = await jobClient(profile, region)
        .importTable(input as never)
        .catch(cause => {
          // Marks the failure as one of the submission. A timeout in an earlier step, such as the
          // STS call, stays unwrapped and so does not bring the warning that the import may be
          // running.
          throw new ImportSubmitError('The import was not accepted', { cause });
        });
      // Otherwise the job would be missing in the list of a profile that has not used the region so far.
      ensureRegion(profile, region);
      return { description: description as ImportTableDescription | undefined };
    },
    fail: failure => ({
      error:
        failure instanceof ImportSubmitError
          ? importSubmitErrorText(failure.cause)
          : jobErrorText(failure, 'Failed to start the DynamoDB import from S3.'),
    }),
  });
  return async (event, request) => {
    const answer = await serve(event, request);
    // The presence of the member decides, not its value, so the result of a successful run must
    // not have a member named "error".
    if ('error' in answer) send('IMPORT_TABLE_ERROR', answer);
    else send('IMPORT_TABLE_SUCCESS', answer);
  };
}

async function ownAccount({ name: profile, credentials }: AwsProfile, region: string): Promise<string> {
  const { Account = '' } = await stsClient({ profile, credentials, region, ...JOB_TIMEOUTS }).getCallerIdentity({});
  // A missing account has become an empty text, so it is refused here as well instead of being
  // sent as the owner.
  if (!isAwsAccountId(Account)) {
    throw new Error('AWS STS did not return a valid account ID for the S3 bucket owner.');
  }
  return Account;
}

/** The call itself failed; the cause is the failure of AWS. */
class ImportSubmitError extends Error {}

/**
 * Error codes after which the request may have reached AWS although no answer came back.
 */
const LOST_ANSWERS = ['NetworkingError', 'RequestTimeout', 'RequestTimeoutException', 'TimeoutError'];

/** Also says so when AWS may have begun the import all the same. */
function importSubmitErrorText(failure: unknown): string {
  const text = jobErrorText(failure, 'Failed while submitting the DynamoDB import from S3.');
  // One sign is enough: the failure is marked as retryable, its code is listed, or its message
  // speaks of a timeout. "RequestTimeout" gets the warning; a plain "ValidationException" keeps
  // only its own text.
  const isLost =
    readMember(failure, 'retryable') === true ||
    LOST_ANSWERS.includes(String(readMember(failure, 'code'))) ||
    /timed?\s*out/i.test(String(readMember(failure, 'message')));
  if (!isLost) return text;
  return `${text} AWS may still have accepted the idempotent request; refresh import history before retrying.`;
}

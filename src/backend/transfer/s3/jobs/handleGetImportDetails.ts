/*
 * Answers a request for the state of one import with what DynamoDB says about it, and with whether
 * asking again is worthwhile. The request passes through the shared request wrapper, and success
 * and failure leave on the same channel.
 */
import type { Listener, SendFunction } from '../../../../shared/protocol/messaging';
import type { ImportTableDescription } from '../../../../shared/protocol/transfer';
import { refreshCredentialsWithTimeout } from '../../../connections/refreshCredentialsWithTimeout';
import { serveRequest } from '../../../tables/requests/serveRequest';
import { findProfile, type ProfileFinder } from '../findProfile';
import { jobClient } from '../jobClient';
import { jobErrorText } from '../jobErrorText';

const IMPORT_ARN = /^arn:[^:]+:dynamodb:([^:]+):\d{12}:table\/[^/]+\/import\/[^/]+$/;

/** Reads how an import from S3 is doing. */
export function handleGetImportDetails(send: SendFunction, store: ProfileFinder): Listener<'GET_IMPORT_DETAILS'> {
  const serve = serveRequest('GET_IMPORT_DETAILS', {
    accepts: { requestId: 'text', importArn: 'text', profile: 'text' },
    echo: ({ requestId, importArn }) => ({ requestId, importArn }),
    run: async ({ profile: profileName, importArn }) => {
      const profile = findProfile(store, profileName);
      // The Region comes from the ARN, not from the profile. An ARN of another service, such as
      // "arn:aws:s3:::bucket", does not match and leaves it undefined.
      const [, region] = IMPORT_ARN.exec(importArn) ?? [];
      if (!region) throw new Error('The DynamoDB import ARN is invalid.');
      await refreshCredentialsWithTimeout(profile.credentials);
      const { $metadata: _, ...answer } = await jobClient(profile, region).describeImport({ ImportArn: importArn });
      const status = answer.ImportTableDescription?.ImportStatus;
      // Terminal is whatever is not known to be under way, so an answer without a status ends the
      // polling as well.
      return {
        data: answer as { ImportTableDescription?: ImportTableDescription },
        isTerminal: status !== 'IN_PROGRESS' && status !== 'CANCELLING',
      };
    },
    fail: failure => ({ error: jobErrorText(failure, 'Failed to load import details.'), isTerminal: true }),
  });
  return async (event, request) => send('IMPORT_DETAILS_RESULT', await serve(event, request));
}

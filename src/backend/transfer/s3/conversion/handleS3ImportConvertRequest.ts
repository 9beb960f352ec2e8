/*
 * Answers a request to inspect or convert S3 objects with one summary, also when the run fails or
 * is cancelled. The handler creates the summary first and passes it down, and the run works on
 * that same object, so what was recorded before a failure still reaches the caller. Progress goes
 * out separately through the send function. Both returned functions share one registry of running
 * requests, through which a cancellation finds the run that it is meant for.
 */
import type { Handler, Listener, SendFunction } from '../../../../shared/protocol/messaging';
import type { S3ConversionRequest, S3ConversionSummary } from '../../../../shared/protocol/transfer';
import { s3Client } from '../../../connections/awsClients';
import { withCredentialRefresh } from '../../../connections/credentials/refresh/runWithCredentialRefresh';
import { refreshCredentialsWithTimeout } from '../../../connections/refreshCredentialsWithTimeout';
import { logger } from '../../../logging/logger';
import { cancelOn, RunningRequests } from '../../../tables/requests/RunningRequests';
import { findProfile, type ProfileFinder } from '../findProfile';
import { jobErrorText } from '../jobErrorText';
import { ConversionReport } from './ConversionReport';
import { convertedPrefixOf } from './convertedKeys';
import { S3Conversion } from './S3Conversion';
import { validateConversionRequest } from './validateConversionRequest';

export interface S3ConversionHandlers {
  handler: Handler<'S3_IMPORT_CONVERT_REQUEST'>;
  cancel: Listener<'S3_IMPORT_CONVERT_CANCEL'>;
}

/** Looks at objects in S3, or converts them so that DynamoDB can import them. Every outcome is a summary. */
export function handleS3ImportConvertRequest(
  send: SendFunction,
  store: ProfileFinder,
  running = new RunningRequests(),
): S3ConversionHandlers {
  async function convert(received: S3ConversionRequest, summary: S3ConversionSummary): Promise<void> {
    const request = validateConversionRequest(received);
    const { requestId, bucket, prefix, dryRun, region } = request;
    // Nothing is awaited between this check and the registration below, so two requests with one
    // ID cannot both pass it.
    if (running.isRunning(requestId)) throw new Error('A conversion with this request ID is already running.');
    await running.run({ requestId }, async signal => {
      // Until here the summary holds the texts as received. A prefix of " in/ " is now replaced by
      // "in/", and its converted prefix becomes "in-converted/".
      Object.assign(summary, { bucket, prefix, dryRun, convertedPrefix: convertedPrefixOf(prefix) });
      const report = new ConversionReport(summary, progress => send('S3_IMPORT_CONVERT_PROGRESS', progress));
      try {
        const profile = findProfile(store, request.profile);
        await refreshCredentialsWithTimeout(profile.credentials);
        const { name, credentials } = profile;
        const client = await s3Client({
          profile: name,
          credentials,
          region,
          connectTimeoutMs: 5_000,
          timeoutMs: 120_000,
        });
        await new S3Conversion(withCredentialRefresh(client, profile), request, report, signal).run();
      } catch (failure) {
        // The signal decides, not the kind of failure: whatever is thrown after a cancellation
        // counts as its result. Other failures go on to the handler, which words them for the
        // user.
        if (!signal.aborted) throw failure;
        logger.info('S3 import conversion cancelled', requestId);
        summary.cancelled = true;
        summary.error = dryRun
          ? 'Format check cancelled.'
          : 'Conversion cancelled. Objects already written under the converted prefix were left in place.';
      }
    });
  }

  return {
    cancel: cancelOn('S3_IMPORT_CONVERT_CANCEL', running),
    handler: async (_event, request) => {
      const summary = emptySummary(request);
      try {
        await convert(request, summary);
      } catch (failure) {
        logger.error('S3 import conversion failed', failure);
        summary.error = jobErrorText(failure, 'Failed to convert the S3 objects.');
      }
      return summary;
    },
  };
}

/**
 * Runs before validation and outside the handler's try block, so it has to cope with a missing
 * request and with members of the wrong type.
 */
function emptySummary(received: Partial<S3ConversionRequest> | undefined): S3ConversionSummary {
  const textOf = (value: unknown) => (typeof value === 'string' ? value : '');
  return {
    requestId: textOf(received?.requestId),
    dryRun: received?.dryRun !== false,
    bucket: textOf(received?.bucket),
    prefix: textOf(received?.prefix),
    convertedPrefix: convertedPrefixOf(textOf(received?.prefix)),
    detectedFormat: 'unknown',
    objects: [],
    truncated: false,
    itemsInspected: 0,
    itemsConverted: 0,
    itemsFailed: 0,
    problems: [],
  };
}

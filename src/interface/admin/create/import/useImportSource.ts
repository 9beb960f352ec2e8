/*
 * Holds the S3 source of a new table's items and runs the two backend jobs on it: a dry run that
 * detects the format, and the conversion that may precede an import. Both go through inspect,
 * which marks its request as the current one of its kind, so that late answers and progress of
 * replaced requests are dropped. A successful check sets the source's format and conversion flag,
 * and prepare later reads them to decide whether to convert or to pass the source on as it is.
 */
import { useRef, useState } from 'react';
import type { ImportTableParams, S3ConversionSummary } from '../../../../shared/protocol/transfer';
import { platform } from '../../../platform';
import { safeErrorMessage } from '../../../platform/safeErrors';
import { newRequestId } from '../../../utils/newRequestId';
import { useDraft } from '../../../utils/useDraft';
import { useIpcListener } from '../../../utils/useIpcListener';
import { convertedAddress, describeConversion, describeProgress, needsConversion } from './conversionTexts';
import { type ImportSource, importParamsOf, NO_SOURCE, resolveSource } from './importSource';

/**
 * Has no 'checking' status, so the draft cannot hold a check that nobody is running any more. The
 * running state is kept apart in isChecking.
 */
type LastCheck =
  { status: 'idle' } | { status: 'done'; result?: S3ConversionSummary | undefined; error?: string | undefined };
export type FormatCheck = LastCheck | { status: 'checking' };

export interface SourceOfImport {
  source: ImportSource;
  change: (changes: Partial<ImportSource>) => void;
  check: FormatCheck;
  /** What the backend is doing with the objects, or has done. */
  progressText: string;
  checkS3Format: () => Promise<void>;
  /**
   * Converts the objects where that is wanted, and gives what ImportTable is sent beside the table. Fails with a
   * sentence for the user; then nothing may be imported.
   */
  prepare: () => Promise<Omit<ImportTableParams, 'TableCreationParameters'>>;
}

/** The objects in S3 that a new table is filled from. */
export function useImportSource(
  place: { profile: string; region: string },
  draftId: string,
): SourceOfImport & { forget: () => void } {
  const [source, setSource, forgetSource] = useDraft(draftId, () => NO_SOURCE);
  // Whether the objects are converted stands beside what was found in them.
  const [lastCheck, setLastCheck, forgetCheck] = useDraft<LastCheck>(`${draftId} check`, () => ({ status: 'idle' }));
  const [isChecking, setChecking] = useState(false);
  const [progressText, setProgressText] = useState('');
  // Refs rather than state, because a request that is still awaited must see the newest id, not
  // the one from the render that started it.
  const checkId = useRef<string>(undefined);
  const conversionId = useRef<string>(undefined);

  useIpcListener('S3_IMPORT_CONVERT_PROGRESS', progress => {
    const { requestId } = progress;
    // Progress is shown for the current check or conversion; once inspect has cleared the id, late
    // messages no longer match.
    if (requestId === checkId.current || requestId === conversionId.current)
      setProgressText(describeProgress(progress));
  });

  function setCheck(check: LastCheck): void {
    setChecking(false);
    setLastCheck(check);
  }

  function change(changes: Partial<ImportSource>): void {
    const isOtherPlace = changes.url !== undefined;
    // The reset is spread last, so a new URL turns conversion off even if the same change asks for
    // it: the old finding says nothing about other objects.
    setSource(before => ({ ...before, ...changes, ...(isOtherPlace && { isConverted: false }) }));
    if (!isOtherPlace) return;
    // Disowns a running check. Its answer then no longer matches, inspect gives undefined, and the
    // status set here stays.
    checkId.current = undefined;
    setCheck({ status: 'idle' });
    setProgressText('');
  }

  async function inspect(dryRun: boolean, running: typeof checkId): Promise<S3ConversionSummary | undefined> {
    const request = { ...place, ...resolveSource(source), requestId: newRequestId('s3-convert'), dryRun };
    // Set before the request is sent, so that its first progress message is already recognised.
    running.current = request.requestId;
    try {
      const summary = await platform.channelClient.invoke('S3_IMPORT_CONVERT_REQUEST', request);
      return running.current === request.requestId ? summary : undefined;
    } catch (failure) {
      // A failure of a replaced request is swallowed, as its result would be, since it concerns
      // objects no longer asked about.
      if (running.current === request.requestId) throw failure;
      return undefined;
    } finally {
      // Clears the id only if it is still this request's own; otherwise a newer request would lose
      // its mark.
      if (running.current === request.requestId) running.current = undefined;
    }
  }

  async function checkS3Format(): Promise<void> {
    setProgressText('');
    setChecking(true);
    try {
      const result = await inspect(true, checkId);
      // The user has named other objects in the meantime.
      if (!result) return;
      const { detectedFormat, error } = result;
      setCheck({ status: 'done', result, error });
      if (!error && detectedFormat !== 'unknown') {
        // The format becomes DynamoDB JSON in both cases: 'plain' objects will be rewritten to it,
        // and 'dynamodb-json' objects are in it already.
        setSource(before => ({ ...before, isConverted: needsConversion(detectedFormat), format: 'DynamoDB JSON' }));
      }
    } catch (failure) {
      setCheck({ status: 'done', error: safeErrorMessage(failure) });
    }
    setProgressText('');
  }

  async function prepare(): ReturnType<SourceOfImport['prepare']> {
    // Comes first because it throws on a bad URL or account ID, before anything is converted.
    const params = importParamsOf(source);
    if (!source.isConverted) return params;
    setProgressText('Converting objects to DynamoDB JSON in S3...');
    try {
      const summary = (await inspect(false, conversionId))!;
      const problem = problemOf(summary);
      // The summary is also stored as the last check, so the form can show what went wrong after
      // the error has been thrown.
      if (problem) setCheck({ status: 'done', result: summary, error: summary.error });
      if (problem) throw new Error(problem);
      setProgressText(describeConversion(summary));
      // Points the import at the rewritten objects. The bucket and its owner stay, but the format
      // and compression chosen for the source files no longer apply.
      return {
        S3BucketSource: { ...params.S3BucketSource, S3KeyPrefix: summary.convertedPrefix },
        InputFormat: 'DYNAMODB_JSON',
        InputCompressionType: 'NONE',
      };
    } catch (failure) {
      setProgressText('');
      throw failure;
    }
  }

  function forget(): void {
    forgetSource();
    forgetCheck();
  }

  const check = isChecking ? ({ status: 'checking' } as const) : lastCheck;
  return { source, change, check, progressText, checkS3Format, prepare, forget };
}

/** Why what was converted must not be imported. */
function problemOf(summary: S3ConversionSummary): string | undefined {
  const { error, itemsFailed, itemsConverted } = summary;
  // A reported error is returned as it is. Without one, 10 converted and 0 failed gives undefined,
  // which lets the import go on; 9 converted and 1 failed, or 0 and 0, gets the sentence below.
  if (error || (itemsFailed === 0 && itemsConverted > 0)) return error;
  return `${describeConversion(summary)} The import was not started; fix the source files or import ${convertedAddress(summary)} manually.`;
}

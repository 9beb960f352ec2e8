/*
 * Lists the objects, chooses a key for each converted one, then streams them one after another:
 * rows are read, turned into lines and handed to a writer. A dry run takes the same path without a
 * writer and ends after a sample. Trouble with a row costs that row, trouble with an object costs
 * that object, and both go to the report, whereas cancelling or a failed listing ends the run with
 * an exception. The summary inside the report is the state that the steps share.
 */
import { addAbortSignal, type Readable } from 'node:stream';
import type { S3 } from '@aws-sdk/client-s3';
import type { S3ConversionObject, S3ConversionRequest } from '../../../../shared/protocol/transfer';
import { DynamoValueError } from '../../../../shared/values';
import { jobErrorText } from '../jobErrorText';
import type { ConversionReport } from './ConversionReport';
import { chooseConvertedKeys } from './convertedKeys';
import { detectItemShape, toConvertedItem } from './itemShapes';
import { type JsonRow, readS3JsonObject } from './readS3JsonObject';
import { S3ObjectWriter } from './S3ObjectWriter';
import { addressOf, listConversionObjects, listObjects } from './S3Source';

const SAMPLE_SIZE = 100;
const KEYS_IN_TEXTS = 3;
const MAX_ROW_ERROR_LENGTH = 300;

/** Rewrites the JSON objects under a prefix in the form that DynamoDB imports, or only looks at the first items. */
export class S3Conversion {
  constructor(
    private readonly client: S3,
    private readonly request: S3ConversionRequest,
    private readonly report: ConversionReport,
    private readonly signal: AbortSignal,
  ) {}

  /** Fails with a sentence for the user where not even a part can be done. */
  async run(): Promise<void> {
    const { request, report } = this;
    const { summary } = report;
    report.report('listing');
    summary.objects = await listConversionObjects(this.client, request, summary.convertedPrefix, this.signal);
    // The filter copies references, so a skippedReason that failObject sets later shows up in
    // these objects too. That is how the failed ones are found after the loop.
    const eligible = summary.objects.filter(({ skippedReason }) => !skippedReason);
    if (eligible.length === 0) throw new Error(`No JSON objects were found under ${addressOf(request)}.`);
    const convertedKeys = chooseConvertedKeys(
      eligible.map(({ key }) => key),
      request.prefix,
    );
    // This has to come before the first write. Keys that this run will write itself are let
    // through, since they get replaced; a check writes nothing and needs no such refusal.
    if (!summary.dryRun) await this.#refuseLeftovers(new Set(convertedKeys.values()));
    for (const object of eligible) {
      this.signal.throwIfAborted();
      if (this.#isSampleComplete) summary.truncated = true;
      if (summary.truncated) break;
      await this.#convertObject(object, convertedKeys.get(object.key)!);
    }
    const failed = eligible.filter(({ skippedReason }) => skippedReason);
    // Failed objects take precedence over the sentence about no items, because they name the
    // cause.
    if (failed.length > 0) summary.error = this.#describeFailed(failed);
    else if (!summary.dryRun && summary.itemsConverted === 0) summary.error = 'No items could be converted.';
    report.report();
  }

  get #isSampleComplete(): boolean {
    const { dryRun, itemsInspected } = this.report.summary;
    return dryRun && itemsInspected >= SAMPLE_SIZE;
  }

  /** DynamoDB imports everything under the converted prefix, also what an earlier run has left there. */
  async #refuseLeftovers(written: ReadonlySet<string>): Promise<void> {
    const place = { ...this.request, prefix: this.report.summary.convertedPrefix };
    const leftovers: string[] = [];
    for await (const { key } of listObjects(this.client, place, this.signal)) {
      if (!written.has(key)) leftovers.push(key);
      // Four are enough to know: three to name, and a fourth that shows there are others.
      if (leftovers.length > KEYS_IN_TEXTS) break;
    }
    if (leftovers.length === 0) return;
    const keys = leftovers.slice(0, KEYS_IN_TEXTS).join(', ');
    const others = leftovers.length > KEYS_IN_TEXTS ? ' and others' : '';
    throw new Error(
      `${addressOf(place)} already holds objects that would be imported too: ${keys}${others}. Move or delete them, then try again.`,
    );
  }

  async #convertObject(object: S3ConversionObject, convertedKey: string): Promise<void> {
    const { report, client } = this;
    const { bucket, bucketOwner } = this.request;
    report.begin(object);
    let content: Readable | undefined;
    let writer: S3ObjectWriter | undefined;
    let lastRow = 0;
    try {
      content = await this.#open(object.key);
      if (!report.summary.dryRun) {
        writer = new S3ObjectWriter(client, { bucket, key: convertedKey, bucketOwner });
        object.convertedKey = convertedKey;
      }
      for await (const row of readS3JsonObject(content)) {
        this.signal.throwIfAborted();
        lastRow = row.row;
        // Rows are awaited one by one, so a slow upload holds back the reading instead of filling
        // the memory.
        await this.#convertRow(row, writer);
        // Looked at after the row, so that the hundredth one still counts. Rows that failed count
        // as well, because addRow comes before any check of the row.
        if (this.#isSampleComplete) {
          report.summary.truncated = true;
          break;
        }
      }
      // Inside the try, so that an upload that fails at its very end still counts as a failure of
      // this object.
      await writer?.finish();
    } catch (failure) {
      // Destroying the body with an error keeps the upload from ending as if the content were
      // whole.
      writer?.abort(failure as Error);
      // Cancelling is no fault of the object, so it is passed on and ends the run instead of
      // becoming a problem in the summary.
      if (this.signal.aborted) throw failure;
      // The trouble lies behind the last row that arrived: after row 1 it is reported at row 2,
      // and at row 1 when none came.
      report.failObject(lastRow + 1, jobErrorText(failure, 'Failed to read the object.'));
    } finally {
      content?.destroy();
    }
    report.end();
  }

  async #open(key: string): Promise<Readable> {
    const { bucket: Bucket, bucketOwner: ExpectedBucketOwner } = this.request;
    const { Body } = await this.client.getObject(
      { Bucket, Key: key, ExpectedBucketOwner },
      { abortSignal: this.signal },
    );
    // getObject answers before the content has arrived, so the signal must also be tied to the
    // stream to stop a download under way.
    return addAbortSignal(this.signal, Body as Readable);
  }

  async #convertRow(row: JsonRow, writer: S3ObjectWriter | undefined): Promise<void> {
    const { report } = this;
    report.addRow();
    if (row.error !== undefined) return report.addFailed(row.row, row.error);
    // Noted before the conversion, so a row with a bad value still tells its format.
    report.addShape(detectItemShape(row.value, row.hasTags));
    let line: string;
    try {
      line = toConvertedItem(row.value);
    } catch (failure) {
      return report.addFailed(row.row, rowErrorText(failure as Error));
    }
    // Outside the try above: a failed write concerns the whole object and has to reach
    // #convertObject, not be booked as a bad row.
    await writer?.write(line);
    report.addConverted();
  }

  #describeFailed(failed: readonly S3ConversionObject[]): string {
    const keys = failed.slice(0, KEYS_IN_TEXTS).map(({ key }) => key);
    const done = this.report.summary.dryRun ? 'read' : 'converted';
    return `${failed.length} object(s) could not be ${done}: ${keys.join(', ')}`;
  }
}

function rowErrorText(failure: Error): string {
  return failure instanceof DynamoValueError ? failure.message : failure.message.slice(0, MAX_ROW_ERROR_LENGTH);
}

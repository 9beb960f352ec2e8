/*
 * Checks an import request that may be incomplete and builds the input to send from it. The source
 * comes first, then format and compression, then whether the object's name agrees with both, and
 * last the new table. The first check that fails throws, so the user gets one sentence at a time.
 * The request itself is not changed.
 */
import { randomUUID } from 'node:crypto';
import type { ImportTableParams } from '../../../../shared/protocol/transfer';
import { contentOfS3Key, isAwsAccountId, isS3BucketName, S3_FORMAT_LABELS } from '../../../../shared/text/s3Objects';

type Compression = NonNullable<ImportTableParams['InputCompressionType']>;

const TABLE_NAME = /^[\w.-]{3,255}$/;

/** Gives the input to send. Fails with a sentence for the user. */
export function validateImportTableRequest(
  params: Partial<ImportTableParams> | undefined,
  requestId: string,
): ImportTableParams {
  const { S3BucketSource: source, TableCreationParameters: creation, InputFormat: format } = params ?? {};
  if (!source || !creation) throw new Error('The S3 source and table creation settings are required.');
  const S3Bucket = trimmed(source.S3Bucket);
  const S3BucketOwner = trimmed(source.S3BucketOwner);
  const S3KeyPrefix = trimmed(source.S3KeyPrefix);
  if (!isS3BucketName(S3Bucket)) throw new Error('Enter a valid S3 bucket name (without s3:// or a path).');
  if (S3BucketOwner && !isAwsAccountId(S3BucketOwner)) {
    throw new Error('The S3 bucket owner must be a 12-digit AWS account ID.');
  }
  if (S3KeyPrefix.startsWith('/')) throw new Error('The S3 key prefix must not start with a slash.');
  // Own keys only: a plain lookup would also accept inherited names such as "toString".
  if (!format || !Object.hasOwn(S3_FORMAT_LABELS, format)) {
    throw new Error('Choose a supported import format: CSV, DynamoDB JSON, or Amazon Ion.');
  }
  const InputCompressionType = params?.InputCompressionType ?? 'NONE';
  if (!['NONE', 'GZIP', 'ZSTD'].includes(InputCompressionType)) {
    throw new Error('Choose a supported compression type: none, GZIP, or ZSTD.');
  }
  checkS3KeyFormat(S3KeyPrefix, format, InputCompressionType);
  checkTable(creation);
  const { Tags: _, ...TableCreationParameters } = creation;
  // The spread stands first so that the checked values replace the raw ones. The request id serves
  // as token when the caller gave none, and a random one is made only when both are empty.
  return {
    ...params,
    ClientToken: params?.ClientToken || requestId || randomUUID(),
    InputFormat: format,
    InputCompressionType,
    S3BucketSource: { S3Bucket, ...(S3BucketOwner && { S3BucketOwner }), ...(S3KeyPrefix && { S3KeyPrefix }) },
    TableCreationParameters,
  };
}

/** Fails when the name of the object says that it holds something else than what was chosen. */
function checkS3KeyFormat(
  prefix: string,
  chosenFormat: ImportTableParams['InputFormat'],
  chosenCompression: Compression,
): void {
  // A name that tells nothing about format or compression passes both checks.
  const { format, compression } = contentOfS3Key(prefix);
  if (format && format !== chosenFormat) {
    throw new Error(
      `The S3 key ends in a ${S3_FORMAT_LABELS[format]} extension but the import format is ${S3_FORMAT_LABELS[chosenFormat] ?? chosenFormat}. Choose the format that matches the file.`,
    );
  }
  if (compression && compression !== chosenCompression) {
    throw new Error(
      `The S3 key looks ${compression}-compressed but the compression type is ${chosenCompression}. Choose ${compression}.`,
    );
  }
}

function checkTable(creation: ImportTableParams['TableCreationParameters']): void {
  // Missing lists count as empty, so a table without keys fails with the sentence about the
  // partition key.
  const { TableName, KeySchema = [], AttributeDefinitions = [] } = creation;
  if (!TABLE_NAME.test(TableName ?? '')) {
    throw new Error('Table name must be 3-255 characters using letters, numbers, underscores, hyphens, or periods.');
  }
  if (KeySchema.length < 1 || KeySchema.length > 2) {
    throw new Error('Define a partition key and at most one sort key.');
  }
  for (const { AttributeName: name } of KeySchema) {
    // An empty name can never count as defined, even if a definition has an empty name too.
    const isDefined = name && AttributeDefinitions.some(({ AttributeName }) => AttributeName === name);
    if (!isDefined) throw new Error(`Define a type for key attribute "${name || '(empty)'}".`);
  }
}

/**
 * Whatever is not text becomes empty, so the checks know one kind of missing value. A bucket owner
 * of mere blanks is thus left out of the input.
 */
const trimmed = (text: unknown) => (typeof text === 'string' ? text.trim() : '');

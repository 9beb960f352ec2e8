import type { ImportTableParams } from '../protocol/transfer';

type InputFormat = ImportTableParams['InputFormat'];
type Compression = Exclude<ImportTableParams['InputCompressionType'], 'NONE' | undefined>;

const FORMATS: { readonly [extension: string]: InputFormat } = {
  csv: 'CSV',
  json: 'DYNAMODB_JSON',
  jsonl: 'DYNAMODB_JSON',
  ndjson: 'DYNAMODB_JSON',
  ion: 'ION',
};

const COMPRESSIONS = [
  { name: 'GZIP', endings: /\.gz(?:ip)?$/ },
  { name: 'ZSTD', endings: /\.zstd?$/ },
] as const;

export const S3_FORMAT_LABELS: Readonly<Record<InputFormat, string>> = {
  CSV: 'CSV',
  DYNAMODB_JSON: 'DynamoDB JSON',
  ION: 'Amazon Ion',
};

/** What the name of an object, or the last part of a prefix, says about the content. */
export function contentOfS3Key(key: string): {
  format?: InputFormat | undefined;
  compression?: Compression | undefined;
} {
  const name = key.slice(key.lastIndexOf('/') + 1).toLowerCase();
  const compression = COMPRESSIONS.find(({ endings }) => endings.test(name));
  const extension = /\.([^.]*)$/.exec(compression ? name.replace(compression.endings, '') : name)?.[1] ?? '';
  return {
    format: Object.hasOwn(FORMATS, extension) ? FORMATS[extension] : undefined,
    compression: compression?.name,
  };
}

const BUCKET_NAME = /^[a-z0-9](?:[a-z0-9-]|\.(?!\.)){1,61}[a-z0-9]$/;
const IP_ADDRESS = /^(?:\d{1,3}\.){3}\d{1,3}$/;

export function isS3BucketName(name: string): boolean {
  return BUCKET_NAME.test(name) && !IP_ADDRESS.test(name);
}

export function isAwsAccountId(text: string): boolean {
  return /^\d{12}$/.test(text);
}

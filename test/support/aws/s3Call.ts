/*
 * Gives `readCall` the operation and input of a request signed for S3. The address is split into
 * bucket and key, the body is freed of its chunk framing, and query, key and method together
 * select the operation from three tables.
 */
import type { IncomingMessage } from 'node:http';
import type { AwsCall } from './awsCall';

const BUCKET_OPERATIONS: Record<string, string> = { GET: 'ListObjectsV2', HEAD: 'HeadBucket' };
const OBJECT_OPERATIONS: Record<string, string> = {
  GET: 'GetObject',
  HEAD: 'HeadObject',
  PUT: 'PutObject',
  DELETE: 'DeleteObject',
};
const UPLOAD_OPERATIONS: Record<string, string> = {
  PUT: 'UploadPart',
  POST: 'CompleteMultipartUpload',
  DELETE: 'AbortMultipartUpload',
};

/** S3 names its operations by method and address. The bucket is the first part of either the host or the path. */
export function readS3Call(
  { method = '', headers }: IncomingMessage,
  url: URL,
  body: Buffer,
): Pick<AwsCall, 'service' | 'operation' | 'input'> {
  const [, hostBucket] = /^(.+)\.s3[.-]/.exec(headers.host ?? '') ?? [];
  const path = decodeURIComponent(url.pathname.slice(1));
  // Host `photos.s3.` with path `/a/b.txt` and a bare path `/photos/a/b.txt` both give bucket
  // `photos` and key `a/b.txt`.
  const [Bucket = '', ...rest] = hostBucket ? [hostBucket, path] : path.split('/');
  const Key = rest.join('/');
  const Body = isChunked(headers) ? withoutChunks(body) : body;
  return {
    service: 's3',
    operation: operationOf(method, Key, url.searchParams) ?? `${method} ${url.pathname}`,
    input: { Bucket, ...(Key && { Key }), ...Object.fromEntries(url.searchParams), Body },
  };
}

function operationOf(method: string, key: string, query: URLSearchParams): string | undefined {
  // The query goes first, since a part is sent by PUT with a key and would otherwise pass for
  // `PutObject`.
  if (query.has('uploads')) return 'CreateMultipartUpload';
  if (query.has('uploadId')) return UPLOAD_OPERATIONS[method];
  return (key ? OBJECT_OPERATIONS : BUCKET_OPERATIONS)[method];
}

function isChunked(headers: IncomingMessage['headers']): boolean {
  return headers['content-encoding']?.includes('aws-chunked') ?? false;
}

/** Every chunk stands behind a line with its length; one of length 0 ends the content. */
function withoutChunks(body: Buffer): Buffer {
  const chunks: Buffer[] = [];
  let position = 0;
  for (;;) {
    const start = body.indexOf('\r\n', position) + 2;
    // The length is hexadecimal, and parsing stops at anything that follows it, such as a
    // signature.
    const length = Number.parseInt(body.toString('latin1', position, start), 16);
    if (!length) return Buffer.concat(chunks);
    chunks.push(body.subarray(start, start + length));
    // Skips the line break after the chunk. With `5`, a break and `hello`, content runs from 3 to
    // 8 and the next line starts at 10.
    position = start + length + 2;
  }
}

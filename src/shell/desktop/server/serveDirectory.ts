import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { extname, resolve, sep } from 'node:path';
import { pipeline } from 'node:stream/promises';

/** Scripts with any other type are refused by the page, because it may not guess types. */
const CONTENT_TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.ico': 'image/x-icon',
  '.woff': 'font/woff',
  '.woff2': 'font/woff2',
  '.ttf': 'font/ttf',
  '.wasm': 'application/wasm',
};

/**
 * Answers a GET or HEAD request with a file of the directory; "/" stands for its index.html.
 * False when there is no such file: the answer is then still to be given.
 */
export async function serveDirectory(
  directory: string,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<boolean> {
  const [address = '/'] = (request.url ?? '/').split('?');
  const path = locate(directory, address);
  const file = path === undefined ? undefined : await stat(path).catch(() => undefined);
  if (path === undefined || !file?.isFile()) return false;
  // An unchanged script keeps its place in the browser's cache, and with it the compiled code.
  const tag = `"${file.size.toString(36)}-${file.mtimeMs.toString(36)}"`;
  response.setHeader('ETag', tag);
  // The build names what lies here after its content.
  response.setHeader('Cache-Control', address.startsWith('/assets/') ? 'max-age=31536000, immutable' : 'no-cache');
  if (request.headers['if-none-match'] === tag) {
    response.writeHead(304).end();
    return true;
  }
  response.writeHead(200, {
    'Content-Type': CONTENT_TYPES[extname(path).toLowerCase()] ?? 'application/octet-stream',
    'Content-Length': file.size,
  });
  if (request.method === 'HEAD') response.end();
  else await pipeline(createReadStream(path), response);
  return true;
}

/** The file that an address means, or nothing when that lies outside the directory. */
function locate(directory: string, address: string): string | undefined {
  const root = resolve(directory);
  try {
    const path = resolve(root, `.${decodeURIComponent(address === '/' ? '/index.html' : address)}`);
    return path.startsWith(root + sep) && !path.includes('\0') ? path : undefined;
  } catch {
    return undefined;
  }
}

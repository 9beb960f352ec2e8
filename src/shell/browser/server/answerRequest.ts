/*
 * Answers one HTTP request of the browser mode, either with a file of the interface or through the
 * small API for signing in and moving files. The choice of an answer is kept apart from sending
 * it: the inner functions return a status and a body, or `undefined` once they have written the
 * response themselves. Host and origin are checked before the path matters, and within the API the
 * cookie is checked before anything but signing in. Failures thrown on the way end up as JSON
 * errors in one place.
 */
import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { finished, pipeline } from 'node:stream/promises';
import { MAX_UPLOAD_BYTES, UPLOAD_TOO_LARGE } from '../../../shared/protocol/browserMode';
import { messageOf } from '../../../shared/text/causes';
import { serveDirectory } from '../../desktop/server/serveDirectory';
import type { SessionFileStore } from '../session/SessionFileStore';
import type { BrowserAccess } from './BrowserAccess';

/**
 * Put together anew for each request, so `files` belongs to the session at that moment.
 */
export interface RequestContext {
  access: BrowserAccess;
  rendererDirectory: string;
  version: string;
  /** Those of the page that is connected, if one is. */
  files: SessionFileStore | undefined;
}

type Answer = [status: number, body: object];

const NOT_SIGNED_IN = 'Use Open in browser in the Sorvanta app, or open the private link from the terminal.';

/** Serves the interface, and to whoever came by the private link also the way in and the files of the session. */
export async function answerRequest(
  context: RequestContext,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  try {
    const answer = await chooseAnswer(context, request, response);
    if (!answer) return;
    await takeRest(request);
    sendJson(response, ...answer);
  } catch (failure) {
    // A file was already on its way, so no status can follow. Cutting the connection shows the
    // browser that the download is incomplete.
    if (response.headersSent) return void response.destroy();
    await takeRest(request);
    sendJson(response, isMissingFile(failure) ? 404 : 400, { error: messageOf(failure) });
  }
}

/** A browser that is still sending a refused file may miss the answer, and fail its next request on that connection. */
async function takeRest(request: IncomingMessage): Promise<void> {
  // A request that broke off makes this wait fail, which is no reason to skip the answer.
  await finished(request.resume()).catch(() => {});
}

async function chooseAnswer(
  context: RequestContext,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<Answer | undefined> {
  if (!context.access.isForThisServer(request)) return [403, { error: 'Request origin is not allowed' }];
  if (addressOf(request).pathname.startsWith('/api/')) return answerApi(context, request, response);
  if (!isReading(request)) return [405, { error: 'Method not allowed' }];
  const isServed = await serveDirectory(context.rendererDirectory, request, response);
  return isServed ? undefined : [404, { error: 'Not found' }];
}

async function answerApi(
  { access, version, files }: RequestContext,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<Answer | undefined> {
  const { pathname, searchParams } = addressOf(request);
  const operation = `${request.method} ${pathname}`;
  // Comes before the cookie check, since whoever signs in has no cookie yet. The token is not used
  // up, so the same link works again.
  if (operation === 'POST /api/session') {
    if (!access.isFromOwnPage(request) || !access.hasLaunchToken(request)) return [401, { error: NOT_SIGNED_IN }];
    response.setHeader('Set-Cookie', access.cookie);
    return [200, { ok: true }];
  }
  if (!access.hasCookie(request)) return [401, { error: NOT_SIGNED_IN }];
  // Browsers may leave out the origin when a page reads from its own server, so only other methods
  // must carry it.
  if (!isReading(request) && !access.isFromOwnPage(request)) return [403, { error: 'Request origin is required' }];
  if (operation === 'GET /api/session') return [200, { version, mode: 'browser' }];
  if (!files) return [409, { error: 'Connect Sorvanta before choosing a file' }];

  if (operation === 'POST /api/files') {
    if (!isUpload(request)) return [413, { error: UPLOAD_TOO_LARGE }];
    return [200, await files.upload(searchParams.get('name') || 'import.json', request)];
  }
  if (operation === 'POST /api/downloads') {
    return [200, files.reserveDownload(searchParams.get('name') || 'export.json')];
  }
  // Without a match the id stays `undefined`. "GET /api/files/3f-a1" gives "3f-a1", while a dot or
  // a further slash in the id matches nothing.
  const [, id] = /^GET \/api\/files\/([0-9a-f-]+)$/.exec(operation) ?? [];
  if (id === undefined) return [404, { error: 'Unknown operation' }];
  await sendFile(response, files.downloadable(id));
  return undefined;
}

async function sendFile(response: ServerResponse, { path, name }: { path: string; name: string }): Promise<void> {
  // Asked before the headers go out, so a missing file can still become a 404.
  const { size } = await stat(path);
  response.writeHead(200, {
    'Content-Type': 'application/octet-stream',
    'Content-Length': size,
    'Content-Disposition': `attachment; filename*=UTF-8''${encodeFileName(name)}`,
    'Cache-Control': 'no-store',
  });
  await pipeline(createReadStream(path), response);
}

/** Some marks mean something in this header that they don't mean in an address. */
function encodeFileName(name: string): string {
  // `encodeURIComponent` leaves these four as they are, and the apostrophe separates the parts of
  // this header value. "a'b (1).json" becomes "a%27b%20%281%29.json".
  return encodeURIComponent(name).replace(/['()*]/g, mark => `%${mark.charCodeAt(0).toString(16).toUpperCase()}`);
}

function sendJson(response: ServerResponse, status: number, body: object): void {
  // Headers set earlier, such as the session cookie, are sent along with these.
  response.writeHead(status, { 'Content-Type': 'application/json', 'Cache-Control': 'no-store' });
  response.end(JSON.stringify(body));
}

function isReading({ method }: IncomingMessage): boolean {
  return method === 'GET' || method === 'HEAD';
}

function isUpload({ headers }: IncomingMessage): boolean {
  const { 'content-type': type, 'content-length': length = '0' } = headers;
  // A length of exactly the maximum still passes.
  return type === 'application/octet-stream' && Number(length) <= MAX_UPLOAD_BYTES;
}

function addressOf({ url = '/' }: IncomingMessage): URL {
  // Two slashes at the start would be read as a host.
  return new URL(url.replace(/^\/+/, '/'), 'http://127.0.0.1');
}

function isMissingFile(failure: unknown): boolean {
  return (failure as NodeJS.ErrnoException | undefined)?.code === 'ENOENT';
}

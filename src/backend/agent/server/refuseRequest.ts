import { createHash, timingSafeEqual } from 'node:crypto';
import type { IncomingMessage, OutgoingHttpHeaders } from 'node:http';
import { MCP_PATH } from './mcpEndpoint';

export interface Refusal {
  status: number;
  body: object;
  headers?: OutgoingHttpHeaders;
}

const LOOPBACK_HOSTS = new Set(['127.0.0.1', 'localhost', '[::1]']);

/**
 * Why a request is refused before anything of it is read; undefined when it may go on. Whoever lacks the token learns
 * nothing else.
 */
export function refuseRequest({ headers, url = '/' }: IncomingMessage, token: string): Refusal | undefined {
  if (!isLoopbackHost(headers.host)) return { status: 403, body: { error: 'Only loopback Host headers are accepted' } };
  if (comesFromWebsite(headers.origin)) {
    return { status: 403, body: { error: 'Requests of websites are not accepted' } };
  }
  if (!hasToken(headers.authorization, token)) {
    return {
      status: 401,
      body: { error: 'Unauthorized: send Authorization: Bearer <token> (see Sorvanta → Settings → MCP server)' },
      headers: { 'WWW-Authenticate': 'Bearer realm="sorvanta"' },
    };
  }
  const [path] = url.split('?');
  return path === MCP_PATH ? undefined : { status: 404, body: { error: `Not found. The MCP endpoint is ${MCP_PATH}` } };
}

/** A website may give its own name the address of this computer, but not the header that tells. */
function isLoopbackHost(host = ''): boolean {
  const name = host.startsWith('[') ? host.replace(/\]:\d+$/, ']') : host.replace(/:\d+$/, '');
  return LOOPBACK_HOSTS.has(name.toLowerCase());
}

/** Installed programs may send an origin with a scheme of their own; "null" is also that of a page in a frame. */
function comesFromWebsite(origin: string | undefined): boolean {
  if (origin === undefined) return false;
  const [, host] = /^https?:\/\/(.*)$/i.exec(origin) ?? [];
  return host === undefined ? origin === 'null' : !isLoopbackHost(host);
}

function hasToken(authorization = '', token: string): boolean {
  const [, given = ''] = /^bearer\s+(.+)$/is.exec(authorization.trim()) ?? [];
  // Digests have the same length, whatever was sent.
  const digest = (text: string) => createHash('sha256').update(text).digest();
  return timingSafeEqual(digest(given.trim()), digest(token));
}

import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Duplex } from 'node:stream';

export interface ContentPolicies {
  /** Of the page, and of every file without one of its own. */
  page: string;
  /** By the start of their paths. */
  files?: Readonly<Record<string, string>> | undefined;
}

/** Lets the browser do with an answer what the interface needs, and nothing more. */
export function restrictAnswer(
  { url = '/' }: IncomingMessage,
  response: ServerResponse,
  { page, files = {} }: ContentPolicies,
): void {
  const start = Object.keys(files).find(path => url.startsWith(path));
  response.setHeader('X-Content-Type-Options', 'nosniff');
  response.setHeader('Referrer-Policy', 'no-referrer');
  response.setHeader('Content-Security-Policy', start === undefined ? page : files[start]!);
}

/** Answers a request for a socket that its sender may not have. */
export function refuseSocket(stream: Duplex): void {
  stream.end('HTTP/1.1 403 Forbidden\r\nConnection: close\r\nContent-Length: 0\r\n\r\n');
}

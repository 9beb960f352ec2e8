import { randomBytes, timingSafeEqual } from 'node:crypto';
import type { IncomingMessage } from 'node:http';

type Request = Pick<IncomingMessage, 'headers'>;

/**
 * Decides who may speak with the server on a port of this computer. Any program and any web page can reach that port, so
 * each request proves where it comes from, and whoever wants more than the bare interface, that it knows the private link.
 */
export class BrowserAccess {
  readonly origin: string;
  readonly #host: string;
  readonly #cookieName: string;
  readonly #launchToken = newToken();
  readonly #sessionToken = newToken();

  constructor(port: number) {
    this.#host = `127.0.0.1:${port}`;
    this.origin = `http://${this.#host}`;
    // Cookies don't tell ports apart.
    this.#cookieName = `sorvanta_${port}`;
  }

  /** What follows "#" is never sent, so no log and no other site learns the token. */
  get launchUrl(): string {
    return `${this.origin}/#connect=${this.#launchToken}`;
  }

  get cookie(): string {
    return `${this.#cookieName}=${this.#sessionToken}; HttpOnly; SameSite=Strict; Path=/api`;
  }

  /** False for requests under another name of this computer, and for those that other sites' pages make. */
  isForThisServer({ headers }: Request): boolean {
    return headers.host === this.#host && (headers.origin === undefined || headers.origin === this.origin);
  }

  isFromOwnPage({ headers }: Request): boolean {
    return headers.origin === this.origin;
  }

  hasLaunchToken({ headers }: Request): boolean {
    return constantTimeEquals(headers.authorization, `Bearer ${this.#launchToken}`);
  }

  hasCookie({ headers }: Request): boolean {
    const start = `${this.#cookieName}=`;
    const cookie = headers.cookie?.split(/; */).find(part => part.startsWith(start));
    return constantTimeEquals(cookie?.slice(start.length), this.#sessionToken);
  }
}

function newToken(): string {
  return randomBytes(32).toString('hex');
}

/** Takes as long whichever character differs, so that nobody can guess a secret piece by piece. */
function constantTimeEquals(given: unknown, expected: string): boolean {
  if (typeof given !== 'string') return false;
  const [givenBytes, expectedBytes] = [Buffer.from(given), Buffer.from(expected)];
  return givenBytes.length === expectedBytes.length && timingSafeEqual(givenBytes, expectedBytes);
}

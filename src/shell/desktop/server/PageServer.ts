import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Duplex } from 'node:stream';
import { type WebSocket, WebSocketServer } from 'ws';
import { BOOT_PATH, SOCKET_PATH } from '../messages/pageMessages';
import type { ReportError } from '../types';
import { serveDirectory } from './serveDirectory';

export interface PageServerOptions {
  /** The name under which the windows' browser, and it alone, knows this server. */
  host: string;
  directory: string;
  contentSecurityPolicy: string;
  /** Origins beside the own one whose pages may connect. */
  trustedOrigins: readonly string[];
  /** Shown in the title bar until a page has a title. */
  title: string;
  /** Decides, by the token that it brings, what becomes of a page's socket. */
  claim(token: string): Promise<((socket: WebSocket) => void) | undefined>;
  reportError: ReportError;
}

/** Serves the interface to the windows, and to nobody who doesn't know their address. */
export class PageServer {
  readonly origin: string;
  readonly #server: Server;
  readonly #sockets = new WebSocketServer({ noServer: true, maxPayload: 0 });

  constructor(private readonly options: PageServerOptions) {
    this.origin = `http://${options.host}`;
    this.#server = createServer((request, response) => {
      this.#answer(request, response).catch(error => {
        // A window that closes or reloads gives up what it was loading.
        if (!response.destroyed) options.reportError(`"${request.url}" could not be served`, error);
        response.destroy();
      });
    });
    this.#server.on('upgrade', (request, stream, head) => void this.#connect(request, stream, head));
  }

  /** The port on which the server listens for this computer only. */
  async start(): Promise<number> {
    await new Promise<void>((resolve, reject) => {
      this.#server.once('error', reject).listen(0, '127.0.0.1', resolve);
    });
    return (this.#server.address() as AddressInfo).port;
  }

  /** The empty page with which a new window starts. */
  bootAddress(windowId: number): string {
    return `${this.origin}${BOOT_PATH}?window=${windowId}`;
  }

  isBootAddress(address: string): boolean {
    return address.startsWith(`${this.origin}${BOOT_PATH}?`);
  }

  close(): void {
    for (const socket of this.#sockets.clients) socket.terminate();
    this.#server.close();
    this.#server.closeAllConnections();
  }

  async #answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    response.setHeader('X-Content-Type-Options', 'nosniff');
    response.setHeader('Referrer-Policy', 'no-referrer');
    response.setHeader('Content-Security-Policy', this.options.contentSecurityPolicy);
    // Another site's page may reach this port, but it cannot choose the host.
    if (request.headers.host !== this.options.host) {
      response.writeHead(403).end();
    } else if (request.method !== 'GET' && request.method !== 'HEAD') {
      response.writeHead(405, { Allow: 'GET, HEAD' }).end();
    } else if (request.url?.startsWith(`${BOOT_PATH}?`)) {
      response.setHeader('Content-Type', 'text/html; charset=utf-8');
      response.end(`<!doctype html><title>${escapeHtml(this.options.title)}</title>`);
    } else {
      await serveDirectory(this.options.directory, request, response);
    }
  }

  async #connect(request: IncomingMessage, stream: Duplex, head: Buffer): Promise<void> {
    const { host, origin } = request.headers;
    const [path, query] = (request.url ?? '').split('?');
    const isOwnPage =
      host === this.options.host &&
      path === SOCKET_PATH &&
      (origin === this.origin || this.options.trustedOrigins.includes(origin ?? ''));
    stream.on('error', () => stream.destroy());
    const accept = isOwnPage ? await this.options.claim(new URLSearchParams(query).get('token') ?? '') : undefined;
    if (accept) this.#sockets.handleUpgrade(request, stream, head, accept);
    else stream.end('HTTP/1.1 403 Forbidden\r\nConnection: close\r\n\r\n');
  }
}

function escapeHtml(text: string): string {
  return text.replace(/[&<]/g, character => (character === '&' ? '&amp;' : '&lt;'));
}

import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Duplex } from 'node:stream';
import { text } from 'node:stream/consumers';
import { type WebSocket, WebSocketServer } from 'ws';
import { BOOT_PATH, MODULES_PATH, SOCKET_PATH } from '../messages/pageMessages';
import type { ReportError } from '../types';
import { refuseSocket, restrictAnswer } from './restrictAnswer';
import { serveDirectory } from './serveDirectory';

export interface PageServerOptions {
  /** The name under which the windows' browser, and it alone, knows this server. */
  host: string;
  directory: string;
  contentSecurityPolicy: string;
  /** Files with policies of their own, by the start of their paths. */
  policiesOfFiles?: Readonly<Record<string, string>> | undefined;
  /** Origins beside the own one whose pages may connect. */
  trustedOrigins: readonly string[];
  /** Shown in the title bar until a page has a title. */
  title: string;
  /** The page that knows this token. */
  findPage(token: string): ConnectedPage | undefined;
  reportError: ReportError;
}

/** Where a page of the program arrives when it proves to be one. */
export interface ConnectedPage {
  connect(socket: WebSocket): void;
  /** Answers what the page does with a module; nothing when it may load none. */
  askModule(frame: string): Promise<string> | undefined;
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
        // A window that closes or reloads gives up what it was loading. What follows the path may be a token.
        if (!response.destroyed) options.reportError(`"${request.url?.split('?')[0]}" could not be served`, error);
        response.destroy();
      });
    });
    this.#server.on('upgrade', (request, stream, head) => this.#connect(request, stream, head));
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
    const { contentSecurityPolicy, policiesOfFiles } = this.options;
    restrictAnswer(request, response, { page: contentSecurityPolicy, files: policiesOfFiles });
    // Another site's page may reach this port, but it cannot choose the host.
    if (request.headers.host !== this.options.host) {
      response.writeHead(403).end();
    } else if (request.method === 'POST' && request.url?.startsWith(`${MODULES_PATH}?`)) {
      await this.#askModule(request, response);
    } else if (request.method !== 'GET' && request.method !== 'HEAD') {
      response.writeHead(405, { Allow: 'GET, HEAD' }).end();
    } else if (request.url?.startsWith(`${BOOT_PATH}?`)) {
      response.setHeader('Content-Type', 'text/html; charset=utf-8');
      response.end(`<!doctype html><title>${escapeHtml(this.options.title)}</title>`);
    } else if (!(await serveDirectory(this.options.directory, request, response))) {
      response.writeHead(404).end('Not found');
    }
  }

  async #askModule(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const reply = await this.#findPage(request)?.askModule(await text(request));
    if (reply === undefined) response.writeHead(403).end();
    else response.writeHead(200, { 'Access-Control-Allow-Origin': request.headers.origin }).end(reply);
  }

  #connect(request: IncomingMessage, stream: Duplex, head: Buffer): void {
    stream.on('error', () => stream.destroy());
    const page = request.url?.startsWith(`${SOCKET_PATH}?`) ? this.#findPage(request) : undefined;
    if (page) this.#sockets.handleUpgrade(request, stream, head, socket => page.connect(socket));
    else refuseSocket(stream);
  }

  /** The page that a request comes from. Only pages of ours have the right host, the right origin and a token. */
  #findPage({ headers, url = '' }: IncomingMessage): ConnectedPage | undefined {
    const { host, origin = '' } = headers;
    const isOwnPage =
      host === this.options.host && (origin === this.origin || this.options.trustedOrigins.includes(origin));
    const token = new URLSearchParams(url.slice(url.indexOf('?'))).get('token') ?? '';
    return isOwnPage ? this.options.findPage(token) : undefined;
  }
}

function escapeHtml(text: string): string {
  return text.replace(/[&<]/g, character => (character === '&' ? '&amp;' : '&lt;'));
}

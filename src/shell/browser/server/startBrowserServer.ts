import { once } from 'node:events';
import { access as checkAccess } from 'node:fs/promises';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import type { Duplex } from 'node:stream';
import { type WebSocket, WebSocketServer } from 'ws';
import type { DesktopServices } from '../../../backend/messaging/desktopServices';
import { BACKGROUND_EVENT_CHANNELS } from '../../../shared/protocol/channels';
import type { SendFunction } from '../../../shared/protocol/messaging';
import { refuseSocket, restrictAnswer } from '../../desktop/server/restrictAnswer';
import { BrowserSession, type FollowPage } from '../session/BrowserSession';
import { NextWorker } from '../session/NextWorker';
import { type FileLimits, SessionFileStore } from '../session/SessionFileStore';
import { SessionWorker } from '../session/SessionWorker';
import { answerRequest } from './answerRequest';
import { BrowserAccess } from './BrowserAccess';

export interface BrowserServerOptions {
  /** The built interface, with its index.html. */
  rendererDirectory: string;
  /** What the thread of a session runs. */
  workerFile: string;
  /** 8001 unless it says otherwise; 0 for any free one. */
  port?: number;
  version: string;
  /** The window's policies; that of the page gets the origin of its socket. */
  pagePolicy: (socketOrigin: string) => string;
  policiesOfFiles: Readonly<Record<string, string>>;
  /** What exists once, in the main process. Without them the sessions have their own. */
  backgroundServices?: DesktopServices | undefined;
  /** Hears what the main process must know of the pages, which is what `FOLLOWED_CHANNELS` carry. */
  follow?: FollowPage | undefined;
  workerEnv?: NodeJS.ProcessEnv;
  fileLimits?: Partial<FileLimits>;
}

export interface BrowserServer {
  readonly port: number;
  readonly origin: string;
  /** The private link: whoever has it can do all that the user can. */
  readonly launchUrl: string;
  /** Passes an event of the main process on to the page, if that is one for every page. Never fails. */
  sendBackgroundEvent: SendFunction;
  /** Completes when the server is gone, and with it all that its last page was writing. */
  close(): Promise<void>;
}

export const DEFAULT_PORT = 8001;
/** Beside the window's own policy, which says nothing of other pages. */
const FRAME_POLICY = "frame-ancestors 'none'; object-src 'none'; base-uri 'self'";
const GOODBYE_MS = 1_000;
const MAX_MESSAGE_BYTES = 16 * 1024 * 1024;

/** Serves the program to the user's own browser, for this computer only. */
export async function startBrowserServer(options: BrowserServerOptions): Promise<BrowserServer> {
  await Promise.all([checkAccess(join(options.rendererDirectory, 'index.html')), checkAccess(options.workerFile)]);
  const server = createServer({ requestTimeout: 120_000, headersTimeout: 10_000 });
  server.maxHeadersCount = 50;
  server.listen(options.port ?? DEFAULT_PORT, '127.0.0.1');
  await once(server, 'listening');
  return new LoopbackServer(server, options);
}

class LoopbackServer implements BrowserServer {
  readonly port: number;
  readonly #access: BrowserAccess;
  readonly #sockets = new WebSocketServer({ noServer: true, maxPayload: MAX_MESSAGE_BYTES, perMessageDeflate: false });
  readonly #pagePolicy: string;
  readonly #nextWorker: NextWorker;
  #session: BrowserSession | undefined;
  /** Lasts as long as a page is connected or about to be, and what it leaves is not cleaned up. */
  #connection: Promise<void> | undefined;
  #isClosing = false;
  /** Of the session before: it may still be writing. */
  #lastWorkerEnd: Promise<void> = Promise.resolve();

  constructor(
    private readonly server: Server,
    private readonly options: BrowserServerOptions,
  ) {
    this.port = (server.address() as AddressInfo).port;
    this.#access = new BrowserAccess(this.port);
    this.#pagePolicy = options.pagePolicy(this.origin.replace('http', 'ws'));
    this.#nextWorker = new NextWorker(() => this.#createWorker());
    server.on('request', (request, response) => void this.#answer(request, response));
    server.on('upgrade', (request, stream, head) => this.#upgrade(request, stream, head));
  }

  get origin(): string {
    return this.#access.origin;
  }

  get launchUrl(): string {
    return this.#access.launchUrl;
  }

  readonly sendBackgroundEvent: SendFunction = (channel, ...payload) => {
    if (!BACKGROUND_EVENT_CHANNELS.some(candidate => candidate === channel)) return;
    try {
      this.#session?.sendEvent(channel, ...payload);
    } catch (failure) {
      console.error(`${channel} could not be passed on to the browser`, failure);
    }
  };

  async close(): Promise<void> {
    this.#isClosing = true;
    await this.#session?.close();
    // A page that doesn't answer is not waited for.
    const impatience = setTimeout(() => this.#dropSockets(), GOODBYE_MS);
    await this.#connection;
    clearTimeout(impatience);
    await Promise.all([this.#lastWorkerEnd, this.#nextWorker.dispose()]);
    this.#dropSockets();
    this.#sockets.close();
    const closed = once(this.server, 'close');
    this.server.close();
    this.server.closeAllConnections();
    await closed;
  }

  #createWorker(): SessionWorker {
    const { workerFile, workerEnv, backgroundServices } = this.options;
    return new SessionWorker({
      file: workerFile,
      environment: workerEnv,
      hasDesktopServices: backgroundServices !== undefined,
    });
  }

  #dropSockets(): void {
    for (const socket of this.#sockets.clients) socket.terminate();
  }

  async #answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { rendererDirectory, version, policiesOfFiles } = this.options;
    restrictAnswer(request, response, { page: this.#pagePolicy, files: policiesOfFiles });
    response.setHeader('X-Frame-Options', 'DENY');
    response.appendHeader('Content-Security-Policy', FRAME_POLICY);
    const context = { access: this.#access, files: this.#session?.files, rendererDirectory, version };
    await answerRequest(context, request, response);
  }

  #upgrade(request: IncomingMessage, stream: Duplex, head: Buffer): void {
    stream.on('error', () => stream.destroy());
    const isAllowed =
      !this.#isClosing &&
      request.url === '/api/socket' &&
      this.#access.isForThisServer(request) &&
      this.#access.isFromOwnPage(request) &&
      this.#access.hasCookie(request);
    if (isAllowed) this.#sockets.handleUpgrade(request, stream, head, socket => this.#connect(socket));
    else refuseSocket(stream);
  }

  /** Begins a session, or refuses the page while another one has its own. */
  #connect(socket: WebSocket): void {
    socket.on('error', () => socket.terminate());
    if (this.#connection || this.#isClosing) {
      socket.close(4409, 'Sorvanta is already open in another tab. Close that tab and reconnect.');
      return;
    }
    this.#connection = this.#runSession(socket)
      .catch(failure => {
        console.error('Could not start browser session', failure);
        socket.close(1011, "Sorvanta's backend could not be started. Reconnect to try again.");
      })
      .finally(() => {
        this.#session = undefined;
        this.#connection = undefined;
      });
  }

  async #runSession(socket: WebSocket): Promise<void> {
    const closed = new Promise(resolve => socket.once('close', resolve));
    // Two backends at once would write over each other, and the new page asks what the last one has written.
    await this.#lastWorkerEnd;
    const files = await SessionFileStore.create(this.options.fileLimits);
    try {
      if (socket.readyState !== socket.OPEN || this.#isClosing) return socket.close(1001);
      const { backgroundServices, follow = () => {} } = this.options;
      const session = new BrowserSession({
        socket,
        worker: this.#nextWorker.take(),
        files,
        backgroundServices,
        follow,
      });
      this.#session = session;
      await closed;
      this.#nextWorker.prepare();
      follow('BROWSER_UNSAVED_CHANGES', false);
      await session.close().catch(failure => console.error('Browser session cleanup failed', failure));
      this.#lastWorkerEnd = session.workerEnd;
    } finally {
      // Only when there is no session to do it.
      if (!this.#session) await files.dispose();
    }
  }
}

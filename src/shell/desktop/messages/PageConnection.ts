import type { WebSocket } from 'ws';
import { decodeTransportFrame, encodeTransportFrame } from '../../../shared/protocol/transport';
import { messageOf } from '../../../shared/text/causes';
import type { ReportError } from '../types';
import type { PageMessage, PageRequest } from './pageMessages';

/** Does what a page asks, and gives the answer to what expects one. */
export type RequestHandler = (request: PageRequest) => unknown;

/** The messages of one window's page. What is sent while a document loads waits until it is connected. */
export class PageConnection {
  #socket: WebSocket | undefined;
  #waiting: string[] = [];
  #isClosed = false;

  constructor(
    private readonly handle: RequestHandler,
    private readonly reportError: ReportError,
    /** Called once for each document that was connected, before the next one is heard. */
    private readonly onDocumentGone: () => void,
  ) {}

  /** Takes the socket of the document that the window shows now. */
  accept(socket: WebSocket): void {
    this.#socket?.terminate();
    if (this.#socket) this.onDocumentGone();
    this.#socket = socket;
    socket.on('message', data => {
      this.#receive(socket, String(data)).catch(error => this.reportError('A message of the page failed', error));
    });
    socket.on('error', () => socket.terminate());
    socket.on('close', () => {
      if (this.#socket !== socket) return;
      this.#socket = undefined;
      this.onDocumentGone();
    });
    for (const frame of this.#waiting.splice(0)) socket.send(frame);
    if (this.#isClosed) socket.terminate();
  }

  /** Fails when the message holds something that is not data; a message to a closed page goes nowhere. */
  post(message: PageMessage): void {
    const frame = encodeTransportFrame(message, { unlimited: true });
    if (this.#isClosed) return;
    if (this.#socket) this.#socket.send(frame);
    else this.#waiting.push(frame);
  }

  close(): void {
    this.#isClosed = true;
    this.#waiting = [];
    this.#socket?.terminate();
  }

  async #receive(socket: WebSocket, frame: string): Promise<void> {
    const request = readRequest(frame);
    if (!request) return socket.terminate();
    if (!('id' in request)) {
      this.handle(request);
      return;
    }
    const answer = await this.#answer(request);
    // A document that was reloaded has other requests under the same ids.
    if (socket === this.#socket) socket.send(answer);
  }

  async #answer(request: Extract<PageRequest, { id: number }>): Promise<string> {
    const reply = { kind: 'reply', id: request.id } as const;
    try {
      return encodeReply({ ...reply, result: await this.handle(request) });
    } catch (error) {
      return encodeReply({ ...reply, error: messageOf(error) });
    }
  }
}

function encodeReply(reply: PageMessage): string {
  return encodeTransportFrame(reply, { unlimited: true });
}

function readRequest(frame: string): PageRequest | undefined {
  try {
    const message = decodeTransportFrame(frame, { unlimited: true }) as Partial<Record<string, unknown>>;
    const { kind, id, channel, args } = message;
    if (typeof channel !== 'string' || !Array.isArray(args)) return undefined;
    if (kind === 'send' || kind === 'report') return { kind, channel, args };
    return (kind === 'invoke' || kind === 'call') && typeof id === 'number' ? { kind, id, channel, args } : undefined;
  } catch {
    return undefined;
  }
}

/*
 * Carries the page's channels over one WebSocket and pairs replies with requests by number. What
 * goes to the server passes through #request, which checks the connection and the limits, then
 * keeps the promise's callbacks in #pending until a reply, a timeout or a lost connection settles
 * them. Requests are refused until connect has seen the ready frame. Events from the server go to
 * the inherited listeners. As send returns nothing, a request of its that fails is announced by a
 * window event instead.
 */
import { MAX_REQUESTS, MAX_WAITING_BYTES } from '../../../shared/protocol/browserMode';
import type { Events, Invokes, Sends } from '../../../shared/protocol/channels';
import {
  decodeTransportFrame,
  encodeTransportFrame,
  FrameTooLargeError,
  type TransportMessage,
} from '../../../shared/protocol/transport';
import { ChannelListeners } from '../ChannelListeners';
import type { ChannelClient } from '../types';
import { openExternalLink } from './openExternalLink';

interface PendingRequest {
  resolve(result: unknown): void;
  reject(failure: Error): void;
  /**
   * Undefined for a request that may wait without limit.
   */
  timeout: number | undefined;
}

const READY_TIMEOUT_MS = 30_000;
const REQUEST_TIMEOUT_MS = 30 * 60_000;
/** They are answered when all of their work is done, which may take hours. */
const LONG_REQUESTS = new Set<string>([
  'COPY_ITEMS_REQUEST',
  'BULK_UPDATE_REQUEST',
  'EXECUTE_STATEMENT_REQUEST',
  'S3_IMPORT_CONVERT_REQUEST',
  'SCHEDULED_EXPORTS_REQUEST',
] satisfies (keyof Invokes)[]);

/** The channels of a page in the user's own browser. Once its connection is lost, it stays so until the page reloads. */
export class BrowserIpcClient extends ChannelListeners implements ChannelClient {
  #socket: WebSocket | undefined;
  /**
   * Turns true with the ready frame, not when the socket opens, so nothing is sent to a backend
   * that is still starting.
   */
  #isConnected = false;
  #lastId = 0;
  readonly #pending = new Map<number, PendingRequest>();

  get isConnected(): boolean {
    return this.#isConnected;
  }

  /** Resolves when the backend is there. */
  connect(): Promise<void> {
    const socket = new WebSocket(new URL('/api/socket', location.origin.replace('http', 'ws')));
    this.#socket = socket;
    return new Promise((resolve, reject) => {
      const timeout = window.setTimeout(() => {
        reject(new Error("Sorvanta's backend did not start. Check the terminal, then reconnect."));
        socket.close();
      }, READY_TIMEOUT_MS);
      socket.addEventListener('message', ({ data }) => {
        try {
          const message = decodeTransportFrame(String(data)) as TransportMessage;
          if (message.kind !== 'ready') return this.#receive(message);
          clearTimeout(timeout);
          this.#isConnected = true;
          resolve();
        } catch (failure) {
          console.error(failure);
          // Browsers refuse the codes below 3000 that a page gives.
          socket.close(4002, 'Invalid backend response');
        }
      });
      socket.addEventListener('close', ({ reason }) => {
        clearTimeout(timeout);
        const failure = new Error(reason || 'The connection to the local server was lost.');
        // Has no effect once the promise is settled, so the same handler serves a failed start and
        // a later loss.
        reject(failure);
        this.#disconnect(failure);
      });
    });
  }

  send(channel: keyof Sends, payload?: unknown): void {
    if (channel === 'UI') {
      this.emit(payload as keyof Events);
    } else if (channel === 'BROWSER') {
      openExternalLink(String(payload));
    } else {
      const sent =
        channel === 'ITEM_OPERATION_REQUESTS'
          ? this.#sendWrites(payload as Sends[typeof channel])
          : this.#request('send', channel, payload);
      sent.catch(({ message }: Error) => {
        window.dispatchEvent(new CustomEvent('sorvanta:backend-error', { detail: message }));
      });
    }
  }

  invoke<C extends keyof Invokes>(channel: C, payload?: unknown): Promise<Invokes[C]['reply']> {
    return this.#request('invoke', channel, payload) as Promise<Invokes[C]['reply']>;
  }

  /** Many changes may be more than a message holds. They then go in parts, each when the one before is saved. */
  async #sendWrites(writes: Sends['ITEM_OPERATION_REQUESTS']): Promise<void> {
    try {
      await this.#request('send', 'ITEM_OPERATION_REQUESTS', writes);
    } catch (failure) {
      // The frame is encoded before anything reaches the socket, so this failure means that none
      // of these writes went out and sending them again in halves repeats nothing. A single write
      // that is too large cannot be split and fails. If the first half fails, the second is not
      // sent.
      if (!(failure instanceof FrameTooLargeError) || writes.length < 2) throw failure;
      const half = Math.ceil(writes.length / 2);
      await this.#sendWrites(writes.slice(0, half));
      await this.#sendWrites(writes.slice(half));
    }
  }

  async #request(kind: 'send' | 'invoke', channel: string, payload: unknown): Promise<unknown> {
    const socket = this.#socket;
    if (!this.#isConnected || socket?.readyState !== WebSocket.OPEN) {
      throw new Error('Sorvanta is disconnected. Reconnect before continuing.');
    }
    // There is no await from here to the entry in #pending, so calls made in quick succession
    // cannot slip past the limit together.
    if (this.#pending.size >= MAX_REQUESTS) {
      throw new Error('Too many operations are running. Wait for an operation to finish.');
    }
    const id = this.#lastId + 1;
    const frame = encodeTransportFrame({ kind, id, channel, args: [payload] });
    // The limit is in bytes, which the length of a string does not give: "é" has length 1 but
    // takes two bytes in UTF-8.
    if (socket.bufferedAmount + new TextEncoder().encode(frame).length > MAX_WAITING_BYTES) {
      throw new Error('Too much data is waiting to be sent. Wait and try again.');
    }
    // Taken only now, so a request that was refused above uses up no number.
    this.#lastId = id;
    // A plain send has no time limit, whatever its channel.
    const isLimited = kind === 'invoke' && !LONG_REQUESTS.has(channel);
    return new Promise((resolve, reject) => {
      const timeout = isLimited ? window.setTimeout(() => this.#giveUp(id), REQUEST_TIMEOUT_MS) : undefined;
      this.#pending.set(id, { resolve, reject, timeout });
      socket.send(frame);
    });
  }

  /** The others go on, and so does the session: it holds changes that are not saved. */
  #giveUp(id: number): void {
    const error = 'An operation timed out. Check its outcome before repeating it.';
    // Handled like a reply from the server, which removes the entry and frees its place under the
    // limit. A real reply that comes later finds no entry and changes nothing.
    this.#receive({ kind: 'reply', id, error });
  }

  #receive(message: Exclude<TransportMessage, { kind: 'ready' }>): void {
    if (message.kind === 'event') {
      this.emit(message.channel as keyof Events, message.args[0]);
      return;
    }
    if (message.kind !== 'reply' || message.id === undefined) return;
    const request = this.#pending.get(message.id);
    // Removed before it is settled, so a second reply with the same number has nothing to act on.
    this.#pending.delete(message.id);
    clearTimeout(request?.timeout);
    if (message.error) request?.reject(new Error(message.error));
    else request?.resolve(message.result);
  }

  #disconnect(failure: Error): void {
    this.#isConnected = false;
    // Copied and cleared first, so no request stays behind in #pending once the loss is announced.
    const requests = [...this.#pending.values()];
    this.#pending.clear();
    for (const { reject, timeout } of requests) {
      clearTimeout(timeout);
      reject(failure);
    }
    window.dispatchEvent(new CustomEvent('sorvanta:connection', { detail: failure.message }));
  }
}

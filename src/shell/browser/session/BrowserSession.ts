/*
 * Relays frames between a page's WebSocket and the worker thread that runs its backend. A request
 * is counted in the ledger on arrival, queued, decoded, given real file paths and posted to the
 * worker; a reply takes it out of the ledger again. Frames from the worker go to the page as they
 * are, and each one taken by the socket is acknowledged to the worker. Requests are accepted only
 * after the worker has reported ready. Once `close` has been called, `#end` is set and traffic in
 * both directions is dropped.
 */
import type { WebSocket } from 'ws';
import type { DesktopServices } from '../../../backend/messaging/desktopServices';
import { MAX_WAITING_BYTES } from '../../../shared/protocol/browserMode';
import type { SendFunction } from '../../../shared/protocol/messaging';
import {
  decodeTransportFrame,
  encodeTransportFrame,
  readFrameHeading,
  type TransportMessage,
} from '../../../shared/protocol/transport';
import { messageOf, readMember } from '../../../shared/text/causes';
import { answerServiceRequest } from './backgroundServices';
import { Heartbeat } from './Heartbeat';
import { RequestLedger } from './RequestLedger';
import type { SessionFileStore } from './SessionFileStore';
import type { SessionWorker } from './SessionWorker';

/** The messages between the page and its backend that the main process hears as well. */
const FOLLOWED_CHANNELS = ['BROWSER_UNSAVED_CHANGES', 'PROFILES_REQUEST', 'PROFILE_RESULT'] as const;
/** Called with the payload, which is outside input. Must not fail. */
export type FollowPage = (channel: (typeof FOLLOWED_CHANNELS)[number], payload: unknown) => void;

/**
 * The session takes over the socket, the worker and the files: `close` ends all three, so they
 * cannot serve another session.
 */
export interface SessionParts {
  socket: WebSocket;
  worker: SessionWorker;
  files: SessionFileStore;
  backgroundServices: DesktopServices | undefined;
  follow: FollowPage;
}

/**
 * A WebSocket close reason may hold at most 123 bytes of UTF-8, so the texts given to `close` must
 * stay short.
 */
const STOPPED = "Sorvanta's backend stopped. Reconnect before continuing.";

/** Carries the messages between one page in the user's browser and the backend that works for it. */
export class BrowserSession {
  readonly files: SessionFileStore;
  readonly #socket: WebSocket;
  readonly #worker: SessionWorker;
  readonly #heartbeat: Heartbeat;
  readonly #requests = new RequestLedger();
  /** The requests reach the backend in the order in which they came. */
  #lastRequest: Promise<void> = Promise.resolve();
  #isReady = false;
  /**
   * Set by the first `close`, and also the mark by which the other methods know that the session
   * is over.
   */
  #end: Promise<void> | undefined;
  #workerEnd: Promise<void> = Promise.resolve();

  constructor(private readonly parts: SessionParts) {
    const { socket, worker, files } = parts;
    this.#socket = socket;
    this.#worker = worker;
    this.files = files;
    this.#heartbeat = new Heartbeat(socket);
    worker.onMessage(message => void this.#receiveFromWorker(message));
    worker.onStop(error => {
      // After `close` the worker is expected to stop. A crash calls this twice, with the error and
      // then at the exit; the second `socket.close` changes nothing.
      if (this.#end) return;
      if (error) console.error('Browser backend error', error.message);
      socket.close(1011, STOPPED);
    });
    socket.on('message', (data: Buffer, isBinary) => this.#receiveFromPage(data, isBinary));
    // Last, because a message or a stop that came before the listeners would be lost.
    worker.begin();
  }

  /** Gives the page an event. */
  readonly sendEvent: SendFunction = (channel, ...args) => this.#send({ kind: 'event', channel, args });

  /** Ends the session and removes its files. */
  close(): Promise<void> {
    // Later calls get the same promise, so the worker is ended and the files are removed once.
    this.#end ??= this.#close();
    return this.#end;
  }

  /** Completes after `close`, as soon as the backend has written the changes of items that it was writing. */
  get workerEnd(): Promise<void> {
    // Meaningful only after `close` was called; before that it is a promise already fulfilled.
    return this.#workerEnd;
  }

  async #close(): Promise<void> {
    // Not awaited, since the worker may take up to 19 seconds. The assignment happens before
    // `close` returns, so a caller can read `workerEnd` right after it.
    this.#workerEnd = this.#worker.end();
    this.#heartbeat.stop();
    this.#socket.close(1001, 'Sorvanta session ended');
    await this.files.dispose();
  }

  #receiveFromPage(data: Buffer, isBinary: boolean): void {
    // Messages can still arrive while the socket is closing; they are neither counted nor passed
    // on.
    if (this.#socket.readyState !== this.#socket.OPEN) return;
    const bytes = data.length;
    if (!this.#isReady || isBinary || !this.#requests.hasRoomFor(bytes)) {
      this.#socket.close(4429, 'Too many requests or invalid request. Reconnect before continuing.');
      return;
    }
    // Counted now and not when its turn comes, or a burst of messages would pass the check before
    // any was counted.
    this.#requests.add(bytes);
    // `#passToWorker` has to handle its own failures: a rejected promise here would skip every
    // later request.
    this.#lastRequest = this.#lastRequest.then(() => this.#passToWorker(data.toString(), bytes));
  }

  #passToWorker(frame: string, bytes: number): void {
    if (this.#end) return;
    // Declared outside the `try` so that the error reply can carry it. A frame that cannot be
    // decoded is answered without an id.
    let id: number | undefined;
    try {
      const message = decodeTransportFrame(frame) as { id: number; channel: string; args: unknown[] };
      id = readMember(message, 'id') as number;
      // Only ids still unanswered are refused, as a second entry would overwrite the bytes of the
      // first. After the reply an id may be used again.
      if (this.#requests.has(id)) throw new Error('Repeated request');
      const args = this.files.prepare(message.channel, message.args);
      const prepared = encodeTransportFrame({ ...message, args });
      // Comes after the steps that may refuse the request, whose bytes the `catch` returns as
      // unnamed, and before the post, so that the reply finds its entry.
      this.#requests.name(id, bytes);
      this.#worker.post(prepared);
      // Gets the arguments as the page sent them, with file references instead of paths. A failure
      // here would release a request that the worker already has.
      this.#follow(message.channel, message.args);
    } catch (failure) {
      this.#requests.removeUnnamed(bytes);
      const error = messageOf(failure);
      this.#send({ kind: 'reply', ...(id !== undefined && { id }), error });
    }
  }

  async #receiveFromWorker(message: unknown): Promise<void> {
    if (this.#end) return;
    try {
      // Strings are frames for the page, objects are meant for this process. Without `await`, a
      // rejection would bypass the `catch` below.
      if (typeof message === 'string') return await this.#passToPage(message);
      const serviceRequest = readMember(message, 'serviceRequest');
      if (typeof serviceRequest === 'string') {
        const reply = await answerServiceRequest(this.parts.backgroundServices, serviceRequest, this.sendEvent);
        // The session may have been closed while the service was working.
        if (!this.#end) this.#worker.post({ serviceReply: reply });
      } else if (readMember(message, 'ready') === true) {
        this.#isReady = true;
        this.#send({ kind: 'ready' });
      }
    } catch (failure) {
      console.error('A result could not be delivered to the browser', failure);
      this.#socket.close(1011, 'Could not deliver a result. Reconnect before continuing.');
    }
  }

  async #passToPage(frame: string): Promise<void> {
    const heading = readFrameHeading(frame);
    if (heading?.kind === 'event' && heading.channel === 'PROFILE_RESULT') {
      this.#follow(heading.channel, readEvent(frame).args);
    }
    // The reply returns the bytes stored under its id. Without a heading there is no id to look
    // up, so only the count goes down.
    if (heading?.kind === 'reply') this.#requests.remove(heading.id);
    else if (heading === undefined) this.#requests.removeUnnamed(0);
    // Looked up before the frame is sent but announced after it, so the page has the result first.
    // If the file is missing, this throws and the connection is closed.
    const download = heading?.kind === 'event' ? await this.#findDownload(heading.channel, frame) : undefined;
    // Acknowledged only when the browser has taken it, so that the worker follows its pace.
    this.#sendFrame(frame, bytes => this.#worker.post({ ack: bytes }));
    if (download) this.sendEvent('BROWSER_DOWNLOAD_READY', download);
  }

  /** Only the ends of saves and exports are decoded: most of the others are large. */
  #findDownload(channel: string, frame: string) {
    if (channel !== 'SAVE_RESULTS_RESULT' && channel !== 'EXPORT_RESULT') return undefined;
    return this.files.completed(channel, readEvent(frame).args[0]);
  }

  #follow(channel: string, [payload]: readonly unknown[]): void {
    // `find` returns the channel with its narrow type, which `includes` would not.
    const followed = FOLLOWED_CHANNELS.find(candidate => candidate === channel);
    if (followed) this.parts.follow(followed, payload);
  }

  #send(message: TransportMessage): void {
    this.#sendFrame(encodeTransportFrame(message));
  }

  #sendFrame(frame: string, onTaken?: (bytes: number) => void): void {
    if (this.#end || this.#socket.readyState !== this.#socket.OPEN) return;
    const data = Buffer.from(frame);
    // Measured in bytes, not characters. With a limit of 32 MiB, 30 waiting and a frame of 3 end
    // the connection.
    if (this.#socket.bufferedAmount + data.length > MAX_WAITING_BYTES) {
      this.#socket.close(4429, 'Browser cannot keep up. Reconnect and fetch fewer items.');
      return;
    }
    // `ws` sends a Buffer as a binary message unless told otherwise, and the page is to get text.
    this.#socket.send(data, { binary: false }, () => onTaken?.(data.length));
  }
}

function readEvent(frame: string) {
  return decodeTransportFrame(frame) as Extract<TransportMessage, { kind: 'event' }>;
}

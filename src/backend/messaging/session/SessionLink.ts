import { MAX_WAITING_BYTES } from '../../../shared/protocol/browserMode';
import type { Invokes } from '../../../shared/protocol/channels';
import type { SendFunction } from '../../../shared/protocol/messaging';
import {
  decodeTransportFrame,
  encodeTransportFrame,
  type TransportMessage,
  type WorkerControlMessage,
} from '../../../shared/protocol/transport';

export interface WorkerPort {
  postMessage(message: string | WorkerControlMessage): void;
}

interface ServiceCall {
  resolve(result: unknown): void;
  reject(failure: Error): void;
}

/** Who sends much pauses above this, long before anything must be refused. */
const ENOUGH_BYTES = MAX_WAITING_BYTES / 4;
/** Messages of this size always go through: among them is the one that says what was refused. */
const SMALL_BYTES = 64 * 1024;

/** The way from the thread of a browser session to the main process, which passes everything on to the page. */
export class SessionLink {
  #unacknowledgedBytes = 0;
  #isClosed = false;
  #lastServiceId = 0;
  readonly #pendingServiceCalls = new Map<number, ServiceCall>();
  #waiting: (() => void)[] = [];

  constructor(private readonly port: WorkerPort) {}

  readonly sendWorkerEvent: SendFunction = Object.assign(
    ((channel, ...args) => this.postToMain({ kind: 'event', channel, args })) as SendFunction,
    { hasRoom: () => this.#hasRoom() },
  );

  postToMain(message: TransportMessage): void {
    if (this.#isClosed) return;
    const frame = encodeTransportFrame(message);
    const bytes = Buffer.byteLength(frame);
    if (bytes > SMALL_BYTES && this.#unacknowledgedBytes + bytes > MAX_WAITING_BYTES) {
      throw new Error('Browser cannot keep up with results. Reconnect and fetch fewer items.');
    }
    this.#unacknowledgedBytes += bytes;
    this.port.postMessage(frame);
  }

  /** The page has taken so much. */
  acknowledge(bytes: number): void {
    this.#unacknowledgedBytes = Math.max(0, this.#unacknowledgedBytes - bytes);
    if (this.#unacknowledgedBytes <= ENOUGH_BYTES) this.#release();
  }

  /** Asks what exists only in the main process. Waits as long as that takes. */
  callService<C extends keyof Invokes>(channel: C, payload: Invokes[C]['request']): Promise<Invokes[C]['reply']> {
    this.#lastServiceId += 1;
    const id = this.#lastServiceId;
    const reply = new Promise<unknown>((resolve, reject) => this.#pendingServiceCalls.set(id, { resolve, reject }));
    this.port.postMessage({ serviceRequest: encodeTransportFrame({ id, channel, payload }) });
    return reply as Promise<Invokes[C]['reply']>;
  }

  receiveServiceReply(frame: string): void {
    const { id, result, error } = decodeTransportFrame(frame) as { id: number; result?: unknown; error?: string };
    const call = this.#pendingServiceCalls.get(id);
    this.#pendingServiceCalls.delete(id);
    if (error) call?.reject(new Error(error));
    else call?.resolve(result);
  }

  /** Nobody hears the rest. */
  close(): void {
    this.#isClosed = true;
    this.#release();
  }

  async #hasRoom(): Promise<void> {
    if (this.#isClosed || this.#unacknowledgedBytes <= ENOUGH_BYTES) return;
    await new Promise<void>(resolve => this.#waiting.push(resolve));
  }

  #release(): void {
    for (const resume of this.#waiting.splice(0)) resume();
  }
}

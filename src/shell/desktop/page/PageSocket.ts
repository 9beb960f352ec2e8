/*
 * Shares one WebSocket between one-way messages, questions with answers and listeners. A question
 * gets a number, and its promise rests under that number until a reply with the same one settles
 * it or the closing socket rejects it. Other incoming messages go to the listeners of their kind
 * and channel, which `raise` also reaches without the socket. Frames posted before the socket
 * opens are held back and sent once it does.
 */
import { decodeTransportFrame, encodeTransportFrame } from '../../../shared/protocol/transport';
import type { PageMessage, PageRequest } from '../messages/pageMessages';

type Listener = (payload: unknown) => void;
interface PendingAnswer {
  resolve(result: unknown): void;
  reject(error: Error): void;
}

/** The page's end of the connection. What is sent before it stands waits and keeps its order. */
export class PageSocket {
  readonly #listeners = { event: new Map<string, Set<Listener>>(), notice: new Map<string, Set<Listener>>() };
  readonly #pending = new Map<number, PendingAnswer>();
  #waiting: string[] | undefined = [];
  #lastId = 0;

  constructor(private readonly socket: WebSocket) {
    socket.onopen = () => {
      for (const frame of this.#waiting ?? []) socket.send(frame);
      // From here on `#post` sends directly; earlier that would throw, because the socket is still
      // connecting.
      this.#waiting = undefined;
    };
    socket.onmessage = ({ data }) => this.#receive(decodeTransportFrame(data, { unlimited: true }) as PageMessage);
    socket.onclose = () => {
      for (const { reject } of this.#pending.values()) reject(programEnded());
      this.#pending.clear();
    };
  }

  tell(kind: 'send' | 'report', channel: string, payload: unknown): void {
    this.#post({ kind, channel, args: [payload] });
  }

  ask(kind: 'invoke' | 'call', channel: string, args: unknown[]): Promise<unknown> {
    return new Promise((resolve, reject) => {
      // Thrown inside the executor, this rejects the promise. After `onclose` has run, nothing
      // else would settle a new question.
      if (this.socket.readyState > WebSocket.OPEN) throw programEnded();
      this.#lastId += 1;
      this.#post({ kind, id: this.#lastId, channel, args });
      // Registered after posting, so a request that cannot be encoded rejects without leaving an
      // entry; no reply can arrive before this synchronous code ends.
      this.#pending.set(this.#lastId, { resolve, reject });
    });
  }

  listen(kind: 'event' | 'notice', channel: string, listener: Listener): void {
    const listeners = this.#listeners[kind].get(channel) ?? new Set();
    this.#listeners[kind].set(channel, listeners.add(listener));
  }

  /** Lets the page hear an event at once, as if the main process had sent it. */
  raise(channel: string): void {
    this.#callListeners({ kind: 'event', channel, args: [] });
  }

  #post(request: PageRequest): void {
    const frame = encodeTransportFrame(request, { unlimited: true });
    if (this.#waiting) this.#waiting.push(frame);
    else this.socket.send(frame);
  }

  #receive(message: PageMessage): void {
    if (message.kind !== 'reply') {
      this.#callListeners(message);
      return;
    }
    const pending = this.#pending.get(message.id);
    this.#pending.delete(message.id);
    if ('error' in message) pending?.reject(new Error(message.error));
    else pending?.resolve(message.result);
  }

  #callListeners({ kind, channel, args }: Exclude<PageMessage, { kind: 'reply' }>): void {
    // Works on a copy, so a listener added during delivery hears only later messages.
    for (const listener of [...(this.#listeners[kind].get(channel) ?? [])]) callGuarded(() => listener(args[0]));
  }
}

function programEnded(): Error {
  return new Error('The connection to the program has ended.');
}

/** A failure counts as an error of the page, but the next listener still gets the message. */
function callGuarded(call: () => void): void {
  try {
    call();
  } catch (error) {
    reportError(error);
  }
}

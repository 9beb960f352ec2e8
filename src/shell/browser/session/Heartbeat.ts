import type { WebSocket } from 'ws';

const INTERVAL_MS = 15_000;

/** Notices when the other end of a connection is gone without a word, and gives the connection up. */
export class Heartbeat {
  readonly #timer: NodeJS.Timeout;
  #isAlive = true;

  constructor(socket: WebSocket) {
    socket.on('pong', () => {
      this.#isAlive = true;
    });
    this.#timer = setInterval(() => {
      if (!this.#isAlive) return socket.terminate();
      this.#isAlive = false;
      socket.ping();
    }, INTERVAL_MS);
  }

  stop(): void {
    clearInterval(this.#timer);
  }
}

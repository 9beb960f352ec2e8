import type { ItemOperationResult } from '../../../shared/protocol/tables';

/** Answers come faster than a page can be drawn, so they are sent together. */
const SEND_EVERY_MS = 250;

/** In characters of JSON: a message to a browser may hold 16 MB, and its text takes several times as much. */
const MAX_MESSAGE_LENGTH = 2_000_000;

/** Sends the answers to writes as they are there. In each message they have the order of the writes. */
export class AnswerStream {
  readonly #positions: ReadonlyMap<string, number>;
  #message: ItemOperationResult[] = [];
  #length = 0;
  #timer: NodeJS.Timeout | undefined;

  constructor(
    ids: readonly string[],
    private readonly send: (results: ItemOperationResult[]) => void,
  ) {
    this.#positions = new Map(ids.map((id, index) => [id, index]));
  }

  add(result: ItemOperationResult): void {
    const { length } = JSON.stringify(result);
    if (this.#length + length > MAX_MESSAGE_LENGTH) this.flush();
    this.#message.push(result);
    this.#length += length;
    this.#timer ??= setTimeout(() => this.flush(), SEND_EVERY_MS);
  }

  /** Sends what is there. Must be called after the last answer. */
  flush(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    const results = this.#message.sort((a, b) => this.#positionOf(a) - this.#positionOf(b));
    this.#message = [];
    this.#length = 0;
    if (results.length > 0) this.send(results);
  }

  #positionOf({ id }: ItemOperationResult): number {
    return this.#positions.get(id) ?? 0;
  }
}

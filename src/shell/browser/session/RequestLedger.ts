import { MAX_REQUESTS, MAX_WAITING_BYTES } from '../../../shared/protocol/browserMode';

/** The requests of a page that the backend has still to answer. */
export class RequestLedger {
  #count = 0;
  #bytes = 0;
  readonly #bytesById = new Map<number, number>();

  hasRoomFor(bytes: number): boolean {
    return this.#count < MAX_REQUESTS && this.#bytes + bytes <= MAX_WAITING_BYTES;
  }

  add(bytes: number): void {
    this.#count += 1;
    this.#bytes += bytes;
  }

  has(id: number): boolean {
    return this.#bytesById.has(id);
  }

  /** From now on the request has an id, and is removed by it. */
  name(id: number, bytes: number): void {
    this.#bytesById.set(id, bytes);
  }

  /** A request that was refused before it had an id. */
  removeUnnamed(bytes: number): void {
    this.#count = Math.max(0, this.#count - 1);
    this.#bytes = Math.max(0, this.#bytes - bytes);
  }

  /** A request that was answered. */
  remove(id: number): void {
    this.removeUnnamed(this.#bytesById.get(id) ?? 0);
    this.#bytesById.delete(id);
  }
}

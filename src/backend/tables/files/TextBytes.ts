import { countDigits, decimalsOf, digitsOf } from '../json/shortDecimals';

/** So much is collected before it goes to the disk. */
const CHUNK_BYTES = 1024 * 1024;
const MAX_BYTES_PER_CHARACTER = 3;
const MAX_PLAIN_LENGTH = 48;
const MAX_NUMBER_LENGTH = 24;

const QUOTE = 34;
const BACKSLASH = 92;
const MINUS = 45;
const POINT = 46;
const ZERO = 48;
const FIRST_VISIBLE = 32;
const LAST_VISIBLE = 126;

/** The codes of signs that are added one by one. */
export const Sign = {
  LINE_FEED: 10,
  QUOTE,
  COMMA: 44,
  COLON: 58,
  OPENING_BRACKET: 91,
  CLOSING_BRACKET: 93,
  OPENING_BRACE: 123,
  CLOSING_BRACE: 125,
} as const;

/** Text as bytes, on its way to a file. Many short pieces are faster collected here than joined to one text. */
export class TextBytes {
  #bytes = Buffer.allocUnsafe(CHUNK_BYTES * 1.25);
  #spare = Buffer.allocUnsafe(CHUNK_BYTES * 1.25);
  #length = 0;

  /** Whether there is enough for the disk. More can still be added. */
  get isFull(): boolean {
    return this.#length >= CHUNK_BYTES;
  }

  add(text: string): void {
    const { length } = text;
    if (this.#length + length * MAX_BYTES_PER_CHARACTER > this.#bytes.length) this.#makeRoom(Buffer.byteLength(text));
    this.#length += this.#bytes.write(text, this.#length);
  }

  addSign(code: number): void {
    if (this.#length === this.#bytes.length) this.#makeRoom(1);
    this.#bytes[this.#length++] = code;
  }

  /**
   * Adds a short text of ASCII characters that no file format changes, between so many double quotes.
   * Gives false, and adds nothing, for every other text.
   */
  addPlain(text: string, quotes = 0): boolean {
    const { length } = text;
    if (length > MAX_PLAIN_LENGTH) return false;
    if (this.#length + length + 2 * quotes > this.#bytes.length) this.#makeRoom(length + 2 * quotes);
    const bytes = this.#bytes;
    let end = this.#length;
    for (let count = 0; count < quotes; count++) bytes[end++] = QUOTE;
    for (let index = 0; index < length; index++) {
      const code = text.charCodeAt(index);
      if (code < FIRST_VISIBLE || code > LAST_VISIBLE || code === QUOTE || code === BACKSLASH) return false;
      bytes[end++] = code;
    }
    for (let count = 0; count < quotes; count++) bytes[end++] = QUOTE;
    this.#length = end;
    return true;
  }

  addNumber(value: number): void {
    const size = Math.abs(value);
    const decimals = decimalsOf(size);
    if (decimals < 0) {
      this.addPlain(String(value));
      return;
    }
    if (value < 0) this.addSign(MINUS);
    this.#addDigits(digitsOf(size, decimals), decimals);
  }

  /** Writes from the last digit to the first, with the point before the decimals. */
  #addDigits(digits: number, decimals: number): void {
    if (this.#length + MAX_NUMBER_LENGTH > this.#bytes.length) this.#makeRoom(MAX_NUMBER_LENGTH);
    const count = countDigits(digits, decimals);
    let position = this.#length + count + (decimals > 0 ? 1 : 0);
    this.#length = position;
    let left = digits;
    for (let written = 0; written < count; written++) {
      if (written === decimals && written > 0) this.#bytes[--position] = POINT;
      const rest = Math.floor(left / 10);
      this.#bytes[--position] = ZERO + left - rest * 10;
      left = rest;
    }
  }

  /** Empties it. What it held stays valid until this is called once more. */
  take(): Uint8Array {
    const taken = this.#bytes.subarray(0, this.#length);
    [this.#bytes, this.#spare] = [this.#spare, this.#bytes];
    this.#length = 0;
    return taken;
  }

  #makeRoom(count: number): void {
    const larger = Buffer.allocUnsafe(this.#length + count + CHUNK_BYTES);
    this.#bytes.copy(larger, 0, 0, this.#length);
    this.#bytes = larger;
  }
}

import { DynamoValueError } from './DynamoValueError';

/** What Node adds to the language for this: many times faster than `btoa` and `atob`. */
interface NodeBuffer {
  from(text: string, encoding: 'base64'): Uint8Array<ArrayBuffer>;
  from(buffer: ArrayBufferLike, offset: number, length: number): { toString(encoding: 'base64'): string };
}
const { Buffer } = globalThis as { Buffer?: NodeBuffer };

/** `String.fromCharCode` takes its characters as arguments, whose number is limited. */
const CHUNK_BYTES = 0x8000;

/** A byte array, a raw buffer, or any typed view over one. */
export function isBinaryData(value: unknown): value is ArrayBuffer | ArrayBufferView {
  return ArrayBuffer.isView(value) || Object.prototype.toString.call(value) === '[object ArrayBuffer]';
}

export function bytesToBase64(data: unknown): string {
  if (!isBinaryData(data)) throw new DynamoValueError('Value is not binary data.');
  const bytes = ArrayBuffer.isView(data)
    ? new Uint8Array(data.buffer, data.byteOffset, data.byteLength)
    : new Uint8Array(data);
  if (Buffer) return Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength).toString('base64');
  let characters = '';
  for (let start = 0; start < bytes.length; start += CHUNK_BYTES) {
    characters += String.fromCharCode(...bytes.subarray(start, start + CHUNK_BYTES));
  }
  return btoa(characters);
}

/** The bytes of padded standard base64; blanks around the text are allowed, none inside. */
export function base64ToBytes(text: string): Uint8Array<ArrayBuffer> {
  const { buffer, byteOffset, byteLength } = base64ToBuffer(text);
  return new Uint8Array(buffer, byteOffset, byteLength);
}

/** The same as a `Buffer` where the runtime has one. */
export function base64ToBuffer(text: string): Uint8Array<ArrayBuffer> {
  const base64 = checkedBase64(text);
  if (Buffer) return Buffer.from(base64, 'base64');
  const characters = atob(base64);
  const bytes = new Uint8Array(characters.length);
  for (let index = 0; index < bytes.length; index++) bytes[index] = characters.charCodeAt(index);
  return bytes;
}

/** The text without the blanks around it, once it is sure to be padded standard base64. */
export function checkedBase64(text: string): string {
  const base64 = text.trim();
  if (!isBase64Text(base64)) throw new DynamoValueError('Binary values must be valid base64 text.');
  return base64;
}

/** Whether it is padded standard base64 without any blanks. */
export function isBase64Text(value: unknown): value is string {
  return typeof value === 'string' && value.length % 4 === 0 && /^[A-Za-z0-9+/]*={0,2}$/.test(value);
}

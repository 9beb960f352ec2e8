import { base64ToBuffer, bytesToBase64, isBinaryData } from '../values/binary';
import { isPlain, type UnknownMembers } from '../values/tags';

/** What a frame carries between the page and the backend. */
export type TransportMessage =
  | { kind: 'send' | 'invoke'; id: number; channel: string; args: unknown[] }
  /** Without an id when the request was unreadable. */
  | { kind: 'reply'; id?: number; result?: unknown; error?: string }
  | { kind: 'event'; channel: string; args: unknown[] }
  | { kind: 'ready' };

/** What passes between the main process and a session worker beside the frames. */
export type WorkerControlMessage =
  | { ready: true }
  /** The main process is done with a frame of so many UTF-8 bytes. */
  | { ack: number }
  /** Frames that carry `{ id, channel, payload }` and, in answer, `{ id, result }` or `{ id, error }`. */
  | { serviceRequest: string }
  | { serviceReply: string }
  /** The page is gone: the worker completes what it is writing, and ends. */
  | { end: true };

export interface FrameOptions {
  /** For frames that never leave this computer's own pipes. Otherwise a frame holds at most 16 MiB. */
  unlimited?: boolean;
}

const VERSION = 1;
const MAXIMUM_DEPTH = 100;
const MAXIMUM_FRAME_BYTES = 16 * 1024 * 1024;

/** A value as plain JSON that keeps dates, bytes, sets, maps, absent values and numbers of every kind. */
export function encodeTransportValue(value: unknown): unknown {
  return encodeValue(value, 0, []);
}

/** `path` holds the containers around the value; what stands in it from `depth` on is left from other branches. */
function encodeValue(value: unknown, depth: number, path: object[]): unknown {
  if (depth > MAXIMUM_DEPTH) throw tooDeep(path);
  switch (typeof value) {
    case 'undefined':
      return ['u'];
    case 'bigint':
      return ['i', String(value)];
    case 'number':
      return Number.isFinite(value) ? value : ['n', String(value)];
    case 'string':
    case 'boolean':
      return value;
    case 'object':
      return value === null ? null : encodeObject(value, depth, path);
    default:
      throw new Error('Only data can be sent to Sorvanta');
  }
}

/** A value that holds itself is noticed here: looking for one on the way down would cost more than all the rest. */
function tooDeep(path: readonly object[]): Error {
  const isCircular = new Set(path).size < path.length;
  return new Error(isCircular ? 'Circular values cannot be sent to Sorvanta' : 'Value nesting is too deep');
}

function encodeObject(value: object, depth: number, path: object[]): unknown {
  path[depth] = value;
  if (Array.isArray(value)) return ['a', encodeAll(value, depth + 1, path)];
  if (isPlain(value)) return ['o', encodeMembers(value, depth + 1, path)];
  if (value instanceof Date) return ['d', value.toISOString()];
  if (isBinaryData(value)) return ['b', bytesToBase64(value)];
  if (value instanceof Set) return ['s', encodeAll([...value], depth + 1, path)];
  if (value instanceof Map) return ['m', Array.from(value, pair => encodeAll(pair, depth + 1, path))];
  const members = value instanceof Error ? { ...value, name: value.name, message: value.message } : value;
  return ['o', encodeMembers(members, depth + 1, path)];
}

function encodeAll(parts: readonly unknown[], depth: number, path: object[]): unknown[] {
  const encoded: unknown[] = [];
  for (const part of parts) encoded.push(encodeValue(part, depth, path));
  return encoded;
}

function encodeMembers(members: object, depth: number, path: object[]): [string, unknown][] {
  const entries: [string, unknown][] = [];
  for (const name of Object.keys(members)) {
    entries.push([name, encodeValue((members as UnknownMembers)[name], depth, path)]);
  }
  return entries;
}

/** The value that `encodeTransportValue` was given. */
export function decodeTransportValue(tagged: unknown): unknown {
  return decodeValue(tagged, 0);
}

function decodeValue(tagged: unknown, depth: number): unknown {
  if (depth > MAXIMUM_DEPTH) throw new Error('Value nesting is too deep');
  if (typeof tagged !== 'object' || tagged === null) return tagged;
  if (!Array.isArray(tagged)) throw new Error('Invalid transport value');
  const [tag, content] = tagged;
  if (tag === 'u') return undefined;
  if (Array.isArray(content)) return decodeContainer(tag, content, depth + 1);
  if (typeof content === 'string') return decodeText(tag, content);
  throw new Error('Invalid transport value');
}

function decodeText(tag: unknown, content: string): unknown {
  if (tag === 'i' && /^-?\d+$/.test(content)) return BigInt(content);
  if (tag === 'n' && /^(?:NaN|-?Infinity)$/.test(content)) return Number(content);
  if (tag === 'd') return new Date(content);
  if (tag === 'b') return base64ToBuffer(content);
  throw new Error('Invalid transport value');
}

function decodeContainer(tag: unknown, parts: unknown[], depth: number): unknown {
  switch (tag) {
    case 'a':
      return parts.map(part => decodeValue(part, depth));
    case 's':
      return new Set(parts.map(part => decodeValue(part, depth)));
    case 'm':
      return new Map(parts.map(pair => decodePair(pair, depth)));
    case 'o':
      return decodeMembers(parts, depth);
    default:
      throw new Error('Invalid transport value');
  }
}

function decodePair(pair: unknown, depth: number): [unknown, unknown] {
  if (!Array.isArray(pair) || pair.length !== 2) throw new Error('Invalid transport value');
  return [decodeValue(pair[0], depth), decodeValue(pair[1], depth)];
}

function decodeMembers(entries: unknown[], depth: number): UnknownMembers {
  const members: UnknownMembers = {};
  for (const entry of entries) {
    if (!Array.isArray(entry) || entry.length !== 2 || typeof entry[0] !== 'string') {
      throw new Error('Invalid object entry');
    }
    const [name, tagged] = entry;
    const value = decodeValue(tagged, depth);
    if (name === '__proto__') {
      // An assignment would set the object's prototype.
      Object.defineProperty(members, name, { value, writable: true, enumerable: true, configurable: true });
    } else {
      members[name] = value;
    }
  }
  return members;
}

export class FrameTooLargeError extends Error {}

/** The text that carries a message from one end to the other. */
export function encodeTransportFrame(message: object, { unlimited = false }: FrameOptions = {}): string {
  const text = JSON.stringify([VERSION, encodeTransportValue(message)]);
  if (!unlimited && exceedsFrameLimit(text)) {
    throw new FrameTooLargeError('Message exceeds the 16 MB limit. Use a file import or export for larger data.');
  }
  return text;
}

/** The message of a frame. Its shape is outside input: look before you use it. */
export function decodeTransportFrame(text: string, { unlimited = false }: FrameOptions = {}): unknown {
  if (!unlimited && exceedsFrameLimit(text)) throw new Error('Message exceeds the 16 MB limit');
  const frame: unknown = JSON.parse(text);
  if (!Array.isArray(frame) || frame.length !== 2 || frame[0] !== VERSION) {
    throw new Error('Unsupported Sorvanta transport version');
  }
  return decodeTransportValue(frame[1]);
}

export type FrameHeading = { kind: 'event'; channel: string } | { kind: 'reply'; id: number };

/** What a frame of the backend is, without decoding the rest; nothing for frames of other kinds. */
export function readFrameHeading(frame: string): FrameHeading | undefined {
  const [, event, reply] = HEADING.exec(frame) ?? [];
  if (event !== undefined) return { kind: 'event', channel: event };
  return reply === undefined ? undefined : { kind: 'reply', id: Number(reply) };
}

/** Names of channels need no escape in JSON. */
const HEADING = /^\[1,\["o",\[(?:\["kind","event"\],\["channel","([^"\\]+)"\]|\["kind","reply"\],\["id",(\d+)\])/;

function exceedsFrameLimit(text: string): boolean {
  if (text.length > MAXIMUM_FRAME_BYTES) return true;
  // No character takes more than three bytes for each of its units.
  return text.length * 3 > MAXIMUM_FRAME_BYTES && new TextEncoder().encode(text).length > MAXIMUM_FRAME_BYTES;
}

import { isUtf8 } from 'node:buffer';
import { createReadStream } from 'node:fs';

const PIECE_BYTES = 256 * 1024;
/** Takes the place of what cannot be read, so that a parser comes as far as the row that has it. */
const STAND_IN = Buffer.from('\ufffd'.repeat(4));

/** A piece of a text file, which begins and ends between two characters. */
export interface TextPiece {
  bytes: Buffer;
  /** What follows these bytes in the file is no UTF-8. */
  isCutOff: boolean;
}

/** Reads a text file piece by piece and examines its encoding. Nothing comes after a piece that is cut off. */
export async function* readTextFile(filePath: string, signal: AbortSignal): AsyncGenerator<TextPiece> {
  let start: Buffer = Buffer.alloc(0);
  let isFirst = true;
  for await (const read of createReadStream(filePath, { signal, highWaterMark: PIECE_BYTES })) {
    const bytes = start.length > 0 ? Buffer.concat([start, read]) : (read as Buffer);
    const whole = wholeCharacters(bytes);
    const isText = isUtf8(whole) && !(isFirst && isUtf16(whole));
    yield isText ? { bytes: whole, isCutOff: false } : cutOff(readablePart(whole));
    if (!isText) return;
    start = bytes.subarray(whole.length);
    isFirst = false;
  }
  if (start.length > 0) yield cutOff(Buffer.alloc(0));
}

function cutOff(bytes: Buffer): TextPiece {
  return { bytes: Buffer.concat([bytes, STAND_IN]), isCutOff: true };
}

/** Leaves out a character at the end whose last bytes are yet to come. */
function wholeCharacters(bytes: Buffer): Buffer {
  for (let length = 1; length <= Math.min(3, bytes.length); length++) {
    const byte = bytes[bytes.length - length]!;
    const isContinuation = byte >> 6 === 0b10;
    if (isContinuation) continue;
    return bytesOfCharacter(byte) > length ? bytes.subarray(0, -length) : bytes;
  }
  return bytes;
}

function bytesOfCharacter(firstByte: number): number {
  if (firstByte < 0xc2 || firstByte > 0xf4) return 1;
  return firstByte < 0xe0 ? 2 : firstByte < 0xf0 ? 3 : 4;
}

/** Plain letters in UTF-16 are valid UTF-8 as well, with a zero beside each. */
function isUtf16(bytes: Buffer): boolean {
  return bytes.length > 1 && (bytes[0] === 0 || bytes[1] === 0);
}

function readablePart(bytes: Buffer): Buffer {
  if (isUtf16(bytes)) return bytes.subarray(0, 0);
  let readable = 0;
  let unreadable = bytes.length;
  while (unreadable - readable > 1) {
    const middle = (readable + unreadable) >> 1;
    if (isUtf8(wholeCharacters(bytes.subarray(0, middle)))) readable = middle;
    else unreadable = middle;
  }
  return wholeCharacters(bytes.subarray(0, readable));
}

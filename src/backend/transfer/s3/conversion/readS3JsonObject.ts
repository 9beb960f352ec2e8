import { pipeline } from 'node:stream';
import { createGunzip } from 'node:zlib';
import { parseLosslessJson } from '../../../../shared/values';
import { JsonRowParser } from '../../import/reading/JsonRowParser';
import { MAX_ROW_BYTES, TOO_LONG } from '../../import/reading/RowParser';

type Bytes = AsyncIterable<Uint8Array>;

export type JsonRow = { row: number } & (
  | {
      value: unknown;
      /** Whether the text has anything that looks like a tag. Long numbers become tags only when they are read. */
      hasTags: boolean;
      error?: undefined;
    }
  | { error: string }
);

const TAG = /"\$(?:number|binary|set|map|dynamodb(?:Number|Set))"/;
const BYTES_TO_FIND_ARRAY = 4096;

/** Reads one JSON array, or one JSON value per line, packed or not. Rows are counted from 1. */
export async function* readS3JsonObject(stream: Bytes): AsyncGenerator<JsonRow> {
  const packed = await peekStreamHead(stream, 2);
  const isPacked = packed.head[0] === 0x1f && packed.head[1] === 0x8b;
  const content = await peekStreamHead(isPacked ? unpack(packed.content) : packed.content, BYTES_TO_FIND_ARRAY);
  const isArray = /^\ufeff?\s*\[/.test(content.head.toString());
  const texts = readTexts(content.content);
  yield* isArray ? streamJsonArray(texts) : readJsonLines(texts);
}

/** Gives the first bytes of a stream, and the whole content from its start. */
async function peekStreamHead(stream: Bytes, count: number): Promise<{ head: Buffer; content: Bytes }> {
  const rest = stream[Symbol.asyncIterator]();
  const pieces: Uint8Array[] = [];
  for (let length = 0; length < count; length += pieces.at(-1)!.length) {
    const { value, done } = await rest.next();
    if (done) break;
    pieces.push(value);
  }
  async function* content(): AsyncGenerator<Uint8Array> {
    try {
      yield* pieces;
      for (let next = await rest.next(); !next.done; next = await rest.next()) yield next.value;
    } finally {
      await rest.return?.();
    }
  }
  return { head: Buffer.concat(pieces).subarray(0, count), content: content() };
}

function unpack(content: Bytes): Bytes {
  const unpacked = createGunzip();
  // A failure reaches the reader of the result.
  pipeline(content, unpacked, () => {});
  return unpacked;
}

/** Refuses what is no UTF-8, which would otherwise be imported with other letters than it has. */
async function* readTexts(content: Bytes): AsyncGenerator<string> {
  const decoder = new TextDecoder('utf-8', { fatal: true });
  const decode = (piece?: Uint8Array) => {
    try {
      return decoder.decode(piece, { stream: piece !== undefined });
    } catch {
      throw new Error('The object is not UTF-8 text.');
    }
  };
  for await (const piece of content) yield decode(piece);
  yield decode();
}

/** Gives the elements of a top-level array. */
async function* streamJsonArray(texts: AsyncIterable<string>): AsyncGenerator<JsonRow> {
  const parser = new JsonRowParser();
  let row = 0;
  let hasTags = false;
  for await (const text of texts) {
    hasTags ||= TAG.test(text);
    for (const value of parser.read(Buffer.from(text))) yield { row: ++row, value, hasTags };
  }
  try {
    parser.end();
  } catch (cause) {
    throw new Error('The JSON array is incomplete or malformed.', { cause });
  }
}

async function* readJsonLines(texts: AsyncIterable<string>): AsyncGenerator<JsonRow> {
  let row = 0;
  for await (const line of readLines(texts)) {
    row += 1;
    const text = line.trim();
    if (!text) continue;
    yield { row, ...readLine(text) };
  }
}

function readLine(text: string): { value: unknown; hasTags: boolean } | { error: string } {
  try {
    return { value: parseLosslessJson(text), hasTags: TAG.test(text) };
  } catch (failure) {
    return { error: `Line is not valid JSON: ${(failure as Error).message}` };
  }
}

async function* readLines(texts: AsyncIterable<string>): AsyncGenerator<string> {
  let rest = '';
  let count = 0;
  for await (const text of texts) {
    // A carriage return at the end may belong to a line feed that comes next.
    const lines = (rest + text).split(/\r\n|\n|\r(?!$)/);
    rest = lines.pop()!;
    count += lines.length;
    yield* lines;
    if (rest.length > MAX_ROW_BYTES) throw new Error(`Line ${count + 1} ${TOO_LONG}`);
  }
  if (rest) yield rest;
}

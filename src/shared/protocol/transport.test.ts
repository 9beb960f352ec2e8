/*
 * Pins the tagged JSON form of transport values, the values that are turned away on either side,
 * and the version and size of frames. Most tables pair a value with its literal tagged form or
 * with an error message, and small helpers build values of a chosen depth or one that holds
 * itself. A change of the tagged form breaks these literals even if encoding and decoding still
 * agree with each other.
 */
import { expect, test } from 'vitest';
import { decodeTransportFrame, decodeTransportValue, encodeTransportFrame, encodeTransportValue } from './transport';

const LIMIT = 16_777_216;
const buffer = new Uint8Array([0, 1, 2, 3, 0]);

test.each<[value: unknown, tagged: unknown]>([
  [undefined, ['u']],
  [12345678901234567890n, ['i', '12345678901234567890']],
  [Number.NaN, ['n', 'NaN']],
  [-Infinity, ['n', '-Infinity']],
  [new Date(5), ['d', '1970-01-01T00:00:00.005Z']],
  [Buffer.from([1, 2, 3]), ['b', 'AQID']],
  [
    [1, [null]],
    ['a', [1, ['a', [null]]]],
  ],
  [new Set(['a', true]), ['s', ['a', true]]],
  [
    new Map([[{}, 1n]]),
    [
      'm',
      [
        [
          ['o', []],
          ['i', '1'],
        ],
      ],
    ],
  ],
  [
    { a: undefined, b: { c: 'x' } },
    [
      'o',
      [
        ['a', ['u']],
        ['b', ['o', [['c', 'x']]]],
      ],
    ],
  ],
  [JSON.parse('{"__proto__":{"a":1}}'), ['o', [['__proto__', ['o', [['a', 1]]]]]]],
])('carries %o', (value, tagged) => {
  // Each direction is held against the literal by itself, so two matching mistakes cannot cancel
  // out. The trip through JSON text proves that the tagged form needs nothing JSON would lose, and
  // the strict comparison tells an undefined member from a missing one.
  expect(encodeTransportValue(value)).toEqual(tagged);
  expect(decodeTransportValue(JSON.parse(JSON.stringify(tagged)))).toStrictEqual(value);
});

test('carries just the part of a buffer that a view shows', () => {
  expect(encodeTransportValue(buffer.subarray(1, 4))).toEqual(['b', 'AQID']);
  expect(encodeTransportValue(new DataView(buffer.buffer, 1, 3))).toEqual(['b', 'AQID']);
});

test('an error travels by its members, name and message, without its stack', () => {
  const error = Object.assign(new TypeError('Broken'), { code: 'E1' });
  expect(decodeTransportValue(encodeTransportValue(error))).toEqual({
    code: 'E1',
    name: 'TypeError',
    message: 'Broken',
  });
});

function nested(levels: number): unknown {
  // Starts with an object and alternates: nested(2) is [{ value: 1 }].
  let value: unknown = 1;
  for (let level = 0; level < levels; level++) value = level % 2 ? [value] : { value };
  return value;
}

test('carries 100 levels, and objects that occur twice', () => {
  const shared = { a: 1 };
  // The outer array is the hundredth level, which puts the innermost 1 at depth 100, the last one
  // allowed. Both uses of shared sit side by side, not inside each other, so they are no circle.
  const value = [nested(99), shared, shared];
  expect(decodeTransportValue(encodeTransportValue(value))).toEqual(value);
});

function circular(): unknown {
  const members: Record<string, unknown> = { name: 'x' };
  members.list = [members];
  return members;
}

test.each<[message: string, value: unknown]>([
  ['Value nesting is too deep', nested(101)],
  ['Circular values cannot be sent to Sorvanta', circular()],
  ['Only data can be sent to Sorvanta', { run: () => 1 }],
])('does not send: %s', (message, value) => {
  expect(() => encodeTransportValue(value)).toThrow(message);
});

function taggedLists(levels: number): unknown {
  let tagged: unknown = 1;
  for (let level = 0; level < levels; level++) tagged = ['a', [tagged]];
  return tagged;
}

test.each<[message: string, tagged: unknown]>([
  ['Value nesting is too deep', taggedLists(101)],
  ['Invalid transport value', { a: 1 }],
  ['Invalid transport value', ['i', '1.5']],
  ['Invalid transport value', ['n', 'nan']],
  ['Invalid transport value', ['x', []]],
  ['Invalid transport value', ['a', 'text']],
  ['Invalid transport value', ['m', [[1]]]],
  ['Invalid transport value', []],
  ['Invalid object entry', ['o', [['a']]]],
  ['Invalid object entry', ['o', [[1, 1]]]],
])('does not accept: %s', (message, tagged) => {
  expect(() => decodeTransportValue(tagged)).toThrow(message);
});

test('a frame is versioned compact JSON', () => {
  const message = { kind: 'invoke', id: 1, channel: 'X', args: [] };
  // readFrameHeading matches the start of such texts, so kind must stay first and no spaces may
  // appear.
  const frame = '[1,["o",[["kind","invoke"],["id",1],["channel","X"],["args",["a",[]]]]]]';
  expect(encodeTransportFrame(message)).toBe(frame);
  expect(decodeTransportFrame(frame)).toEqual(message);
});

test.each(['[2,1]', '[1,1,1]', '{"0":1,"1":1}'])('refuses the frame %s of another version', frame => {
  expect(() => decodeTransportFrame(frame)).toThrow('Unsupported Sorvanta transport version');
});

test('a frame holds 16 MiB of UTF-8, unless it never leaves the computer', () => {
  const overhead = encodeTransportFrame({ a: '' }).length;
  // An ü takes two bytes, and an x fills an odd remainder. With 20 bytes of overhead that makes
  // 8,388,598 ü, a text of about half the limit in length, so only a count of bytes finds the
  // frame full.
  const full = { a: 'ü'.repeat((LIMIT - overhead) / 2) + 'x'.repeat((LIMIT - overhead) % 2) };
  const frame = encodeTransportFrame(full);
  expect(Buffer.byteLength(frame)).toBe(LIMIT);
  expect(decodeTransportFrame(frame)).toEqual(full);

  const larger = { a: `${full.a}x` };
  expect(() => encodeTransportFrame(larger)).toThrow(
    'Message exceeds the 16 MB limit. Use a file import or export for larger data.',
  );
  const largerFrame = encodeTransportFrame(larger, { unlimited: true });
  expect(() => decodeTransportFrame(largerFrame)).toThrow('Message exceeds the 16 MB limit');
  expect(decodeTransportFrame(largerFrame, { unlimited: true })).toEqual(larger);
});

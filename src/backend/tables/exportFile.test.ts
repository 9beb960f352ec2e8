/*
 * Exercises the writing of exports and saved texts against real files in a temporary directory.
 * Each test starts with a destination that holds "old", so a failed or cancelled write shows up as
 * changed content, and a forgotten temporary file as an extra name in the directory. The last
 * tests cover the choice of format, the wording of errors and the request handler that saves
 * results.
 */
import { chmod, lstat, mkdir, mkdtemp, readdir, readFile, rm, stat, symlink, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ExportFormat, SaveResultsRequest } from '../../shared/protocol/tables';
import type { LosslessValue } from '../../shared/values';
import { exportErrorText, exportFormatOf, saveTextFile, writeExportFile } from './exportFile';
import { handleSaveResultsRequest } from './files/saveResults';

/**
 * Both are set anew before each test, so the tests share no files.
 */
let directory: string;
let destination: string;

beforeEach(async () => {
  directory = await mkdtemp(join(tmpdir(), 'sorvanta-export-'));
  destination = join(directory, 'items');
  await writeFile(destination, 'old');
});

afterEach(async () => {
  await rm(directory, { recursive: true });
});

/**
 * Writes each argument as a batch of its own and returns the file's text. The look into the
 * directory makes each successful export also prove that it left no temporary file.
 */
async function exported(format: ExportFormat, ...batches: LosslessValue[][]): Promise<string> {
  await writeExportFile({ destination, format, batches: batches.map(items => ({ items })) });
  expect(await readdir(directory)).toEqual(['items']);
  return readFile(destination, 'utf8');
}

/**
 * Ends each text with a line break, the last one too, as the writers do.
 */
const lines = (...texts: string[]) => texts.map(text => `${text}\n`).join('');

// The long number has more digits than a JavaScript number can hold, so it travels as `$number`
// text and must come out digit for digit.
test('JSON has one item a line, whatever its attributes are called', async () => {
  const first = { a: 1, long: { $number: '12345678901234567890' }, __sorvanta__overwrite: 2 };
  const second = { set: { $set: ['é'] }, list: [{ b: null }] };
  expect(await exported('json', [first], [], [second])).toBe(
    lines(
      '[',
      '  {"a":1,"long":{"$number":"12345678901234567890"},"__sorvanta__overwrite":2},',
      '  {"set":{"$set":["é"]},"list":[{"b":null}]}',
      ']',
    ),
  );
  // Without items the brackets remain, so the file is still valid JSON.
  expect(await exported('json')).toBe('[\n]\n');
});

// Columns stand in the order in which attributes first appear over all batches, so `e,f` from the
// third batch follows `d`. Texts are quoted and numbers are not, which keeps "7" apart from 7, and
// null apart from a missing attribute. An item that is itself a wrapped value, like `$binary`,
// goes into the column `value`.
test('CSV tells types apart and has one header for all batches', async () => {
  const text = await exported(
    'csv',
    [{}],
    [
      { a: 1, b: 'x' },
      { b: 'say "hi"\nand, go', c: null, d: [1] },
    ],
    [{ 'e,f': { $number: '12345678901234567890' }, constructor: true, b: '7' }],
    [{ $binary: 'AAEC' }, { c: { b: 1 }, a: -0.5 }],
  );
  expect(text).toBe(
    lines(
      'a,b,c,d,"e,f",constructor,value',
      ',,,,,,',
      '1,"x",,,,,',
      ',"say ""hi""\nand, go",null,"[1]",,,',
      ',"7",,,12345678901234567890,true,',
      ',,,,,,"{""$binary"":""AAEC""}"',
      '-0.5,,"{""b"":1}",,,,',
    ),
  );
  // With no attributes there is no header either, so the file is empty.
  expect(await exported('csv', [])).toBe('');
});

test.each<ExportFormat>(['json', 'csv'])('%s keeps every character of short and long texts', async format => {
  // One text for each character code from 0 to 255, control characters and the quote among them.
  const signs = Array.from({ length: 256 }, (_, code) => `a${String.fromCharCode(code)}`);
  // The sizes go up and down between tiny and large: 60,000 repetitions of ten UTF-16 units make a
  // text of 600,000.
  const texts = [...signs, ...[1, 20_000, 60_000, 2, 30_000].map(count => `${count}"\n€😀`.repeat(count))];
  const items = texts.map(text => ({ text, list: [text, { [text.slice(0, 9)]: '' }] }));
  // The attribute `late` first appears in the second batch, so in CSV the rows before it need an
  // empty last cell.
  const text = await exported(format, items, [{ late: 1 }]);
  if (format === 'json') {
    expect(JSON.parse(text)).toEqual([...items, { late: 1 }]);
  } else {
    const quoted = (value: string) => `"${value.replaceAll('"', '""')}"`;
    const rows = items.map(item => `${quoted(item.text)},${quoted(JSON.stringify(item.list))},`);
    // Comparing to a boolean first keeps a failure from printing a difference between huge texts.
    expect(text === lines('text,list,late', ...rows, ',,1')).toBe(true);
  }
});

test('CSV writes every number as its shortest text', async () => {
  // Values at the edges of number formatting: -0 is written as 0, 1e21 as 1e+21, and 5e-324 is the
  // smallest positive number there is.
  const numbers = [0, -0, 7, -1.5, 0.1 + 0.2, 0.001, 0.0005, 999_999_999_999.999, 1e15, 2 ** 53, 1e21, 1e-7, 5e-324];
  // Adds four numbers in each of 19,999 rounds, which makes 80,009 with the 13 above.
  for (let index = 1; index < 20_000; index++)
    numbers.push(index / 1000, -(index ** 3) / 100, index * 977e9, 1 / index);
  const text = await exported(
    'csv',
    numbers.map(number => ({ number, list: [number] })),
  );
  expect(text === lines('number,list', ...numbers.map(number => `${number},"[${number}]"`))).toBe(true);
});

test.each<ExportFormat>(['json', 'csv'])('a cancelled %s export leaves everything as it was', async format => {
  const control = new AbortController();
  const written: number[] = [];
  const batches = [{ items: [{ a: 1 }, { a: 2 }] }, { items: [{ b: 1 }] }, { items: [] }];
  const work = writeExportFile({
    destination,
    format,
    batches,
    signal: control.signal,
    // `push` returns the new length, so the export is aborted right after the second batch was
    // reported. The third batch then meets the abort and is not counted, hence `[2, 1]`.
    onBatchWritten: count => written.push(count) === 2 && control.abort(),
  });
  await expect(work).rejects.toMatchObject({ name: 'ExportCancelledError', message: 'Export cancelled' });
  expect(written).toEqual([2, 1]);
  expect(await readdir(directory)).toEqual(['items']);
  expect(await readFile(destination, 'utf8')).toBe('old');
});

test('an export that fails on its way leaves everything as it was', async () => {
  async function* batches() {
    // Three million characters come before the failure, so it strikes an export that is well under
    // way.
    yield { items: [{ a: 'x'.repeat(3_000_000) }] };
    throw new Error('Access denied');
  }
  await expect(writeExportFile({ destination, format: 'json', batches: batches() })).rejects.toThrow('Access denied');
  expect(await readdir(directory)).toEqual(['items']);
  expect(await readFile(destination, 'utf8')).toBe('old');

  // The parent directory does not exist, so no file can be created there.
  const lost = join(directory, 'nowhere', 'items');
  await expect(writeExportFile({ destination: lost, format: 'csv', batches: [] })).rejects.toThrow('ENOENT');

  // A directory that is not empty cannot be replaced by a file. The attempt must fail without
  // leaving a temporary file next to it.
  const folder = join(directory, 'folder');
  await mkdir(join(folder, 'full'), { recursive: true });
  await expect(writeExportFile({ destination: folder, format: 'json', batches: [] })).rejects.toThrow();
  expect((await readdir(directory)).sort()).toEqual(['folder', 'items']);
});

test('saving over a link changes the file behind it, which stays as private as it was', async () => {
  const link = join(directory, 'link');
  await symlink(destination, link);
  // Readable and writable by the owner alone; a new file put in its place would not have this mode
  // by itself.
  await chmod(destination, 0o600);
  await saveTextFile(link, 'new');
  expect((await lstat(link)).isSymbolicLink()).toBe(true);
  expect(await readFile(destination, 'utf8')).toBe('new');
  // The mask removes the bits for the file type and keeps the permissions.
  expect((await stat(destination)).mode & 0o777).toBe(0o600);
});

// The message must end in the path the user chose, not in that of the temporary file with its
// `save.tmp` suffix.
test('a failed save names the file that was chosen', async () => {
  const folder = join(directory, 'missing', 'items.json');
  await expect(saveTextFile(folder, 'new')).rejects.toThrow(`ENOENT: no such file or directory, '${folder}'`);
  await expect(saveTextFile(directory, 'new')).rejects.toThrow(new RegExp(`, '${directory}'$`));
});

// Case does not matter, and an extension on a directory does not count: `/a.json/b` has none.
test('the format comes from the end of the path', () => {
  expect([exportFormatOf('/a/b.JSON'), exportFormatOf('c.csv')]).toEqual(['json', 'csv']);
  expect(() => exportFormatOf('/a.json/b')).toThrow('Export path must end in .json or .csv');
});

// A code is put in front unless the message already starts with it. Error messages are cut at 600
// characters, and `undefined`, for which JSON has no text, reads as the word.
test.each([
  {
    failure: Object.assign(new Error('Slow down'), { code: 'ThrottlingException' }),
    text: 'ThrottlingException: Slow down',
  },
  { failure: Object.assign(new Error('ENOENT: no such file'), { code: 'ENOENT' }), text: 'ENOENT: no such file' },
  { failure: new Error('x'.repeat(700)), text: 'x'.repeat(600) },
  { failure: { reason: 1 }, text: '{"reason":1}' },
  { failure: undefined, text: 'undefined' },
])('a failure reads: $text', ({ failure, text }) => {
  expect(exportErrorText(failure)).toBe(text);
});

// Each request is laid over a payload with an id and the usual destination. Where an error is
// expected, the file must still hold "old".
test.each<{ request: Partial<Record<keyof SaveResultsRequest, unknown>>; content: string; error?: string }>([
  { request: { contents: 'text' }, content: 'text' },
  { request: {}, content: '' },
  { request: { format: 'csv', items: [{ a: 1 }] }, content: 'a\n1\n' },
  { request: { items: [{ a: 1 }] }, content: 'old', error: 'Items can only be saved together with a format.' },
  { request: { format: 'csv' }, content: 'old', error: 'Items can only be saved together with a format.' },
  { request: { fileName: undefined }, content: 'old', error: 'Save destination is required' },
])('saving $request leaves the file with "$content"', async ({ request, content, error }) => {
  const send = vi.fn();
  // The spread comes last, so `fileName: undefined` really removes the destination.
  const payload = { requestId: 'r', fileName: destination, ...request } as SaveResultsRequest;
  await handleSaveResultsRequest(send)({ sender: { send } }, payload);
  const outcome = error ? { error } : { status: 'OK' };
  // Compares the whole list of calls, so a second answer or a missing one fails the test as well.
  expect(send.mock.calls).toEqual([
    ['SAVE_RESULTS_RESULT', { requestId: 'r', fileName: payload.fileName, ...outcome }],
  ]);
  expect(await readFile(destination, 'utf8')).toBe(content);
  expect(await readdir(directory)).toEqual(['items']);
});

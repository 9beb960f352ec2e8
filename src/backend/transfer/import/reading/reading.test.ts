/*
 * Writes small and large CSV and JSON files into a temporary home and checks which rows `readRows`
 * gives back, or with which message it fails. The helpers `csv` and `json` go through `read`,
 * which gathers the rows of all batches into one list, so the tests compare whole files. One table
 * of cases feeds `CsvRowParser` directly, because what it learns from quotes is in its `hints` and
 * not in the rows. All tests share one home, which is made before the first and disposed of after
 * the last.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { createHome, type Home } from '../../../../../test/support/home';
import { CsvRowParser } from './CsvRowParser';
import { readRows } from './readRows';

let home: Home;
beforeAll(async () => {
  home = await createHome();
});
afterAll(() => home.dispose());

/**
 * Each call overwrites the file of its extension, so two calls for the same extension must not
 * overlap: await one before starting the next. The key is `id` in every test, which matters where
 * a key column is read differently from others.
 */
async function read(extension: string, content: string | Buffer): Promise<unknown[]> {
  const filePath = join(home.directory, `rows${extension}`);
  await writeFile(filePath, content);
  const all: unknown[] = [];
  for await (const { rows } of readRows({ filePath, extension, keyNames: ['id'] }, new AbortController().signal)) {
    all.push(...rows);
  }
  return all;
}

const csv = (content: string | Buffer) => read('.csv', content);
const json = (content: string | Buffer) => read('.json', content);

test('quotes tell texts from numbers, and an odd number keeps its text', async () => {
  // Without quotes `007` is a number whose digits stay in a `$number` tag, while `"007"` is a
  // text. `1e400` is too large for a JavaScript number, so it keeps its text too. A cell with
  // nothing in it is undefined, but `""` is an empty text, and the blank line gives no row.
  const rows = await csv('\ufeffid, n ,__proto__\r\n007,"007",null\r\n\r\n1.5,,"null"\r\n"a ""b"",\nc",1e400,""');
  // Compared as entries because `__proto__` in an object literal would set the prototype instead
  // of naming a member, and because `toEqual` treats an undefined member like a missing one.
  expect(rows.map(row => Object.entries(row as object))).toEqual([
    [
      ['id', { $number: '007' }],
      ['n', '007'],
      ['__proto__', null],
    ],
    [
      ['id', 1.5],
      ['n', undefined],
      ['__proto__', 'null'],
    ],
    [
      ['id', 'a "b",\nc'],
      ['n', { $number: '1e400' }],
      ['__proto__', ''],
    ],
  ]);
});

// An undefined `json` means that the quotes tell nothing about the file, an empty list that they
// do but no column holds JSON. With `"[1]"`, `"[x"` and `"[2]"` two of three texts parse, so the
// column counts as JSON; with one of two it is listed in `among` instead.
test.each([
  {
    fault: 'are trusted where only texts have them',
    lines: 'id,flag,list\n"1",true,"[1]"\n2,"true","[2]"',
    json: ['list'],
  },
  {
    fault: 'are not trusted where all cells have them',
    lines: '"id","flag","list"\n"1","true","[1]"',
    json: undefined,
  },
  { fault: 'are not trusted where a text has none', lines: 'id,flag,list\n1,true,"[1]"\n2,no,"[2]"', json: undefined },
  {
    fault: 'tell JSON in a column with a few other texts',
    lines: 'id,flag,list\n1,true,"[1]"\n2,,"[x"\n3,,"[2]"',
    json: ['list'],
  },
  {
    fault: 'tell no JSON in a column of other texts',
    lines: 'id,flag,list\n1,true,"[1]"\n2,,"[x"',
    json: [],
    among: ['list'],
  },
  { fault: 'tell no JSON where it only looks so', lines: 'id,flag,list\n1,true,"[new]"\n2,,"old"', json: [] },
])('quotes $fault', async ({ lines, json, among = [] }) => {
  const parser = new CsvRowParser(['id']);
  // The last line has no line break, so its row is complete only once `end` says that nothing
  // follows.
  parser.read(Buffer.from(lines));
  parser.end();
  expect(parser.hints).toMatchObject({ jsonColumns: json, textColumnsWithJson: among });
});

test('blanks around a cell are left out, but not those in quotes', async () => {
  // The two blanks inside `Ann  Lee` stay and so does the one at the end of `"p03 "`, while
  // `\tnull` still reads as null.
  expect(await csv('id ,name, age, ok\r\np02 , Ann  Lee, 22 , true\r\n"p03 ", "Doe, Ann" ,\tnull, \r\n')).toEqual([
    { id: 'p02', name: 'Ann  Lee', age: 22, ok: true },
    { id: 'p03 ', name: 'Doe, Ann', age: null, ok: undefined },
  ]);
});

test('only a key may be a text that says "true" without quotes', async () => {
  // DynamoDB keys cannot be booleans, so the same cell gives a text in the key column and a
  // boolean beside it.
  expect(await csv('id,flag\ntrue,true')).toEqual([{ id: 'true', flag: true }]);
});

test('rows are whole however the file falls into pieces', async () => {
  // Characters of two to four bytes and escapes stand on every border between two pieces sooner or later.
  const rows = Array.from({ length: 30_000 }, (_, index) => ({
    id: index,
    text: `é€😀\ufeff"\\[{,${'x'.repeat(index % 17)}`,
  }));
  // The byte order mark before the array must be dropped, but the one inside each text must
  // survive. The indentation also spreads every row over several lines.
  expect(await json(`\ufeff ${JSON.stringify(rows, null, 1)}\n`)).toEqual(rows);
  const lines = rows.map(({ id, text }) => `${id},"${text.replaceAll('"', '""')}"`);
  expect(await csv(`id,text\n${lines.join('\n')}`)).toEqual(rows);
});

test('numbers of a JSON file keep their digits', async () => {
  // The long number is beyond 2^53 and would lose digits as a JavaScript number, so it comes as a
  // tag. Elements that are no objects pass the reader; `convertImportRow` is what refuses them.
  expect(await json('[{"id":12345678901234567890},7,[]]')).toEqual([
    { id: { $number: '12345678901234567890' } },
    7,
    [],
  ]);
  expect(await json(' [ ] ')).toEqual([]);
});

describe('what is wrong with a file is said with the row', () => {
  // Plain letters in UTF-16 are their ASCII bytes with zero bytes between them, which is valid
  // UTF-8 as well, so a strict decoder alone would not notice this file.
  const utf16 = Buffer.from('id\n1\n', 'utf16le');
  // Rows count from 1 below the header. The euro sign has three bytes, and cutting off the last
  // one leaves a character that never ends.
  test.each<[string, string | Buffer, string]>([
    ['is empty', '', 'CSV import file is empty; expected a header row.'],
    ['has an open quote', 'id\n1\n"2\n3', 'Row 2 below the header has a cell whose closing quote is missing.'],
    ['has a stray quote', 'id\n1\n2"3', 'Row 2 below the header has a quote inside a cell'],
    ['has text behind a quote', 'id\n"1"2\n', 'Row 1 below the header has text between a closing quote'],
    ['has it behind a blank', 'id\n"1" 2\n', 'Row 1 below the header has text between a closing quote'],
    ['has a longer row', 'id\n1\n2,3', 'Row 2 below the header has 2 cells, but the header has 1 cell.'],
    ['is Latin-1', Buffer.from('id\n1\nMünchen\n', 'latin1'), 'Row 2 below the header is not UTF-8 text.'],
    ['ends in a character', Buffer.from('id\n1\n2€').subarray(0, -1), 'Row 2 below the header is not UTF-8 text.'],
    ['is UTF-16', utf16, 'The header row is not UTF-8 text.'],
    ['is UTF-16 and says so', Buffer.from(`\ufeff${utf16}`, 'utf16le'), 'The header row is not UTF-8 text.'],
    ['never ends a line', `id\n1\n${'x'.repeat(5 * 1024 ** 2)}`, 'Row 2 below the header is longer than 4 MB.'],
  ])('a CSV file that %s', async (_fault, content, message) => {
    // `toThrow` with a text asks only that the message contains it, so several cases give just a
    // part of the sentence.
    await expect(csv(content)).rejects.toThrow(message);
  });

  // In the file that is cut off, the last `]` stands inside an open text and closes nothing. The
  // name `a` may return on other levels, as it does in row 2, and fails only where one object has
  // it twice. A comma before the end makes an empty second row.
  test.each<[string, string | Buffer, string]>([
    ['is empty', ' ', 'JSON import file is empty; expected a top-level array.'],
    ['is an object', '{"id":1}', 'JSON imports must contain one top-level array of objects.'],
    ['goes on after the array', '[{"id":1}] x', 'JSON import contains data after the top-level array.'],
    ['is cut off', '[{"id":1},{"id":"]', 'before the top-level array was complete. Row 2 is the last one.'],
    ['mixes up brackets', '[{"id":1},{"id":[2}]', 'mismatched or unbalanced brackets. See row 2.'],
    ['lacks a comma', '[{"id":1},{"id":2} {"id":3}]', 'Row 2 is not valid JSON:'],
    ['has a name twice', '[{"a":{"$number":"1"}},{"b":{"a":1e99,"c":[{"a":2,"a":3}]}}]', 'Row 2 has "a" twice in'],
    ['has a comma too many', '[{"id":1},]', 'Row 2 is not valid JSON:'],
    ['is Latin-1', Buffer.from('[{"id":1},{"id":"ü"}]', 'latin1'), 'Row 2 is not UTF-8 text.'],
    ['has an endless row', `[1,"${'x'.repeat(5 * 1024 ** 2)}`, 'Row 2 is longer than 4 MB.'],
  ])('a JSON file that %s', async (_fault, content, message) => {
    await expect(json(content)).rejects.toThrow(message);
  });
});

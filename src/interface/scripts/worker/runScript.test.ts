/*
 * Runs short scripts through runScript against a database whose invoke function is faked, and
 * compares the outcome that the page would get. The tests cover when calls are sent, how failures
 * arrive, which names a script can see, and how numbers and odd rows come out. Scripts with a
 * terminal scope and those without one are tested apart, since they see different names.
 */
import { expect, test, vi } from 'vitest';
import type { TerminalScope } from '../scriptMessages';
import { createTerminalDb } from './createTerminalDb';
import { runScript } from './runScript';

const terminal: TerminalScope = { tableName: 'notes', keyNames: ['id'], items: [{ id: 1 }], modulesAddress: undefined };

function openDb() {
  const invoke = vi.fn(async () => ({ result: { Count: 1 } }));
  return { invoke, db: createTerminalDb(invoke) };
}

test('a call is sent once, and only when somebody waits for it', async () => {
  const { invoke, db } = openDb();
  db.get({ TableName: 'notes' });
  // Sending takes one microtask even after it is asked for, so one has to pass before the absence
  // of a call means anything.
  await Promise.resolve();
  expect(invoke).not.toHaveBeenCalled();
  const request = db.put({ Item: { sizes: db.createSet(1) } });
  // Waits once through `then` and once through `promise()`; both get the result of a single call.
  expect([await request, await request.promise()]).toEqual([{ Count: 1 }, { Count: 1 }]);
  const Item = { sizes: { wrapperName: 'Set', values: [1], type: 'Number' } };
  expect(invoke.mock.calls).toEqual([[{ method: 'put', params: { Item } }]]);
});

test('a failed call fails in the script with all that is known', async () => {
  const error = { message: 'Too fast', name: 'ThrottlingException', code: 'ThrottlingException', statusCode: 400 };
  const db = createTerminalDb(async () => ({ error }));
  await expect(db.scan({}).promise()).rejects.toMatchObject(error);
});

test("the user's own script gets the table, its keys and its items", async () => {
  // Each shorthand name would throw a ReferenceError if it were not in scope. The table has one
  // key name, so skName exists but is undefined.
  const code = 'const transform = data => [{ ...keyOf(data[0]), TableName, keys, pkName, none: skName === undefined }]';
  expect(await runScript({ code, terminal }, openDb().db)).toEqual({
    status: 'done',
    rows: [{ id: 1, TableName: 'notes', keys: ['id'], pkName: 'id', none: true }],
    wasPromise: false,
  });
  // The scope has no modulesAddress, as in a browser, so require fails with an explanation.
  const modules = await runScript({ code: 'const transform = () => require("fs")', terminal }, openDb().db);
  expect(modules).toMatchObject({ text: expect.stringMatching(/^Node modules are available in the desktop terminal/) });
});

test('a script calculates with the numbers of the database, and puts them back as they were', async () => {
  // The test uses both forms of exact numbers: a wrapper from the database and a tag in the items.
  const total = { wrapperName: 'NumberValue', value: '12.5' };
  const db = createTerminalDb(async () => ({ result: { Item: { total, tags: new Uint8Array(2) } } }));
  // The backslashes leave the inner template to the script. It asks for text and gets "12.5",
  // while the sum and the comparison ask for a number: 12.5 + 1 is 13.5.
  const code = `const transform = async ([{ long }]) => {
    const { total } = (await db.get({})).Item
    return [{ sum: total + 1, isMore: total > 9, text: \`\${total}\`, rounded: Math.round(long / 1e19), total, long }]
  }`;
  const long = { $number: '12345678901234567890' };
  const outcome = await runScript({ code, terminal: { ...terminal, items: [{ long }] } }, db);
  // The wrapper comes back as the plain number 12.5, but the long one keeps its tag, because a
  // double cannot hold its twenty digits exactly. Divided by 1e19 it is about 1.23, which rounds
  // to 1.
  const rows = [{ sum: 13.5, isMore: true, text: '12.5', rounded: 1, total: 12.5, long }];
  expect(outcome).toEqual({ status: 'done', rows, wasPromise: true });
});

test('a row that a script gives twice is two rows, and one with a value that cannot be stored keeps the others', async () => {
  const code = 'const transform = ([item]) => [item, item, { id: 2, sum: NaN, nothing: undefined }, [1], 5n]';
  const outcome = await runScript({ code, terminal }, openDb().db);
  const { rows = [] } = outcome as { rows?: object[] };
  // NaN becomes text and undefined becomes null, so both members stay visible; what is no record,
  // such as the list and the bigint, is put under "value".
  expect(rows).toEqual([{ id: 1 }, { id: 1 }, { id: 2, sum: 'NaN', nothing: null }, { value: [1] }, { value: 5 }]);
  // Five different objects: the item given twice must not be the same object in two rows.
  expect(new Set(rows).size).toBe(5);
});

// These scripts have no terminal scope, so the value of the last statement decides the outcome. A
// database request counts as a promise, and a thrown text is taken as the message, while a thrown
// object is shown as JSON.
test.each([
  { code: 'db.scan({})', outcome: { status: 'done', wasPromise: true } },
  { code: 'const a = 1; a + 1', outcome: { status: 'done', wasPromise: false } },
  { code: 'throw "No"', outcome: { status: 'failed', text: 'No', hasMessage: true, wasPromise: false } },
  {
    code: 'Promise.reject({ code: 5 })',
    outcome: { status: 'failed', text: '{"code":5}', hasMessage: false, wasPromise: true },
  },
  { code: 'keyOf', outcome: { status: 'failed', text: 'keyOf is not defined' } },
  { code: 'terminal', outcome: { status: 'failed', text: 'terminal is not defined' } },
])('a script that a service wrote has a database and nothing else: $code', async ({ code, outcome }) => {
  // Keeps what the cases print out of the test output.
  vi.spyOn(console, 'error').mockReturnValue();
  vi.spyOn(console, 'log').mockReturnValue();
  expect(await runScript({ code }, openDb().db)).toMatchObject(outcome);
});

/*
 * Covers the export of a script as a program, the even writing of scripts, and one template run
 * against a table. For the export, `exportFor` builds and formats a program, and `run` executes it
 * with fakes in place of the SDK, the console and the process. The tests can thus check what the
 * program asks for and prints, and not just how its text looks.
 */
import { expect, test, vi } from 'vitest';
import { NOTES, openEditedTable } from '../../../../test/support/editedTable';
import { createFakePlatform } from '../../../../test/support/fakePlatform';
import { setPlatform } from '../../platform';
import { createTerminalDb } from '../../scripts/worker/createTerminalDb';
import { runScript } from '../../scripts/worker/runScript';
import { endpointOfProfile, type ProfileRecord, type TabRecord } from '../../state/tabs';
import { formatJavaScript } from '../../utils/formatJavaScript';
import { newFilterExpression } from '../query/state/newFilterExpression';
import { newQueryState } from '../query/state/queryReducer';
import type { FilterExpression } from '../types';
import { exportTerminalScript } from './exporting/exportTerminalScript';
import { FIRST_SCRIPT, TERMINAL_TEMPLATES } from './terminalScripts';

/**
 * Ends in a line comment, so whatever the template puts behind the script has to begin on a new
 * line, or it would become part of the comment.
 */
const SCRIPT = 'const transform = items => items.map(keyOf) // all';
/**
 * With `id` as the only key, `keyOf` reduces an item to its `id`.
 */
const schema = {
  TableName: 'notes',
  KeySchema: [{ AttributeName: 'id', KeyType: 'HASH' as const }],
  AttributeDefinitions: [{ AttributeName: 'id', AttributeType: 'S' as const }],
};

/**
 * Not async on purpose of its callers' checks: an error from `exportTerminalScript` is thrown at
 * once, and only the formatting gives a promise.
 */
function exportFor(profile: string, script = SCRIPT, filters: Partial<FilterExpression>[] = []): Promise<string> {
  setPlatform(createFakePlatform());
  const tab = { key: 't', title: 'notes', tablePath: `${profile}#eu-west-1#notes`, schema } as TabRecord;
  const filterExpressions = filters.map(filter => ({ ...newFilterExpression(), ...filter }));
  // Only `own` has a stored endpoint here. For the other profiles the result rests on the name
  // alone.
  const endpoint = endpointOfProfile(
    { profiles: [{ name: 'own', endpointUrl: 'http://db:8000' } as ProfileRecord] },
    profile,
  );
  return formatJavaScript(
    exportTerminalScript({ tab, query: { ...newQueryState(), filterExpressions }, endpoint }, script),
  );
}

/** Runs the program with a stand-in for the SDK, and gives what it asked for and what it printed. */
async function run(program: string) {
  const second = { Items: [{ id: 'b' }] };
  // The `LastEvaluatedKey` makes the program ask again with it as `ExclusiveStartKey`, which gets
  // the second page. That page has no such key and ends the loop.
  const first = { Items: [{ id: 'a', text: 'x' }], LastEvaluatedKey: { id: 'a' } };
  const request = vi.fn(({ ExclusiveStartKey: start }) => ({ promise: async () => (start ? second : first) }));
  // A `function`, because the program calls it with `new`, which an arrow function does not allow.
  // The object it returns takes the place of the new instance.
  const client = vi.fn(function client() {
    // Scan and query share one mock, so a test need not know which of them the filters lead to.
    return { scan: request, query: request, createSet: (values: unknown) => new Set(values as []) };
  });
  // Keeps the digits as a string, so that a number rounded on its way into the program would show.
  const Converter = { output: ({ N }: { N: string }) => ({ exact: N }) };
  const sdk = { DynamoDB: { DocumentClient: client, Converter } };
  const print = vi.fn();
  const exit = vi.fn();
  // The parameters hide the globals of the same names from the program. `require` gives the SDK
  // for any package name, and `exit` only records its call, so the test process goes on.
  new Function('require', 'console', 'process', program)(() => sdk, { log: print, error: print }, { exit });
  // The program prints its result before it exits with 0, so `print` has been called by then.
  // After a failure it prints the error but does not exit, and the poll runs out.
  await expect.poll(() => exit).toHaveBeenCalledWith(0);
  // `options` and `params` are lists of arguments, hence the arrays around the expected objects.
  // The program reuses one request object for its pages and the mock keeps a reference to it, so
  // `params` shows its state after the last page.
  return { options: client.mock.calls[0], params: request.mock.calls[0], printed: print.mock.calls[0]?.[0] };
}

test('the exported program finds the same items on all pages, with numbers and bytes as they are', async () => {
  const program = await exportFor('dev', SCRIPT, [
    { attributeName: 'long', attributeType: 'Number', operator: '=', attributeValue: '12345678901234567890' },
    { attributeName: 'photo', attributeType: 'Binary', operator: '=', attributeValue: 'AAEC' },
  ]);
  expect(program).toMatch(/^\/\/ Run it using: AWS_PROFILE="dev" node script.js\n/);
  const { options, params, printed } = await run(program);
  expect(options).toEqual([{ region: 'eu-west-1' }]);
  expect(params).toMatchObject([{ TableName: 'notes', FilterExpression: expect.any(String) }]);
  const [{ ExpressionAttributeValues }] = params as unknown as [{ ExpressionAttributeValues: object }];
  // As a JavaScript number, 12345678901234567890 would lose its last digits. `AAEC` has to arrive
  // as the three bytes it encodes, not as a string.
  expect(Object.values(ExpressionAttributeValues)).toEqual([{ exact: '12345678901234567890' }, Buffer.from([0, 1, 2])]);
  // The item `a` had a `text` as well. Its absence shows that the script's `transform` ran on the
  // items of both pages.
  expect(JSON.parse(printed)).toEqual([{ id: 'a' }, { id: 'b' }]);
});

test.each([
  { profile: 'Local DynamoDB — http://localhost:8000', options: { endpoint: 'http://localhost:8000' } },
  { profile: 'Local DynamoDB — mine', options: {} },
  { profile: 'own', options: { endpoint: 'http://db:8000' } },
])('the program for $profile targets $options', async ({ profile, options }) => {
  const program = await exportFor(profile);
  expect((await run(program)).options).toEqual([{ region: 'eu-west-1', ...options }]);
  // Only the profile whose name itself ends in an address gets the remark about a local endpoint;
  // `own` has an endpoint too, yet is still named in `AWS_PROFILE`.
  const isAnonymous = profile.endsWith('8000');
  expect(program).toContain(isAnonymous ? `the local endpoint ${options.endpoint};` : `AWS_PROFILE="${profile}"`);
});

test('a profile with an odd name runs nothing, neither in the program nor in the shell', async () => {
  // U+2028 ends a line in JavaScript. Left in the opening comment, it would turn `throw 1` into a
  // statement of the program, while an unescaped `$(id)` would be carried out by the shell.
  const program = await exportFor('a\u2028throw 1;$(id)');
  expect((await run(program)).options).toEqual([{ region: 'eu-west-1' }]);
  expect(program).toContain('AWS_PROFILE="a throw 1;\\$(id)" node script.js\n');
});

test.each([
  { reason: 'No value is known for {{text}}', filter: { attributeName: 'note', attributeValue: '{{text}}' } },
  { reason: '1 filter group is not closed.', filter: { attributeName: 'note', groupStart: true } },
])('filters for which a program would find other items are not exported: $reason', ({ reason, filter }) => {
  // The filters are refused before there is any text to format, so the error comes as a throw and
  // not as a rejected promise.
  expect(() => exportFor('dev', SCRIPT, [filter])).toThrow(reason);
});

test('only a script that fetches needs the package for it', async () => {
  expect(await exportFor('dev')).not.toContain('node-fetch');
  expect(await exportFor('dev', 'const transform = () => fetch("x")')).toContain(
    'const fetch = require("node-fetch")\n',
  );
});

test('a script is written evenly, or refused when it has a mistake', async () => {
  expect(await formatJavaScript('function  transform(data){\n      return data ;}')).toBe(
    'function transform(data) {\n  return data\n}\n',
  );
  await expect(formatJavaScript('function transform( {')).rejects.toMatchObject({ name: 'SyntaxError' });
  // Entries without a text drop out through the empty default. The others have to be stored just
  // as the formatter writes them, so a new template with a semicolon at the end of a statement
  // fails here.
  for (const text of [FIRST_SCRIPT, ...TERMINAL_TEMPLATES.flatMap(({ text = [] }) => text)]) {
    expect(await formatJavaScript(text)).toBe(text);
  }
});

test('the template that adds an attribute brings no deleted item back', async () => {
  const table = await openEditedTable([{ id: 'a' }, { id: 'b' }]);
  // Taken before the removal, so the script still gets `a` although the table no longer has it.
  const items = table.rows();
  await table.remove('a');
  const { text: code = '' } = TERMINAL_TEMPLATES.find(({ label }) => label.startsWith('Add new attribute'))!;
  // Each call is pointed at the open table, whatever path the request carries.
  const db = createTerminalDb(request =>
    table.fake.channelClient.invoke('TERMINAL_DB_OPERATION', { ...request, tablePath: NOTES }),
  );
  const terminal = { tableName: 'notes', keyNames: ['id'], items, modulesAddress: undefined };
  const outcome = await runScript({ code, terminal }, db);
  const b = { id: 'b', newField: '1' };
  // The row for `a` reports the missing item in place of an updated one; the order of the rows
  // does not matter.
  expect(outcome).toMatchObject({ rows: expect.arrayContaining([b, { notInTable: { id: 'a' } }]) });
  // The rows alone would not prove it: an update that creates missing items would have left an `a`
  // in the table.
  expect(await table.stored()).toEqual({ b });
  await table.close();
});

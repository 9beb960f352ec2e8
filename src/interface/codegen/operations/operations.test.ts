// @vitest-environment node
import { runInNewContext } from 'node:vm';
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import { missingFor, type SnippetRunner, snippetRunner } from '../../../../test/support/snippets/toolchains';
import { startTableSession, type TableSession } from '../../../../test/support/tableSession';
import { readOperation } from '../../../backend/tables/operations/readOperation';
import { normalizeItem } from '../../../shared/values';
import { renderJavaScriptOperation } from './programs/renderJavaScriptOperation';
import { renderPythonOperation } from './programs/renderPythonOperation';
import { buildOperationParams } from './request/buildOperationParams';
import type { OperationFormData, OperationTable, OperationType } from './request/OperationFormData';
import { renderTransactionCode } from './transactions/renderTransactionCode';
import { transactionTemplate } from './transactions/transactionTemplate';
import { validateTransaction } from './transactions/validateTransaction';

/**
 * A text partition key and a numeric sort key, so the tests cover both a key that is kept as text
 * and one that must be turned into a number.
 */
const table: OperationTable = {
  TableName: 'Notes',
  KeySchema: [
    { AttributeName: 'pk', KeyType: 'HASH' },
    { AttributeName: 'n', KeyType: 'RANGE' },
  ],
  AttributeDefinitions: [
    { AttributeName: 'pk', AttributeType: 'S' },
    { AttributeName: 'n', AttributeType: 'N' },
  ],
};
/**
 * The profile name holds the end of a block comment, the end of a docstring, a backslash and a
 * shell substitution. Each program rendered with it must still parse, although the name is quoted
 * in its comments.
 */
const place = { profileName: 'a*/ process.exit() """ \\N $(id)', region: 'eu-west-1' };

/** Everything that DynamoDB allows, as the user writes it. */
const ODD_ITEM = String.raw`{
  "pk": "a \"b\" \\ \u0000 \u2028 */ \n // Operation Succeeded",
  "n": 12345678901234567890,
  "__proto__": { "__proto__": "kept" },
  "a-b": [1.50, -0.1, true, null, [], {}],
  "set": { "$set": [{ "$number": "1.0000000000000000001" }, 2] },
  "texts": { "$set": ["Decimal(1)"] },
  "files": { "$set": [{ "$binary": "AAE=" }] },
  "file": { "$binary": "AAEC" },
  "map": { "$map": { "$number": "5" } },
  "code": { "javaScript": "process.exit()", "python": "exit()" }
}`;

/**
 * JSON.parse would round the 20 digits of "n" to the nearest double, so the number is swapped for
 * a text tag before parsing. The result is what the tests expect to get back from ODD_ITEM.
 */
const oddItem = normalizeItem(
  JSON.parse(ODD_ITEM.replace('12345678901234567890', '{ "$number": "12345678901234567890" }')),
);

describe('the program of an operation', () => {
  // Gives params and problems next to the JavaScript text, so a test can compare the request with
  // the program that was written from it.
  const build = (type: OperationType, form: OperationFormData) => {
    const operation = buildOperationParams(form, table, type);
    const program = renderJavaScriptOperation(operation, type, place);
    return { ...operation, program };
  };
  // The blanks and zeros around the sort key are deliberate: for an attribute of type N, " 007 "
  // has to arrive as 7.
  const key = { partitionKey: 'a', sortKey: ' 007 ' };
  // Goes the whole way from form to program text and back to the request that readOperation finds
  // there, so form, renderer and reader are checked together. A key in the given form replaces the
  // default one, because it is spread later.
  const requestOf = (type: OperationType, form: OperationFormData) => {
    const { program, problems } = build(type, { key, ...form });
    expect(problems).toEqual([]);
    return readOperation(program).params;
  };

  // No key is typed here, so "pk" and "n" come from the JSON alone.
  test('writes every item as the user typed it', () => {
    const { program, problems } = build('put', { item: ODD_ITEM });
    expect(problems).toEqual([]);
    expect(readOperation(program)).toMatchObject({ method: 'put', region: 'eu-west-1' });
    expect(readOperation(program).params.Item).toEqual(oddItem);
  });

  // The entries are regrouped by clause, so REMOVE is entered first but written after SET.
  // Conditions take their placeholders before updates: "a-b" becomes #a_b, and the attribute
  // really called "a_b" has to move on to #a_b_2. The second condition names no operator and is
  // joined with AND; the OR of the last one joins nothing and is dropped.
  test('changes what the form says, under conditions', () => {
    // A value such as { inc: 'one' } has no number in it and stays a map, while { sign: 1, inc: 2
    // } becomes "#count + 2" and { attribute: 'other', dec: 0.5 } becomes "#other - 0.5", each
    // number through its own placeholder. The elements '1' and ' 2.5' all read as numbers and give
    // a number set; 'x ' does not, so its set stays text, with '1' and the trailing blank kept.
    expect(
      requestOf('update', {
        updateExpressions: [
          { expression: 'REMOVE', path: 'a_b' },
          { expression: 'SET', path: 'address.lines[1]', value: { inc: 'one' } },
          { expression: 'SET', path: 'count', value: { sign: 1, inc: 2 } },
          { expression: 'SET', path: 'count', value: { attribute: 'other', dec: 0.5 } },
          { expression: 'DELETE', path: 'sizes', values: ['1', ' 2.5'] },
          { expression: 'DELETE', path: 'tags', values: ['1', 'x '] },
        ],
        conditionExpressions: [
          { expression: 'attribute_exists', attribute: 'pk', nextExpressionOperator: 'OR' },
          { expression: 'begins_with', attribute: 'a-b', value: 'x' },
          { expression: '<=', attribute: 'items[2].price', value: 3, nextExpressionOperator: 'OR' },
        ],
      }),
    ).toEqual({
      TableName: 'Notes',
      Key: { pk: 'a', n: 7 },
      ConditionExpression:
        'attribute_exists(#pk) OR begins_with(#a_b, :cond_a_b_1) AND #items[2].#price <= :cond_items_price_2',
      ReturnValuesOnConditionCheckFailure: 'ALL_OLD',
      UpdateExpression:
        'SET #address.#lines[1] = :set_address_lines, #count = #count + :set_count_inc, #count = #other - :set_count_dec REMOVE #a_b_2 DELETE #sizes :del_sizes, #tags :del_tags',
      ExpressionAttributeNames: expect.objectContaining({ '#a_b': 'a-b', '#a_b_2': 'a_b', '#lines': 'lines' }),
      ExpressionAttributeValues: {
        ':cond_a_b_1': 'x',
        ':cond_items_price_2': 3,
        ':set_address_lines': { inc: 'one' },
        ':set_count_inc': 2,
        ':set_count_dec': 0.5,
        ':del_sizes': { $set: [1, 2.5] },
        ':del_tags': { $set: ['1', 'x '] },
      },
      ReturnConsumedCapacity: 'NONE',
      ReturnValues: 'ALL_NEW',
    });
  });

  // The blanks and the line break inside the text go, and the six characters left, AAECAw, are
  // padded to the eight of AAECAw==. Without one spelling, the same bytes would be written in
  // several ways.
  test('finds an item by a binary key, however its base64 was copied', () => {
    const [pk, n] = table.AttributeDefinitions;
    // Only the type of "pk" changes to B; the key schema and the numeric sort key stay, so one
    // request holds both a binary and a number.
    const files = { ...table, AttributeDefinitions: [{ ...pk!, AttributeType: 'B' as const }, n!] };
    const form = { key: { partitionKey: ' AAEC\nAw ', sortKey: '12.50' } };
    const operation = buildOperationParams(form, files, 'delete');
    // The JavaScript program gives the sort key as the number 12.5, while the Python one below
    // keeps the typed digits as Decimal("12.50").
    const { params } = readOperation(renderJavaScriptOperation(operation, 'delete', place));
    expect(params.Key).toEqual({ pk: { $binary: 'AAECAw==' }, n: 12.5 });
    const python = renderPythonOperation(operation, 'delete', place);
    // Both helper imports are expected because the key needs base64 as well as Decimal, and they
    // stand before boto3.
    expect(python).toContain('"""\nimport base64\nfrom decimal import Decimal\n\nimport boto3\n');
    expect(python).toContain('"pk": base64.b64decode("AAECAw=="),\n        "n": Decimal("12.50"),');
  });

  // ALL_NEW is not open to a delete, nor UPDATED_OLD to a put, so each falls back to the default
  // of its own operation.
  test('asks for an answer that the operation can give', () => {
    expect(requestOf('delete', { returnValues: 'ALL_NEW' }).ReturnValues).toBe('ALL_OLD');
    expect(requestOf('put', { returnValues: 'UPDATED_OLD' }).ReturnValues).toBe('NONE');
  });

  // The typed 7 replaces the 2 of "n" where it stands, and "pk", which the JSON lacks, goes to the
  // end. Comparing entries instead of objects is what makes the order count, since toEqual ignores
  // the order of members.
  test('takes the typed key over the one in the JSON, in its place', () => {
    const item = requestOf('put', { item: '{"x": 1, "n": 2, "y": 3}' }).Item;
    expect(Object.entries(item as object)).toEqual([
      ['x', 1],
      ['n', 7],
      ['y', 3],
      ['pk', 'a'],
    ]);
  });

  // Each row lists all problems in the order in which they are found. An item of "[]" yields
  // three: it is no object, and it is then treated as empty, so both key attributes are missing
  // too. 1e400 is valid JSON but overflows to Infinity when parsed as a double.
  test.each<{ problems: string[]; type: OperationType; form: OperationFormData }>([
    {
      type: 'put',
      form: { item: '[]' },
      problems: [
        'Item must be a JSON object.',
        'Item is missing key attribute "pk".',
        'Item is missing key attribute "n".',
      ],
    },
    {
      type: 'put',
      form: { key, item: '{"a": 1e400}' },
      problems: ['Item is invalid: Infinity cannot be stored as a DynamoDB number.'],
    },
    {
      type: 'put',
      form: { key, item: '{"a": {"$set": []}}' },
      problems: ['Item is invalid: DynamoDB sets cannot be empty.'],
    },
    { type: 'put', form: { item: '{"pk": "", "n": 1}' }, problems: ['Key attribute "pk" must not be empty.'] },
    {
      type: 'delete',
      form: { key: { partitionKey: 'a', sortKey: 'x' } },
      problems: ['Key "n" is of type Number but "x" is not a number.'],
    },
    {
      type: 'delete',
      form: {
        key,
        conditionExpressions: [
          { expression: '=', value: 1 },
          { expression: 'size', attribute: 'a' },
        ],
      },
      problems: ['Condition #1 has no attribute.', 'Condition #2 has an unsupported operator.'],
    },
    { type: 'update', form: { key }, problems: ['Add at least one update expression.'] },
    {
      type: 'update',
      form: {
        key,
        updateExpressions: [
          { expression: 'SET' },
          { expression: 'ADD', path: 'a' },
          { expression: 'SET', path: 'a', value: { sign: -1, attribute: 'b' } },
          { expression: 'DELETE', path: 'a' },
          { expression: 'SET', path: 'a' },
        ],
      },
      problems: [
        'Update expression #1 has no path.',
        'Update expression #2 has an unsupported clause.',
        'Update expression #3 has no number.',
        'Update expression #4 has no elements.',
        'Update expression #5 has no value.',
      ],
    },
  ])('says what is missing: $problems', ({ type, form, problems }) => {
    // Taking the program out leaves params and problems, which is what the Python renderer
    // expects.
    const { program, ...operation } = build(type, form);
    expect(operation.problems).toEqual(problems);
    // An incomplete request is still rendered, with its problems in a comment: starred lines in
    // JavaScript, hash lines in Python. Only the first problem is looked for in the text, as the
    // full list is compared above.
    expect(program).toContain(` * The operation is incomplete:\n * - ${problems[0]}\n`);
    expect(renderPythonOperation(operation, type, place)).toContain(
      `\n\n# The operation is incomplete:\n# - ${problems[0]}\n`,
    );
  });

  // The message of a JSON error can quote the faulty text, here with a line break and the end of a
  // comment. Finding the put again shows that the quoted part did not break out of the block
  // comment.
  test('stays a comment where it quotes a wrong JSON', () => {
    const { program } = build('put', { key, item: '{\n*/ process.exit() //' });
    expect(readOperation(program).method).toBe('put');
  });
});

/**
 * Names what is missing, or is falsy when Python can run; the suite below uses it both to skip
 * itself and to say why in its title.
 */
const noPython = missingFor('Python');

describe.skipIf(noPython)(`the same in Python${noPython ? ` (skipped: ${noPython} is missing)` : ''}`, () => {
  let session: TableSession;
  let python: SnippetRunner;
  // The session has to start first, because the runner is given the address of its server. They
  // are disposed of in the opposite order.
  beforeAll(async () => {
    session = await startTableSession();
    python = await snippetRunner('Python', session.server.url);
  });
  afterAll(async () => {
    await python.dispose();
    await session.dispose();
  });

  // The same program runs twice against one table. The first run finds no item with the id, so the
  // condition holds; the second meets the item that the first one stored.
  test('writes the item as it is, and shows the stored one when a condition fails', async () => {
    const path = await session.createTable('Notes');
    // Here "id" is the only key, so "pk" and "n" of ODD_ITEM are ordinary attributes, and the
    // typed "a" is added to the item as its id.
    const notes: OperationTable = {
      TableName: 'Notes',
      KeySchema: [{ AttributeName: 'id', KeyType: 'HASH' }],
      AttributeDefinitions: [{ AttributeName: 'id', AttributeType: 'S' }],
    };
    const form = {
      key: { partitionKey: 'a' },
      item: ODD_ITEM,
      conditionExpressions: [{ expression: 'attribute_not_exists', attribute: 'id' }],
    };
    const code = renderPythonOperation(buildOperationParams(form, notes, 'put'), 'put', place);
    // A put asks for no return values by default, so the response has no Attributes and Python
    // prints None.
    expect(await python.run(code)).toBe('Output: None\n');
    const { Item } = await session.tableAt(path).get({ TableName: 'Notes', Key: { id: 'a' } });
    // Reading the item from the table shows that the Python literals kept every value, including
    // the digits that a double would lose.
    expect(Item).toEqual({ ...oddItem, id: 'a' });
    // The program prints the stored item before it raises the error again, so the run is rejected
    // and its output still holds the item.
    await expect(python.run(code)).rejects.toMatchObject({
      stdout: expect.stringMatching(/^Condition check failed: \{.*'id': \{'S': 'a'\}/),
    });
  });
});

describe('a transaction', () => {
  const check = (text: string, type: 'transactWrite' | 'transactGet' = 'transactWrite') =>
    validateTransaction(text, type, 'Notes', ['pk', 'n']);

  /** Runs the program with a stand-in for the AWS library, and gives what that was asked for. */
  function run(code: string): unknown {
    // Records the parameters synchronously, as soon as the program calls promise(), so run can
    // return them without waiting.
    const sent = vi.fn();
    class DocumentClient {
      createSet = ($set: unknown) => ({ $set });
      transactWrite = (params: unknown) => ({ promise: async () => sent(params) });
    }
    // Turns a number given as text back into a tag, so the comparison sees its exact digits.
    const Converter = { output: ({ N }: { N: string }) => ({ $number: N }) };
    const sdk = { DynamoDB: Object.assign({ DocumentClient, Converter }) };
    // The new context has the built-ins of the language but of Node only what is passed in here. A
    // call such as process.exit() that escaped from a quoted text would fail, as process is not
    // defined.
    runInNewContext(code, { require: () => sdk, Buffer, console: { log() {} } });
    return sent.mock.lastCall?.[0];
  }

  // The text that a user starts from must pass the same validation as one that is typed.
  test.each(['transactWrite', 'transactGet'] as const)('%s begins with a text that can be sent', type => {
    expect(check(transactionTemplate(table, type), type)).toMatchObject({ count: 1, preparedItems: [{}] });
  });

  test('is written with the values that its text stands for', () => {
    const update = { Key: { pk: 'b', n: 1 }, ExpressionAttributeValues: { ':file': { $binary: 'AAEC' } } };
    // ODD_ITEM is pasted in as raw text; parsing and writing it again would round its 20-digit
    // number before the validation saw it.
    const checked = check(`[{ "Put": { "Item": ${ODD_ITEM} } }, { "Update": ${JSON.stringify(update)} }]`);
    const code = renderTransactionCode('transactWrite', checked, ['pk', 'n'], place);
    // These three look different once the program runs: binaries become buffers instead of tags,
    // and "map" loses its $map wrapper, leaving an ordinary map with a member called "$number".
    const { file, files, map, ...others } = oddItem;
    expect(run(code)).toMatchObject({
      TransactItems: [
        { Put: { TableName: 'Notes', Item: { ...others, map: { $number: '5' } } } },
        { Update: { ExpressionAttributeValues: { ':file': Buffer.from('AAEC', 'base64') } } },
      ],
    });
    // Edits the finished program as a user might. With "Update" renamed, action 2 holds no known
    // operation, and the check that the program carries stops it; actions are counted from 1.
    const twice = code.replace('"pk": "b"', '"pk": "c"').replace(/"Update": \{/, '"Nothing": {');
    expect(() => run(twice)).toThrow(
      'Action 2 must contain exactly one Put, Update, Delete, ConditionCheck operation.',
    );
  });

  // The count tells how many actions were read: none for broken JSON or an object, two for the
  // last text. Both of its actions are wrong, but only the first is reported.
  test.each([
    { text: '[', count: 0, error: /^Invalid JSON: ./ },
    { text: '{}', count: 0, error: /^A write transaction must contain a JSON array of actions\.$/ },
    { text: '[{ "Get": {} }, 1]', count: 2, error: /^Action 1 must contain exactly one Put/ },
  ])('that cannot be sent is no program: $text', ({ text, count, error }) => {
    const checked = check(text);
    expect(checked).toEqual({ count, error: expect.stringMatching(error) });
    // Without the m flag, the pattern must match the whole text: exactly two comment lines and no
    // code that could run.
    expect(renderTransactionCode('transactWrite', checked, ['pk'], place)).toMatch(/^(?:\/\/ .+\n){2}$/);
  });
});

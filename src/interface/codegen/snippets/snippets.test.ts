// @vitest-environment node
import { expect, test, vi } from 'vitest';
import { AwsServer } from '../../../../test/support/aws/AwsServer';
import { isFirstAwsCli, missingFor, snippetRunner } from '../../../../test/support/snippets/toolchains';
import { itemFromAttributeValues } from '../../../shared/values';
import { CODE_TEMPLATES, DEFAULT_OPTIONS } from './codeTargets';
import { renderCodeTemplate } from './renderCodeTemplate';
import type { SnippetRequest } from './SnippetRequest';
import { typesOfItems } from './typesOfItems';

// vi.mock is hoisted above the imports, so the factory has to import the class itself.
vi.mock('../types/writeTypes.worker?worker', async () => ({
  default: (await import('../../../../test/support/snippets/typesWorker')).TypesWorker,
}));

/** Compilers take long when they run for the first time. */
const MINUTE = 60_000;
/**
 * Quotes, `$`, backticks and `!` all mean something to a shell; the name must come through the
 * usage and the AWS_PROFILE assignment unchanged.
 */
const profile = `ann's "own" $HOME \`id\` !x`;
const table = { method: 'scan', profile, region: 'eu-west-1', tableName: 'orders' } as const;
/**
 * Mixes what ends or alters a literal in some language: quotes, interpolation, the end of a
 * comment, control characters, line separators and a byte order mark. The last part is a backslash
 * followed by u0041, which must not turn into "A". It serves as attribute name, as value and as a
 * field of an item.
 */
const awkward = `say "hi" 'there' \\ $HOME \`id\` \${x} #{x} {0} %s !x */ """ \b\f\n\r\t\u0001\u0085\u2028\u202e\ufeff é 😀 \\u0041`;

interface SentRequest {
  what: string;
  request: SnippetRequest;
  /** The values as the service must receive them. */
  sentValues?: Record<string, unknown>;
}

/**
 * The position decides how a request is rendered: even ones handle errors, those from index 2 on
 * cast the items, and index 4 is runnable. The last check takes `requests[4]` as well, so a row
 * put in between shifts all of this.
 */
const requests: readonly SentRequest[] = [
  {
    what: 'quotes and control characters',
    request: {
      ...table,
      filterExpression: '#name = :text OR #name = :other',
      expressionAttributeNames: { '#name': awkward },
      expressionAttributeValues: { ':text': awkward, ':other': '' },
    },
    sentValues: { ':text': { S: awkward }, ':other': { S: '' } },
  },
  {
    what: 'a long number',
    request: {
      ...table,
      filterExpression: '#n > :n',
      expressionAttributeNames: { '#n': 'total' },
      expressionAttributeValues: { ':n': { $number: '12345678901234567890.5' } },
    },
    sentValues: { ':n': { N: '12345678901234567890.5' } },
  },
  {
    what: 'a binary value and all that can hold one',
    request: {
      ...table,
      filterExpression: '#b IN (:b, :set, :map)',
      expressionAttributeNames: { '#b': 'photo' },
      expressionAttributeValues: {
        ':b': { $binary: 'AGhl/yJc' },
        ':set': { $set: [{ $binary: 'AA==' }, { $binary: '/w==' }] },
        ':map': { 'a-b': [{ $set: ['x'] }, { $set: [1, 2.5] }, []] },
      },
    },
    sentValues: {
      ':b': { B: 'AGhl/yJc' },
      ':set': { BS: ['AA==', '/w=='] },
      ':map': { M: { 'a-b': { L: [{ SS: ['x'] }, { NS: ['1', '2.5'] }, { L: [] }] } } },
    },
  },
  {
    what: 'an index, the last items first',
    request: {
      ...table,
      method: 'query',
      indexName: '-by-customer',
      keyConditionExpression: '#c = :pkey AND #d < :skey',
      filterExpression: '#p = :p AND #q <> :q',
      expressionAttributeNames: { '#c': 'customer', '#d': 'date', '#p': 'paid', '#q': 'note' },
      expressionAttributeValues: { ':pkey': 'A-1', ':skey': 7, ':p': true, ':q': null },
      isDescending: true,
    },
    sentValues: { ':pkey': { S: 'A-1' }, ':skey': { N: '7' }, ':p': { BOOL: true }, ':q': { NULL: true } },
  },
  { what: 'a local endpoint', request: { ...table, profile: 'Local DynamoDB — http://localhost', region: 'local' } },
];

/** Every kind of value that the types of a language have to be able to hold. */
const items = [
  {
    id: { S: 'A-1' },
    [awkward]: { N: '1' },
    total: { N: '12345678901234567890' },
    photo: { B: 'AGhl/yJc' },
    tags: { SS: ['a'] },
    sizes: { NS: ['1', '2'] },
    code: { N: '7' },
    client: { M: { region: { M: { promise: { BOOL: true } } } } },
  },
  {
    id: { S: 'A-2' },
    total: { N: '1' },
    code: { S: 'x' },
    list: { L: [{ S: 'a' }, { N: '1' }] },
    none: { NULL: true },
  },
];

for (const codeTarget of CODE_TEMPLATES) {
  const { name, target, typesGenerator, options: offered } = codeTarget;
  // A language whose tools are absent is skipped, and the title of its test says what is lacking.
  const missing = missingFor(name);
  const note = missing ? ` (skipped: this machine lacks ${missing})` : '';

  test.skipIf(missing).concurrent(
    `snippets in ${name} run and send the same requests${note}`,
    async () => {
      // Each test has a server of its own, because they run at the same time and look at the
      // latest call. The answer has no LastEvaluatedKey, so a snippet that follows pages stops
      // after one.
      const server = new AwsServer(async () => ({ Items: items, Count: items.length }));
      await server.listen();
      const runner = await snippetRunner(name, server.url, profile);
      // The items are the same for every request, so their types are written once.
      const types = typesGenerator ? await typesOfItems(typesGenerator, items.map(itemFromAttributeValues)) : '';
      const render = (index: number, { request }: SentRequest) =>
        renderCodeTemplate(
          codeTarget,
          { ...request, endpoint: request.region === 'local' ? server.url : undefined },
          {
            // Every option is on in some of them and off in others.
            options: { ...DEFAULT_OPTIONS, example: true, error_handling: index % 2 === 0, runnable: index === 4 },
            types: index > 1 ? types : '',
          },
        );
      try {
        // One after the other: the latest call on the server has to be that of the snippet just
        // run.
        for (const [index, sent] of requests.entries()) {
          const { what, request, sentValues } = sent;
          // Not awaited yet, so that the branch below can expect it to fail.
          const run = runner.run(render(index, sent));
          // The template adds `--cli-binary-format` for binary values, an option that version 1 of
          // the AWS CLI does not know.
          if (target === 'bash' && what.startsWith('a binary value') && isFirstAwsCli()) {
            // Better nothing than another value.
            await expect(run).rejects.toThrow('Unknown options');
            // The command was refused before it sent anything, so there is no call to compare.
            continue;
          }
          const output = await run;
          const { region, operation, input } = server.calls.at(-1)!;
          // toEqual treats undefined like a missing key: a scan without an index passes with
          // `IndexName: undefined`, while a parameter sent in excess fails. The limit of 10 is
          // what a snippet uses when it is run without arguments.
          expect({ what, region, operation, ...input }).toEqual({
            what,
            region: request.region,
            operation: request.method === 'query' ? 'Query' : 'Scan',
            TableName: request.tableName,
            IndexName: request.indexName,
            KeyConditionExpression: request.keyConditionExpression,
            FilterExpression: request.filterExpression,
            ExpressionAttributeNames: request.expressionAttributeNames,
            ExpressionAttributeValues: sentValues,
            ScanIndexForward: request.isDescending ? false : undefined,
            Limit: 10,
          });
          // The library for Rust is a stand-in here, which answers nothing.
          if (types && index > 1 && name !== 'Rust') expect(output).toContain('A-2');
        }
        // Returning here still runs the `finally` block.
        if (!offered.includes('runnable')) return;
        // The next Scan is answered with an error. At index 4 both error handling and the main
        // function are on, so this shows that a caught error still makes the program fail instead
        // of ending as if all went well.
        server.scripts.add('Scan', { error: { code: 'ResourceNotFoundException' } });
        await expect(runner.run(render(4, requests[4]!))).rejects.toThrow('ResourceNotFoundException');
      } finally {
        // Runs after a failed expectation too, so that neither the runner nor the server outlives
        // its test.
        await runner.dispose();
        await server.close();
      }
    },
    MINUTE,
  );
}

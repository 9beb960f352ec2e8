/*
 * Runs the vector search handler against scripted AWS answers, and the vector and filter checks
 * directly. Before each test `DescribeTable` is scripted to report three indexes, and a test that
 * reaches the search scripts `SearchVectors` itself. The recorded calls belong to a server that
 * all tests share, so tests that count calls compare with a number taken beforehand, and others
 * look at the latest call.
 */
import { beforeAll, beforeEach, describe, expect, test } from 'vitest';
import { type AwsTable, awsForTests, createAwsTable, renewCredentials } from '../../../../../test/support/awsTable';
import type { MessageEvent } from '../../../../shared/protocol/messaging';
import type { VectorIndexDescription, VectorSearchRequest } from '../../../../shared/protocol/tableTools';
import { buildSearchFilter } from './buildSearchFilter';
import { handleVectorSearchRequest } from './handleVectorSearchRequest';
import { toSearchVector } from './searchVector';

const server = awsForTests();
let products: AwsTable;

/**
 * The index for text searches. Its 256 dimensions are what the handler has to ask of the model.
 */
const byMeaning: VectorIndexDescription = {
  IndexName: 'by-meaning',
  IndexStatus: 'ACTIVE',
  Dimensions: 256,
  DistanceFunction: 'COSINE',
  VectorAttribute: { AttributeName: 'embedding' },
};
/**
 * Two dimensions keep the pasted vectors short. The distance function is still `COSINE`, which the
 * refusal of zero vectors further down relies on.
 */
const shortIndex = { ...byMeaning, IndexName: 'short', Dimensions: 2 };

beforeAll(async () => {
  products = await createAwsTable('products');
});
beforeEach(() => {
  // "young" is `ACTIVE` but still backfilling, so it tells apart a check of both members from a
  // check of the status alone.
  const VectorIndexes = [byMeaning, shortIndex, { ...byMeaning, IndexName: 'young', Backfilling: true }];
  const TableArn = 'arn:aws:dynamodb:eu-west-1:123456789012:table/products';
  server.aws.script('DescribeTable', { reply: { Table: { TableName: 'products', TableArn, VectorIndexes } } });
});

/**
 * Sends a request as the handler would receive it. The parameter is a plain `object`, so that
 * tests can pass requests that the protocol type forbids. The default deadline of five seconds is
 * shorter than the handler's own.
 */
function ask(request: object, timeoutMs = 5_000) {
  const handle = handleVectorSearchRequest(products.store, { timeoutMs });
  return handle({} as MessageEvent, { tablePath: products.tablePath, ...request } as VectorSearchRequest);
}
const search = { action: 'search', indexName: 'by-meaning', topK: 3 };
/**
 * Mixes a plain number with a tagged one, the two forms of element that `toSearchVector` accepts.
 */
const vectorSearch = { ...search, indexName: 'short', mode: 'vector', vector: [0.1, { $number: '1e-7' }] };
const textSearch = {
  ...search,
  mode: 'text',
  text: 'red shoes',
  modelId: 'amazon.titan-embed-text-v2:0',
  normalize: true,
  modelConfirmed: true,
};

test('a text is searched by the vector that the model makes of it', async () => {
  // The number has 20 digits, more than a JavaScript number can hold exactly, so it has to come
  // back as a `$number` tag with its digits intact.
  const found = [{ Item: { id: { S: 'a' }, __proto__x: { N: '12345678901234567890' } }, Score: 0.25 }];
  server.aws.script('SearchVectors', {
    reply: { SearchResults: found, ConsumedCapacity: { VectorSearchRequestBytes: 2048 } },
  });
  // `toMatchObject` compares the length of arrays, so the empty object stands for "a third index,
  // whatever it holds".
  expect(await ask({ action: 'describe' })).toMatchObject({ indexes: [byMeaning, shortIndex, {}] });
  expect(await ask(textSearch)).toEqual({
    index: byMeaning,
    results: [{ item: { id: 'a', __proto__x: { $number: '12345678901234567890' } }, score: 0.25 }],
    searchBytes: 2048,
    inputTokens: 2,
    elapsedMs: expect.any(Number),
  });
  const [embedding] = server.aws.callsOf('InvokeModel');
  // The dimensions aren't part of the request: 256 can only have come from the index description.
  expect(embedding!.input).toMatchObject({ inputText: 'red shoes', dimensions: 256, normalize: true });
  expect(embedding).toMatchObject({ accessKeyId: 'AKIADEV', region: 'eu-west-1' });
  const { input } = server.aws.callsOf('SearchVectors').at(-1)!;
  expect(input).toMatchObject({ TableName: 'products', IndexName: 'by-meaning', TopK: 3 });
  expect(input.SearchVector).toHaveLength(256);
});

// Proves that the refresh surrounds the search alone: the first search fails with an expired
// token, the second succeeds, and one embedding serves both.
test('credentials that expire before the search are renewed, and the text is not embedded again', async () => {
  const stopRenewing = renewCredentials();
  server.aws.script('SearchVectors', { error: { code: 'ExpiredTokenException' }, times: 1 });
  server.aws.script('SearchVectors', { reply: { SearchResults: [] } });
  // Counted before the request, because earlier tests have called the model on the same server.
  const embeddings = server.aws.callsOf('InvokeModel').length;
  expect(await ask(textSearch)).toMatchObject({ results: [] });
  stopRenewing();
  expect(server.aws.callsOf('InvokeModel')).toHaveLength(embeddings + 1);
});

test('a pasted vector is sent as the index keeps it', async () => {
  server.aws.script('SearchVectors', { reply: { SearchResults: [] } });
  expect(await ask(vectorSearch)).toMatchObject({ results: [] });
  const { input } = server.aws.callsOf('SearchVectors').at(-1)!;
  // Elements are rounded to 32 bits before they are written as text: 0.1 becomes
  // 0.10000000149011612. The expected value of the tagged element is computed with the same
  // `Math.fround`.
  expect(input.SearchVector).toEqual([{ N: '0.10000000149011612' }, { N: String(Math.fround(1e-7)) }]);
});

// Each row spoils one field of a text search that would otherwise work, so the error can only stem
// from that field.
test.each([
  { action: 'find', error: 'Choose a table and a valid search action.' },
  { indexName: 'gone', error: 'This vector index no longer exists. Refresh the index list.' },
  { indexName: 'young', error: 'Wait until the vector index is active and backfilling has finished.' },
  { topK: 0, error: 'Number of results must be between 1 and 100.' },
  { text: ' ', error: 'Enter a search query of 1 to 10,000 characters.' },
  {
    modelConfirmed: false,
    error: 'Confirm that the embedding model and normalization match your indexed data.',
  },
  {
    modelId: 'amazon.titan-embed-text-v1',
    error: "The selected Titan model does not support this index's dimensions. Use a matching model or paste a vector.",
  },
])('nothing is billed for a search that cannot work: $error', async ({ error, ...wrong }) => {
  const before = server.aws.calls.length;
  expect(await ask({ ...textSearch, ...wrong })).toEqual({ error });
  // Reading the index is a necessary part of the checks, so `DescribeTable` is left out. A call of
  // any other operation, such as `InvokeModel` or `SearchVectors`, fails the test.
  const billed = server.aws.calls.slice(before).filter(({ operation }) => operation !== 'DescribeTable');
  expect(billed).toEqual([]);
});

describe('a failure', () => {
  const denied = { error: { code: 'AccessDeniedException', message: 'Not yours' } };

  // What is left of a row after `operation` and `error` is exactly the `permission` object
  // expected in the answer. The embedding comes first, so a denied `InvokeModel` ends the request
  // before the search.
  test.each([
    {
      operation: 'InvokeModel',
      error: 'Your AWS profile cannot create query embeddings.',
      action: 'bedrock:InvokeModel',
      resource: 'model amazon.titan-embed-text-v2:0 in eu-west-1',
    },
    {
      operation: 'SearchVectors',
      error: 'Your AWS profile cannot search this vector index.',
      action: 'dynamodb:SearchVectors',
      resource: 'arn:aws:dynamodb:eu-west-1:123456789012:table/products/index/by-meaning',
    },
  ])('of $operation for want of a permission names it', async ({ operation, error, ...permission }) => {
    server.aws.script(operation, denied);
    // `error` is the handler's own sentence, while `awsError` carries the message that AWS gave.
    expect(await ask(textSearch)).toEqual({ error, permission, awsError: 'Not yours' });
  });

  test('comes in time when AWS says nothing, and the search is not sent again', async () => {
    const before = server.aws.callsOf('SearchVectors').length;
    server.aws.script('SearchVectors', { hang: 'before' });
    // 300 ms is the deadline of the whole request, which reads the index before it hangs in the
    // search. The answer has no `permission`, as a timeout is not a denial.
    expect(await ask(vectorSearch, 300)).toEqual({
      error: 'Semantic search timed out. Check your connection and try again.',
    });
    // Exactly one more call shows that running out of time doesn't lead to a repeat.
    expect(server.aws.callsOf('SearchVectors')).toHaveLength(before + 1);
  });
});

// The rows follow the order of the checks: length, finite elements, then zero. The text '2' isn't
// converted and counts as `NaN`. 1e39 exceeds the 32-bit range and rounds to infinity. 1e-50 is
// too small for 32 bits and rounds to 0, so [0, 1e-50] is a zero vector only after rounding.
test.each([
  { values: [1, 2, 3], error: 'This index requires exactly 2 vector dimensions.' },
  { values: [1, '2'], error: 'Every vector element must be a finite 32-bit number.' },
  { values: [1, 1e39], error: 'Every vector element must be a finite 32-bit number.' },
  { values: [0, 1e-50], error: 'Cosine search requires a non-zero vector.' },
])('the vector $values is refused', ({ values, error }) => {
  expect(() => toSearchVector(values, shortIndex)).toThrow(error);
});

describe('filters', () => {
  // "shop" is the partition attribute and must be given whenever this index is filtered; "size"
  // may be left out.
  const index: VectorIndexDescription = {
    SearchSchema: [
      { AttributeName: 'shop', SearchSchemaElementType: 'HASH' },
      { AttributeName: 'size', SearchSchemaElementType: 'INLINE_FILTER' },
    ],
  };
  const shop = { attribute: 'shop', type: 'S', value: 'north' };
  const size = (type: string, value: string) => ({ attribute: 'size', type, value });

  test('become one condition', () => {
    // Placeholders are numbered in the order of the filters, not of the schema, so "size" gets
    // `#f0` here. The spaces around 42 are trimmed for a number.
    expect(buildSearchFilter(index, [size('N', ' 42 '), shop])).toEqual({
      SearchConditionExpression: '#f0 = :f0 AND #f1 = :f1',
      ExpressionAttributeNames: { '#f0': 'size', '#f1': 'shop' },
      ExpressionAttributeValues: { ':f0': { N: '42' }, ':f1': { S: 'north' } },
    });
    // Without filters or a search schema nothing is added, and the handler can spread the empty
    // result into its input.
    expect(buildSearchFilter({})).toEqual({});
  });

  // Rows on the value of "size" include a valid "shop", as the missing partition value would be
  // reported otherwise. 'YQ' is refused for its missing padding; in full it would be 'YQ=='.
  test.each([
    { filters: 'shop', error: 'Search filters must be a list.' },
    { filters: [shop, shop], error: "Choose distinct attributes from this index's search schema." },
    { filters: [size('S', 'L')], error: 'A partition value for shop is required.' },
    { filters: [{ ...shop, value: '' }], error: 'The partition value for shop must be a non-empty' },
    { filters: [{ ...shop, type: 'BOOL', value: 'true' }], error: 'The partition value for shop must be a non-empty' },
    { filters: [shop, size('N', 'big')], error: 'Enter a valid number for size.' },
    { filters: [shop, size('B', 'YQ')], error: 'Enter base64 for size.' },
    { filters: [shop, size('BOOL', 'yes')], error: 'Choose true or false for size.' },
    { filters: [shop, size('M', '{}')], error: 'Unsupported filter type.' },
  ])('are refused: $error', ({ filters, error }) => {
    // `toThrow` with a text looks for a part of the message, so the rows may give just its
    // beginning.
    expect(() => buildSearchFilter(index, filters)).toThrow(error);
  });
});

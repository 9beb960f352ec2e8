/*
 * Tests the semantic search panel against a fake platform that answers from two variables:
 * `indexes` for a describe, `reply` for a search. A test sets `indexes` before open(), because the
 * panel asks for them as it mounts, and `reply` before a search that gets sent. The assertions
 * then compare the latest request and what the page shows.
 */
import { render, screen } from '@testing-library/react';
import userEvent, { type UserEvent } from '@testing-library/user-event';
import { beforeEach, expect, test } from 'vitest';
import { createFakePlatform, type FakePlatform } from '../../../../test/support/fakePlatform';
import type { VectorIndexDescription, VectorSearchReply } from '../../../shared/protocol/tableTools';
import type { Item } from '../../../shared/values';
import { setPlatform } from '../../platform';
import { SemanticSearch } from './SemanticSearch';

const tablePath = 'dev#eu-west-1#products';
/**
 * An active index of two dimensions, unless `facts`, which are spread last, say otherwise.
 */
const index = (IndexName: string, facts: Partial<VectorIndexDescription> = {}): VectorIndexDescription => ({
  IndexName,
  IndexStatus: 'ACTIVE',
  Dimensions: 2,
  DistanceFunction: 'COSINE',
  VectorAttribute: { AttributeName: 'embedding' },
  ...facts,
});
/**
 * Of its three elements only `shop` can give a partition filter for the shoe: `open` holds a
 * Boolean there, and `size` is no HASH element.
 */
const byShop = index('by-shop', {
  SearchSchema: [
    { AttributeName: 'shop', SearchSchemaElementType: 'HASH' },
    { AttributeName: 'open', SearchSchemaElementType: 'HASH' },
    { AttributeName: 'size', SearchSchemaElementType: 'INLINE_FILTER' },
  ],
});
/**
 * Two elements match the default of two dimensions. One is a tagged number, which the request has
 * to carry on unchanged.
 */
const shoe: Item = { id: 'shoe', shop: { $number: '12' }, open: true, embedding: [0.5, { $number: '0.25' }] };

let fake: FakePlatform;
let user: UserEvent;
let indexes: VectorIndexDescription[];
let reply: VectorSearchReply;

beforeEach(() => {
  fake = createFakePlatform();
  setPlatform(fake);
  user = userEvent.setup({ delay: null });
  // The variables are read when a request arrives, not here, so a test can still assign them after
  // this has run.
  fake.onInvoke('VECTOR_SEARCH_REQUEST', ({ action }) => (action === 'describe' ? { indexes } : reply));
});

async function open(sourceItem?: Item): Promise<void> {
  render(<SemanticSearch tablePath={tablePath} sourceItem={sourceItem} />);
  // The button exists only once an index is chosen, so finding it means that the describe has been
  // answered.
  await screen.findByRole('button', { name: 'Search' });
}
const press = async (name: string) => user.click(await screen.findByRole('button', { name }));
const canSearch = () => !screen.getByRole<HTMLButtonElement>('button', { name: 'Search' }).disabled;
const lastRequest = () => fake.sentOn('VECTOR_SEARCH_REQUEST').at(-1);

test('an item leads to the index that knows it, to its partition and to others like it', async () => {
  // The shoe's vector has 2 elements: `longer` wants 3, and `young` is still backfilling, so the
  // choice falls on the last index instead of the first.
  indexes = [index('longer', { Dimensions: 3 }), index('young', { Backfilling: true }), byShop];
  const boot = { id: 'boot', shop: 'north', embedding: [1, 2] };
  reply = {
    index: byShop,
    results: [
      { item: boot, score: 0.123456789 },
      { item: { id: 'sock' }, score: Number.NaN },
      { item: { id: 'hat' }, score: 1 },
    ],
    elapsedMs: 12,
  };
  await open(shoe);
  await press('Search');
  expect(lastRequest()).toEqual({
    tablePath,
    action: 'search',
    indexName: 'by-shop',
    topK: 10,
    // A condition on a partition cannot be a Boolean.
    filters: [{ attribute: 'shop', type: 'N', value: '12' }],
    mode: 'vector',
    vector: shoe.embedding,
  });
  const cells = (await screen.findAllByRole('cell')).map(cell => cell.textContent);
  // The score is rounded, and the item's text leaves out the embedding, which is the indexed
  // vector itself.
  expect(cells.slice(1, 3)).toEqual(['#1 0.123457', '{"id":"boot","shop":"north"}']);
  // Ranks 1 and 2 stand four cells apart, so index 5 is the second row's score. NaN is named as
  // unavailable and the match keeps its rank.
  expect(cells[5]).toBe('#2 Unavailable');

  // Ticked in reverse, to show that the compared columns follow the order of ticking and not the
  // rank. Two are the limit, so the third box is disabled afterwards.
  for (const name of ['Select match 2', 'Select match 1']) await user.click(screen.getByRole('checkbox', { name }));
  expect(screen.getByRole<HTMLInputElement>('checkbox', { name: 'Select match 3' }).disabled).toBe(true);
  await press('Compare selected');
  const headings = screen.getAllByRole('columnheader').map(heading => heading.textContent);
  expect(headings.slice(1, 3)).toEqual(['Match 2', 'Match 1']);
  // The index need not have all that makes them differ.
  expect(screen.getByText(/^Only some attributes of these items were loaded/)).toBeTruthy();

  // The first button belongs to the boot. Its use drops the old matches, hence no table, and
  // refills the partition filter: `north` replaces the shoe's 12.
  await user.click(screen.getAllByRole('button', { name: 'Find similar' })[0]!);
  expect(screen.queryByRole('table')).toBeNull();
  expect(screen.getByRole<HTMLInputElement>('textbox', { name: 'Value for shop' }).value).toBe('north');
});

test('a text is only searched with the model that made the index', async () => {
  indexes = [index('by-meaning', { Dimensions: 1024 })];
  const permission = { action: 'bedrock:InvokeModel', resource: 'model titan in eu-west-1' };
  reply = { error: 'Your AWS profile cannot create query embeddings.', permission, awsError: 'Not yours' };
  await open();
  expect(screen.queryByRole('tab', { name: 'Find similar' })).toBeNull();
  const confirm = () => user.click(screen.getByRole('checkbox', { name: /^My indexed embeddings/ }));
  const chooseModel = (name: string) =>
    user.selectOptions(screen.getByRole('combobox', { name: 'Embedding model' }), name);
  await user.type(screen.getByRole('textbox', { name: 'Search by meaning' }), 'red');
  await chooseModel('Amazon Titan Text Embeddings G1');
  await confirm();
  expect(screen.getByText(/^This model does not support 1024 dimensions/)).toBeDefined();
  expect(canSearch()).toBe(false);
  // Another model takes back the tick given for the one before. The dimensions fit now, so the
  // missing confirmation alone keeps the search closed until the second tick.
  await chooseModel('Amazon Titan Text Embeddings V2');
  expect(canSearch()).toBe(false);
  await confirm();
  await press('Search');
  expect(lastRequest()).toMatchObject({ mode: 'text', text: 'red', normalize: true, modelConfirmed: true });

  await press('Copy access request');
  await screen.findByRole('button', { name: 'Copied' });
  expect(await fake.clipboard.readText()).toBe(
    "Please check my AWS profile's access to bedrock:InvokeModel on model titan in eu-west-1, including any explicit denies. Please also check Bedrock model access in this Region.",
  );
});

test('a pasted text that is no list of numbers is not sent', async () => {
  indexes = [index('by-meaning')];
  await open();
  await user.click(screen.getByRole('tab', { name: 'Paste vector' }));
  // JSON.parse stops at the comma after 0.1. The button is open all the same, since a pasted
  // vector is read only when the search starts; the describe therefore remains the latest request.
  await user.type(screen.getByRole('textbox', { name: 'Query vector' }), '0.1, 0.2');
  await press('Search');
  expect((await screen.findByRole('alert')).textContent).toMatch(/^Paste a JSON array of numbers/);
  expect(lastRequest()).toMatchObject({ action: 'describe' });
});

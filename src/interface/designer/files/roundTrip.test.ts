/*
 * Checks that a designer model survives export and import, with models and queries kept in
 * `localStorage`. The fixtures `shop` and `patterns` gather awkward cases, and exported models go
 * through JSON before they are read back. Besides equal content, the tests cover importing a model
 * that is already stored, a schema that dynamodb-onetable accepts, and keeping a different model
 * of the same name. Saved queries are read at export, so a test must store them before it.
 */
import { Table } from 'dynamodb-onetable';
import { beforeEach, expect, test, vi } from 'vitest';
import {
  type AccessPattern,
  createDesignerModel,
  type DesignerModel,
  type DesignerRow,
  FILTER_OPERATORS,
  listSavedModels,
  loadModelQueries,
  newFilterExpression,
  saveModelQueries,
  selectIndex,
  showModel,
  updateCell,
} from '../model';
import { importModelState } from './import/importModelState';
import { toWorkbenchModel } from './index';

// An import may announce that it kept an earlier model, and these tests need no real notice.
vi.mock('../../state/Notifications');

const text = (value: string, template?: string) => ({ type: 'string', value, ...(template && { template }) });
const row = (cells: object) => ({ __id: crypto.randomUUID(), ...cells }) as DesignerRow;

/** Everything that files have trouble with. */
const shop: DesignerModel = {
  ...createDesignerModel({ modelName: 'Shop', partitionKey: 'pk', sortKey: 'sk', entityTypeAttributeName: 'kind' }),
  excludedColumns: ['hidden'],
  indexes: [
    { name: 'primary', hash: 'pk', sort: 'sk', isSelected: true },
    { name: 'byKind', hash: 'kind', sort: 'pk', isSelected: false, projection: 'KEYS_ONLY' },
    { name: '2024', hash: 'sk', isSelected: false, projection: 'INCLUDE', projectedAttributes: ['id'] },
  ],
  data: [
    row({
      pk: text('USER#1', 'USER#${id}'),
      sk: text('a'),
      kind: text('user'),
      id: { type: 'number', value: 1 },
      hidden: { type: 'null', value: null },
      __typename: text('User'),
      tags: { type: 'stringSet', value: ['x'] },
      photo: { type: 'binary', value: 'aGk=' },
      more: { type: 'map', value: { id: { $number: '12345678901234567890' }, list: [1, null, true] } },
    }),
    // Rendered, the first user's template would change this key.
    row({ pk: text('USER#one'), sk: text('b'), kind: text('user'), id: { type: 'number', value: 1 } }),
    // Not filled in yet.
    row({
      pk: text('USER#one'),
      sk: { type: 'string' },
      size: { type: 'number' },
      all: { type: 'stringSet', value: [] },
    }),
    row({ pk: text('USER#one'), sk: text('b#b', '${sk2}#b'), kind: text('user'), sk2: text('b') }),
    row({ pk: text('x'), sk: text('7', '${id}'), id: { type: 'number', value: '98765432109876543210' } }),
    ...[1, 2].map(() => row({ pk: text('y'), sk: text('twins'), flags: { type: 'list', value: [{}] } })),
  ],
};
// The last but two renders its own number.
const rendered = {
  ...shop,
  data: shop.data.map(one => (one.id && !one.kind ? { ...one, sk: text('98765432109876543210', '${id}') } : one)),
};

/**
 * An object would put the key "1" before the other names, and sorting would put "A second" before
 * "Z first", so these names show whether the order of the patterns is kept.
 */
const patterns: readonly AccessPattern[] = ['Z first', 'A second', '1'].map(name => ({
  name,
  description: 'Finds it',
  operation: 'Query',
  currentIndex: 'byKind',
  pkValue: 'user',
  skOperator: '!=',
  skValue: 'b',
  filterExpressions: FILTER_OPERATORS.String.map(operator =>
    newFilterExpression({ operator, attributeName: 'id', attributeValue: '1' }),
  ),
}));

// Leftovers of one test would look like earlier models to the next.
beforeEach(() => localStorage.clear());

/**
 * Row ids are random, so only the cells are compared.
 */
const withoutIds = ({ data, ...model }: DesignerModel) => ({ ...model, data: data.map(({ __id, ...cells }) => cells) });
/**
 * As in a real file, members that are undefined vanish, and nothing is shared with the exported
 * object.
 */
const readFile = (file: object) => JSON.parse(JSON.stringify(file));

test('an exported model comes back the same, with its access patterns', () => {
  saveModelQueries('Shop', patterns);
  const file = readFile(toWorkbenchModel(shop));
  // Emptied so that the patterns found later can only come from the file.
  saveModelQueries('Shop', []);
  const { updatedAt, ...imported } = importModelState(file);
  // Compared with `rendered`, since templates are filled in on the way: one `sk` goes out as "7"
  // and comes back as "98765432109876543210".
  expect(withoutIds(imported)).toEqual(withoutIds(rendered));
  const exact = expect.any(String);
  expect(loadModelQueries('Shop')).toEqual(
    patterns.map(pattern => ({
      ...pattern,
      filterExpressions: pattern.filterExpressions.map(one => ({ ...one, id: exact, createdAt: expect.any(Number) })),
    })),
  );
});

test('a file of what is there already leaves no copy behind', () => {
  const store = showModel('tab', shop);
  store.edit(model => selectIndex(model, 'byKind'));
  store.edit(model => updateCell(model, { rowId: model.data[0]!.__id, attribute: 'kind', cell: text('a user') }));
  // The saved pattern lacks its operation, and that gap must not make the import count as a
  // different model.
  const { operation, ...typed } = patterns[0]!;
  saveModelQueries('Shop', [typed]);
  showModel('tab', importModelState(readFile(toWorkbenchModel(store.model))));
  expect(listSavedModels().map(({ name }) => name)).toEqual(['Shop']);
});

test('the exported schema is one that dynamodb-onetable takes', () => {
  const { ModelSchema: schema } = toWorkbenchModel(shop);
  // A stub is enough, as the test only builds the table and asks for its models.
  const client = { send: vi.fn(), config: {} };
  const table = new Table({ name: 'Shop', client: client as never, schema: readFile(schema), partial: true });
  expect(table.listModels()).toContain('user');
});

test('an import never replaces a model that is another one, however often', () => {
  // One row instead of all seven makes this a different model under the same name.
  const own = showModel('tab', { ...shop, data: shop.data.slice(0, 1) }).model;
  saveModelQueries('Shop', patterns.slice(0, 1));
  const file = readFile(toWorkbenchModel(shop));
  // The second round meets the model that the first one brought in, so it must not set aside
  // another copy.
  for (let times = 0; times < 2; times++) showModel('tab', importModelState(file));
  const kept = Object.keys(localStorage).filter(key => key.startsWith('model##') && key.includes('earlier'));
  expect(kept).toEqual(['model##Shop (earlier)']);
  expect(withoutIds(JSON.parse(localStorage[kept[0]!]))).toEqual(withoutIds({ ...own, modelName: 'Shop (earlier)' }));
  expect(loadModelQueries('Shop (earlier)')).toEqual(patterns.slice(0, 1));

  vi.spyOn(console, 'warn').mockReturnValue();
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('Full', 'QuotaExceededError');
  });
  const stored = { ...localStorage };
  // Without its rows the file differs from the stored model, which would have to be set aside
  // first, and the full storage prevents that.
  expect(() => importModelState({ ...file, DataModel: [{ ...file.DataModel[0], TableData: [] }] })).toThrow(
    'storage is full',
  );
  vi.restoreAllMocks();
  // A failed import must leave the storage as it was, with nothing half written.
  expect({ ...localStorage }).toEqual(stored);
});

/*
 * Runs the workspace modules against localStorage, mostly as a round trip: store raw entries, read
 * or validate a workspace, apply it, then compare what is stored. Files pass through
 * validateWorkspaceFile before they are applied, so these tests cover its filtering as well. The
 * later tests look at refused files, at counts and at the merging of histories. Storage is emptied
 * before each test, as all of them share it.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { exportedKeys } from '../../../utils/storage/storedEntries';
import { applyWorkspace } from './applyWorkspace';
import { mergeHistoryEntries } from './mergeHistoryEntries';
import { validateWorkspaceFile } from './validateWorkspaceFile';
import { countWorkspace, describeWorkspaceCounts } from './workspaceCounts';
import { readWorkspace, type WorkspaceFile } from './workspaceFile';

const favorite = (id: string, name = id) => ({ id, name, params: {} });
/**
 * The date comes first because it is what tells most of these entries apart; the other members
 * take part in an entry's identity too.
 */
const entry = (createdAt: string, tablePath = 'a') => ({ tablePath, filteringType: 'SIMPLE', createdAt });

/** Something under every key that a workspace file takes along. */
const everything = {
  SORVANTA_SETTINGS: { font: 'inter', proxy: 'http://ann:pw@proxy', overrideAccessKey: 'AKIA', maxSockets: 5 },
  filterValues: { paginationLimit: 7 },
  sorvantaHistory: [entry('2026-01-02'), entry('2026-01-01')],
  'FAVOURITES_dev#eu-west-1#a': [favorite('1')],
  'DEFAULT_dev#eu-west-1#a': favorite('2'),
  QUERY_PARAMS_1: { id: 'x' },
  'model##shop': { modelName: 'shop' },
  'shop-queries': [{ name: 'by id' }],
  SORVANTA_SINGLE_TABLE_DESIGNER_SETTINGS: { attributesTruncateLength: 5 },
};

function store(values: object): void {
  for (const [key, value] of Object.entries(values)) localStorage.setItem(key, JSON.stringify(value));
}
/**
 * A missing key reads as null instead of throwing, so a test can expect null for an entry that has
 * been removed.
 */
const stored = (key: string) => JSON.parse(localStorage.getItem(key) ?? 'null');

/** As it comes out of a file. */
function fileWith(members: object): WorkspaceFile {
  // Going through JSON text drops undefined members, just as a real file would. Members given by a
  // test can override the version.
  const result = validateWorkspaceFile(JSON.stringify({ version: 1, ...members }));
  if (!result.ok) throw new Error(result.error);
  return result.workspace;
}

beforeEach(() => localStorage.clear());

test('everything that is marked for it moves to another machine, and nothing else', () => {
  store(everything);
  // This key ends in "-queries" like those of the designer, yet must not be taken for one of them.
  localStorage.setItem('sorvanta.itemHistory:dev#eu-west-1#a-queries', 'images of items');
  expect(exportedKeys().toSorted()).toEqual(Object.keys(everything).toSorted());
  const text = JSON.stringify(readWorkspace());
  // Each word stands for something that has to stay behind: the access key, the password within
  // the proxy and the item history.
  expect(text).not.toMatch(/AKIA|pw|images/);

  localStorage.clear();
  // The other machine has data of its own. A replace must remove the old model and the pending
  // designer changes, while its proxy and access key survive.
  store({
    'model##old': {},
    'sorvanta.designerChanges:shop': { model: { modelName: 'shop' }, rows: [] },
    SORVANTA_SETTINGS: { proxy: 'http://mine', port: 1, overrideAccessKey: 'mine' },
  });
  applyWorkspace(fileWith(JSON.parse(text)), 'replace');
  // The font comes from the file. The port is gone, as a replace does not keep it, and maxSockets
  // of the first machine did not travel.
  const settings = { font: 'inter', proxy: 'http://mine', overrideAccessKey: 'mine' };
  expect(Object.fromEntries(Object.keys(localStorage).map(key => [key, stored(key)]))).toEqual({
    ...everything,
    SORVANTA_SETTINGS: settings,
  });
});

test('a merge adds what is new and keeps what is there', () => {
  const [table, model] = ['dev#eu-west-1#a', 'shop'];
  // The text 'broken' is no favourite; the merge is expected to drop it from the stored list.
  store({
    [`FAVOURITES_${table}`]: [favorite('1', 'mine'), 'broken'],
    [`DEFAULT_${table}`]: favorite('1', 'mine'),
    [`${model}-queries`]: [{ name: 'a', mine: true }],
    QUERY_PARAMS_1: { a: 'mine', b: 'mine' },
    SORVANTA_SETTINGS: { font: 'inter', port: 1 },
  });
  applyWorkspace(
    fileWith({
      favourites: { [table]: [favorite('1', 'theirs'), favorite('2'), favorite('2', 'again')] },
      defaultQueries: { [table]: favorite('2') },
      designer: { queries: { [model]: [{ name: 'a' }, { name: 'b' }] } },
      queryParameters: { 1: { b: 'theirs', c: 3 } },
      settings: { font: 'roboto', openaiApiKey: 'theirs' },
    }),
    'merge',
  );
  // Favourite 1 keeps its local name, and of the two incoming ones with id 2 the first is taken.
  expect(stored(`FAVOURITES_${table}`)).toEqual([favorite('1', 'mine'), favorite('2')]);
  expect(stored(`DEFAULT_${table}`)).toEqual(favorite('1', 'mine'));
  // Queries are matched by name here: the local "a" keeps its extra member and only "b" is added.
  expect(stored(`${model}-queries`)).toEqual([{ name: 'a', mine: true }, { name: 'b' }]);
  // Parameters go the other way: the incoming b wins, a stays, and c never arrives because
  // validation keeps only texts.
  expect(stored('QUERY_PARAMS_1')).toEqual({ a: 'mine', b: 'theirs' });
  // Incoming settings win as well, but the API key is filtered out and the local port remains.
  expect(stored('SORVANTA_SETTINGS')).toEqual({ font: 'roboto', port: 1 });
});

describe('a model of the designer', () => {
  const row = (value: string) => ({ __id: '1', id: { type: 'string', value } });
  const shop = { modelName: 'shop', data: [row('old')] };
  const edited = { modelName: 'shop', data: [row('new')] };
  beforeEach(() => {
    // The stored model still has the old row, and the changes entry holds the new one. Reading the
    // model has to combine both into what edited describes.
    store({
      'model##shop': shop,
      'sorvanta.designerChanges:shop': { since: '', model: { modelName: 'shop' }, rows: edited.data },
      'shop-queries': [{ name: 'mine' }],
      'model##same': { modelName: 'same' },
    });
  });

  test('goes into the file with its latest edits', () => {
    expect(readWorkspace().designer.models).toEqual({ shop: edited, same: { modelName: 'same' } });
  });

  test('stays under another name when a merge brings one of its own', () => {
    // Occupies the first free name, so the kept model has to move on to "shop (earlier 2)".
    store({ 'model##shop (earlier)': {} });
    // Three cases at once: shop differs from the edited local model, same is identical and needs
    // no copy, and added is new.
    const models = { shop, same: { modelName: 'same' }, added: {} };
    const { earlierModels } = applyWorkspace(fileWith({ designer: { models } }), 'merge');
    expect(earlierModels).toEqual(['shop (earlier 2)']);
    // The kept copy includes the latest edits, and its modelName follows the new key.
    expect(stored('model##shop (earlier 2)')).toEqual({ ...edited, modelName: 'shop (earlier 2)' });
    expect(stored('shop (earlier 2)-queries')).toEqual([{ name: 'mine' }]);
    // The pending changes must be gone, or they would be laid over the incoming model and bring
    // the new row back.
    expect([stored('model##shop'), stored('sorvanta.designerChanges:shop')]).toEqual([shop, null]);
  });
});

test('a file that finds no room changes nothing, and none reaches entries of another kind', () => {
  store(everything);
  const before = { ...localStorage };
  // Taken before the spy is installed, so that the replacement can still write for real.
  const setItem = Storage.prototype.setItem;
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(function (this: Storage, key, text) {
    // Fails only for the new settings. Writes of the former text go through, which a rollback
    // depends on.
    if (key === 'SORVANTA_SETTINGS' && text.includes('large')) throw new DOMException('Full', 'QuotaExceededError');
    setItem.call(this, key, text);
  });
  expect(() => applyWorkspace(fileWith({ settings: { font: 'large' } }), 'replace')).toThrow('Nothing was changed.');
  vi.restoreAllMocks();
  expect({ ...localStorage }).toEqual(before);

  // A model named "sorvanta.itemHistory:a" would have its queries stored under exactly this key,
  // so the merge must leave that name out.
  localStorage.setItem('sorvanta.itemHistory:a-queries', '[]');
  applyWorkspace(fileWith({ designer: { queries: { 'sorvanta.itemHistory:a': [{}] } } }), 'merge');
  expect(localStorage.getItem('sorvanta.itemHistory:a-queries')).toBe('[]');
});

describe('a file is refused', () => {
  // Text is parsed first, whereas objects skip the parsing and go straight to the checks.
  test.each([
    ['{', 'The file is not valid JSON.'],
    ['[]', 'The file does not contain a workspace object.'],
    [{}, 'The file has no workspace version.'],
    [{ version: 2 }, 'Workspace version 2 is newer than this Sorvanta supports (1).'],
    [{ version: 1, favourites: null }, '"favourites" must be an object keyed by table path.'],
    [
      { version: 1, favourites: { a: [{ id: '1', name: 'x' }] } },
      'Favourites for "a" are malformed (each needs id, name and params).',
    ],
    [{ version: 1, defaultQueries: { a: [] } }, 'The default query for "a" is malformed.'],
    [{ version: 1, history: {} }, '"history" must be an array.'],
    [{ version: 1, settings: [] }, '"settings" must be an object.'],
    [{ version: 1, streamingOptions: 1 }, '"streamingOptions" must be an object.'],
    [{ version: 1, designer: 'x' }, '"designer" must be an object.'],
    [{ version: 1, designer: { models: [] } }, '"designer.models" must be an object keyed by model name.'],
    [{ version: 1, designer: { models: { a: 1 } } }, 'Designer model "a" is malformed.'],
    [{ version: 1, designer: { queries: { a: {} } } }, 'Designer queries for "a" must be an array.'],
  ])('%j: %s', (file, error) => expect(validateWorkspaceFile(file)).toEqual({ ok: false, error }));
});

test('an almost empty file is taken, and says so', () => {
  // Version 0 is accepted. Both history entries are dropped, one being no record and the other
  // having no createdAt, and the number given as query parameters counts as none.
  const counts = countWorkspace(fileWith({ version: 0, history: [1, { tablePath: 'a' }], queryParameters: 1 }));
  expect(describeWorkspaceCounts(counts)).toEqual([
    '0 favourites',
    '0 default queries',
    '0 history entries',
    '0 settings',
    '0 designer models',
  ]);
});

test('of two histories the newest hundred entries stay, each once', () => {
  // Date.UTC carries surplus days over, so day 32 of January becomes 1 February and a plain
  // counter is enough.
  const day = (count: number) => entry(new Date(Date.UTC(2026, 0, count)).toISOString());
  const list = (from: number, length: number) => Array.from({ length }, (_, index) => day(from + index));
  // Day 80 is in both lists, which leaves 130 distinct days and one entry without a readable date.
  // The newest hundred are days 31 to 130.
  const merged = mergeHistoryEntries(list(1, 80), [...list(80, 51), entry('once upon a time')]);
  expect(merged).toEqual(list(31, 100).reverse());
});

/*
 * Runs the model stores against localStorage, from an edit through the writer to the stored text
 * and back. The stores, the writer and the query lists live in module-level variables, so
 * `beforeEach` imports the modules anew for every test. A test that resets and imports them again
 * plays a restart, where only localStorage is carried over. Timers stand still until a test runs
 * them, which separates what an edit stores at once from what the writer stores later.
 */
import { act, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createDesignerModel } from '../createDesignerModel';
import { addItem, removeIndex, removeRow, selectIndex, updateCell } from '../edits';
import type { AccessPattern, DesignerModel } from '../types';

type Models = typeof import('..');

const text = (value: string) => ({ type: 'string', value });
const newModel = (modelName: string) =>
  createDesignerModel({ modelName, partitionKey: 'pk', sortKey: 'sk', entityTypeAttributeName: 'type' });
const pattern = {
  name: 'All',
  currentIndex: 'primary',
  pkValue: 'a',
  filterExpressions: [],
} as unknown as AccessPattern;

let models: Models;

beforeEach(async () => {
  // Holds back the delayed write of whole models. A new model is still written at once, as there
  // is no stored one to note changes against.
  vi.useFakeTimers();
  vi.resetModules();
  localStorage.clear();
  models = await import('..');
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('every kind of edit can be taken back, one by one, and is there after a sudden end', async () => {
  const store = models.showModel('tab', newModel('Shop'));
  const states = [store.model];
  const rowId = store.model.data[0]!.__id;
  // Each edit starts from the result of the one before: `gsi` has to be there before it is
  // selected, and goes only after that.
  const edits: ((model: DesignerModel) => DesignerModel)[] = [
    model => updateCell(model, { rowId, attribute: 'pk', cell: text('a') }),
    model => addItem(model, text('b')),
    model => models.addIndex(model, { name: 'gsi', hash: 'sk', isSelected: false }),
    model => selectIndex(model, 'gsi'),
    model => models.addAttribute(model, ' name ', 'string'),
    model => models.excludeColumn(model, 'name'),
    model => removeIndex(model, 'gsi'),
    model => removeRow(model, rowId),
  ];
  // Imported here and not at the top, so that it comes from the same set of modules as `models`.
  const { readStoredModel } = await import('./StoredModel');
  // No timer has run when this reads the storage, so the edit can only come from the entry of
  // changes beside the whole model.
  const expectKept = () => expect(readStoredModel('Shop')?.model).toEqual(store.model);
  for (const edit of edits) {
    store.edit(edit);
    states.push(store.model);
    expectKept();
  }
  // Eight edits and the first state make nine different objects: none of the edits gave back the
  // model it got.
  expect(new Set(states).size).toBe(edits.length + 1);
  // What changes nothing is nothing to take back.
  store.edit(model => removeIndex(model, 'primary'));
  // The row with `a` is removed by now, so the first row is the one added with `b`, and its cell
  // holds this value already.
  store.edit(model => updateCell(model, { rowId: model.data[0]!.__id, attribute: 'pk', cell: text('b') }));
  // The last state is the current one and is left out. `toBe` asks for the very same object: back
  // at the first state, the model is again the one written whole, and `writeChanges` drops the
  // entry of changes.
  for (const state of states.slice(0, -1).reverse()) {
    store.undo();
    expect(store.model).toBe(state);
    expectKept();
  }
  store.edit(edits[0]!);
  const { model } = store;
  // The new modules know only what localStorage holds, where the last edit stands as a change and
  // not yet in the whole model.
  vi.resetModules();
  models = await import('..');
  expect(models.showLastModel('tab')?.model).toEqual(model);
  vi.runAllTimers();
  // A model read with changes beside it does not count as exact, so opening it has it written
  // whole again.
  expect(JSON.parse(localStorage['model##Shop'])).toEqual(model);
});

test('two tabs share a model and its steps; another model in one of them leaves the other alone', () => {
  const first = renderHook(() => models.useShownModel('a'));
  const second = renderHook(() => models.useShownModel('b'));
  act(() => {
    models.showModel('a', newModel('Shop'));
    models.showSavedModel('b', 'Shop');
  });
  expect(first.result.current).toBe(second.result.current);
  act(() => {
    first.result.current!.edit(model => addItem(model, text('a')));
    models.showModel('a', newModel('Other'));
    models.showSavedModel('a', 'Shop');
  });
  // Tab `b` showed the store all the while, so `show` did not forget its history when `a` came
  // back.
  expect(second.result.current!.getState().history).toHaveLength(1);
  act(() => models.deleteSavedModel('Shop'));
  expect([first.result.current, second.result.current]).toEqual([undefined, undefined]);
  expect(models.listSavedModels().map(({ name }) => name)).toEqual(['Other']);
  // The edit left a write waiting. It must not bring the model back, since the writer has
  // forgotten its store.
  vi.runAllTimers();
  expect(Object.keys(localStorage).filter(key => key.includes('Shop'))).toEqual([]);
});

test('a full storage is told once, and the model is stored when there is room again', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const store = models.showModel('tab', newModel('Shop'));
  vi.runAllTimers();
  // `setItem` is inherited from the prototype, so the spy has to sit there to reach localStorage.
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('Full', 'QuotaExceededError');
  });
  for (const partition of ['a', 'b', 'c']) {
    store.edit(model => addItem(model, text(partition)));
    vi.runAllTimers();
  }
  // The first failure is flushed and reported at once; the later edits wait for the timer and fail
  // again, but `#report` speaks only when failing begins or ends.
  expect(await toasts()).toEqual([expect.stringContaining('no room for the latest changes of "Shop"')]);
  full.mockRestore();
  // No such model exists, but `removeModel` schedules the writer in any case, and that tries the
  // unwritten model again.
  models.deleteSavedModel('Gone');
  vi.runAllTimers();
  expect(await toasts()).toEqual([]);
  expect(JSON.parse(localStorage['model##Shop'])).toEqual(store.model);
});

/**
 * Imported at each call, because after `resetModules` the notices go to another toast store.
 */
const toasts = async () => {
  const { toastStore } = await import('../../../ui/status/toastStore');
  return toastStore.getState().map(({ content }) => content);
};

test('what older versions and others stored opens without breaking', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  // One cell that is fine although its value is a number, one bare value, and one with a type and
  // a template of the wrong kind.
  const row = { pk: { type: 'N', value: 1 }, sk: 'plain', odd: { type: 3, template: {} } };
  localStorage['model##a#b'] = JSON.stringify({
    indexes: [{ hash: 'pk' }, null, {}],
    data: [row, 5],
    updatedAt: 'soon',
  });
  localStorage['model##New'] = JSON.stringify({ ...newModel('New'), createdAt: '2024-01-01T00:00:00Z' });
  localStorage['model##Half'] = '{"indexes":[{"hash":"p';
  localStorage['model##Keyless'] = '{"indexes":[{}],"data":[]}';
  localStorage['a#b-queries'] = JSON.stringify([{ name: 'Old' }, { pkValue: 'x' }, 5]);
  // `soon` is no date and counts as time 0, so `a#b` comes after `New`. `Half` does not parse and
  // `Keyless` has no hash, so neither is listed.
  expect(models.listSavedModels().map(({ name }) => name)).toEqual(['New', 'a#b']);
  expect(models.loadSavedModel('a#b')?.model).toMatchObject({
    modelName: 'a#b',
    entityTypeAttributeName: 'type',
    excludedColumns: [],
    indexes: [{ name: 'primary', hash: 'pk' }],
    data: [{ __id: expect.any(String), pk: row.pk, sk: text('plain'), odd: { type: 'string' } }],
  });
  expect(models.loadModelQueries('a#b')).toMatchObject([{ name: 'Old', pkValue: '', filterExpressions: [] }]);

  // An earlier version left an inferred model nowhere else.
  localStorage.lastState = JSON.stringify({ ...newModel('New'), entityTypeAttributeName: 'kind' });
  expect(models.showLastModel('tab')?.model).toMatchObject({ modelName: 'New', entityTypeAttributeName: 'kind' });
  // The two models differ in `entityTypeAttributeName`, so the stored one is copied to a free name
  // before the other replaces it.
  expect(models.loadSavedModel('New (earlier)')?.model.entityTypeAttributeName).toBe('type');
});

test('what was left of an earlier end does not touch a model that a file has put there since', async () => {
  const store = models.showModel('tab', newModel('Shop'));
  vi.runAllTimers();
  // No timer runs after this, so the edit stands only in the entry of changes.
  store.edit(model => addItem(model, text('a')));
  const imported = { ...newModel('Shop'), updatedAt: '2024-01-01T00:00:00Z' };
  localStorage['model##Shop'] = JSON.stringify(imported);
  vi.resetModules();
  models = await import('..');
  // The changes carry the `updatedAt` of the model they were made from as `since`; the imported
  // one has another, so they are not applied.
  expect(models.loadSavedModel('Shop')?.model).toEqual(imported);
});

test('access patterns are saved by name, at the end', () => {
  const { result } = renderHook(() => models.useModelQueries('Shop'));
  act(() => {
    for (const name of ['a', 'b', 'a']) models.saveModelQuery('Shop', { ...pattern, name });
  });
  // The second `a` takes the first one out and goes to the end.
  expect(result.current.map(({ name }) => name)).toEqual(['b', 'a']);
  act(() => models.deleteModelQuery('Shop', 'b'));
  expect(JSON.parse(localStorage['Shop-queries'])).toMatchObject([{ name: 'a' }]);
});

test('what another window or a workspace file stores shows here, and can be taken back', () => {
  const store = models.showModel('tab', newModel('Shop'));
  // `followStorage` passes over a model with unwritten edits, so nothing may be waiting here.
  vi.runAllTimers();
  const before = store.model;
  localStorage['model##Shop'] = JSON.stringify({ ...before, entityTypeAttributeName: 'kind' });
  // A window gets no storage event for its own writes, so the test sends one.
  dispatchEvent(new StorageEvent('storage', { key: 'model##Shop' }));
  expect(store.model.entityTypeAttributeName).toBe('kind');
  store.undo();
  expect(store.model).toBe(before);
});

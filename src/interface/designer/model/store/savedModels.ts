import { createStore } from '../../../utils/createStore';
import { pageStorage } from '../../../utils/pageStorage';
import { storedNames } from '../../../utils/storage/storedEntries';
import type { DesignerModel } from '../types';
import { removeModelQueries } from './accessPatterns';
import { ModelStore } from './ModelStore';
import { ModelWriter } from './ModelWriter';
import { readStoredModel, removeStoredModel } from './StoredModel';

/** The models that the window has read so far. Each is here once, however many tabs show it. */
const stores = new Map<string, ModelStore>();
const writer = new ModelWriter();

/** Rises whenever a model comes or goes. */
export const modelListVersion = createStore<number, 'changed'>(version => version + 1, 0);

export interface SavedModel {
  readonly name: string;
  readonly state: DesignerModel;
}

/** Finds a model that the user has made, also one that found no room in the storage. */
export function loadSavedModel(name: string): ModelStore | undefined {
  const loaded = stores.get(name);
  if (loaded) return loaded;
  const stored = readStoredModel(name);
  return stored && addStore(new ModelStore(stored.model), stored.isExact ? stored.model : undefined);
}

function addStore(store: ModelStore, written?: DesignerModel): ModelStore {
  stores.set(store.model.modelName, store);
  writer.watch(store, written);
  return store;
}

/** Puts a model under its name, in the place of one that was there. `keepEarlierModel` saves that one before. */
export function saveModel(model: DesignerModel): ModelStore {
  const store = stores.get(model.modelName);
  store?.replace(model);
  const saved = store ?? addStore(new ModelStore(model));
  modelListVersion.dispatch('changed');
  return saved;
}

/** The one that was changed last comes first. */
export function listSavedModels(): SavedModel[] {
  const names = new Set([...storedNames(pageStorage.designerModel), ...stores.keys()]);
  return [...names]
    .flatMap(name => {
      const state = loadSavedModel(name)?.model;
      return state ? [{ name, state, time: Date.parse(state.updatedAt || state.createdAt) || 0 }] : [];
    })
    .sort((a, b) => b.time - a.time)
    .map(({ name, state }) => ({ name, state }));
}

/** Also when something is stored there that is no model any more. */
export function isModelNameTaken(name: string): boolean {
  return stores.has(name) || storedNames(pageStorage.designerModel).includes(name);
}

/** Takes the model and its access patterns away for good. */
export function removeModel(name: string): void {
  removeStoredModel(name);
  removeModelQueries(name);
  // Comes last: a tab that shows the model looks for it then, and would read it again.
  forgetModel(name);
  // There may be room now for what had none.
  writer.schedule();
}

function forgetModel(name: string): void {
  const store = stores.get(name);
  if (store) writer.forget(store);
  stores.delete(name);
  modelListVersion.dispatch('changed');
}

/** Another window or a workspace file has written the storage. What has changed here meanwhile stays. */
function followStorage({ key }: StorageEvent): void {
  for (const [name, store] of stores) {
    const isMeant = key === null || pageStorage.designerModel.nameIn(key) === name;
    if (!isMeant || !writer.isWritten(store)) continue;
    const stored = readStoredModel(name);
    if (stored) writer.adopt(store, stored.model);
    else forgetModel(name);
  }
}

addEventListener('storage', followStorage);

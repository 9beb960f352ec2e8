import { useSyncExternalStore } from 'react';
import { createStore } from '../../../utils/createStore';
import { pageStorage } from '../../../utils/pageStorage';
import type { DesignerModel } from '../types';
import { loadModelQueries, saveModelQueries } from './accessPatterns';
import { keepEarlierModel } from './keepEarlierModel';
import type { ModelStore } from './ModelStore';
import { repairModel } from './repairModel';
import { loadSavedModel, modelListVersion, removeModel, saveModel } from './savedModels';

type ByTab = ReadonlyMap<string, ModelStore>;

/** What the designer of each tab shows. A tab that is missing shows the home screen. */
const shownModels = createStore<ByTab, (shown: ByTab) => ByTab>((shown, change) => change(shown), new Map());

// A model that is gone is shown nowhere.
modelListVersion.subscribe(() =>
  shownModels.dispatch(shown => {
    const left = [...shown].filter(([, store]) => loadSavedModel(store.model.modelName) === store);
    return left.length < shown.size ? new Map(left) : shown;
  }),
);

/** The model in the designer of the tab; nothing while the home screen is there. */
export function useShownModel(tabKey: string): ModelStore | undefined {
  return useSyncExternalStore(shownModels.subscribe, () => shownModels.getState().get(tabKey));
}

/** Stores a model that was created or imported, and shows it in the tab. */
export function showModel(tabKey: string, model: DesignerModel): ModelStore {
  return show(tabKey, saveModel(model));
}

/** Returns nothing, and the tab stays as it is, when no model is saved under the name. */
export function showSavedModel(tabKey: string, name: string): ModelStore | undefined {
  const store = loadSavedModel(name);
  return store && show(tabKey, store);
}

/** Shows what the user last worked on, if that is still there. */
export function showLastModel(tabKey: string): ModelStore | undefined {
  takeOverLastState();
  return showSavedModel(tabKey, pageStorage.openDesignerModelName.read());
}

export function showHome(tabKey: string): void {
  clearActiveModel();
  shownModels.dispatch(shown => new Map([...shown].filter(([key]) => key !== tabKey)));
}

function show(tabKey: string, store: ModelStore): ModelStore {
  const shown = shownModels.getState();
  // Another tab may still want to take back what was done there.
  if (![...shown.values()].includes(store)) store.forgetHistory();
  pageStorage.openDesignerModelName.write(store.model.modelName);
  shownModels.dispatch(state => new Map(state).set(tabKey, store));
  return store;
}

/** Forgets which model the next designer opens. */
export function clearActiveModel(): void {
  pageStorage.openDesignerModel.remove();
  pageStorage.openDesignerModelName.remove();
}

/** Takes the model and its access patterns away. Tabs that show it go home. Returns what brings both back. */
export function deleteSavedModel(name: string): () => void {
  const model = loadSavedModel(name)?.model;
  const patterns = loadModelQueries(name);
  removeModel(name);
  if (pageStorage.openDesignerModelName.read() === name) clearActiveModel();
  return () => {
    if (!model) return;
    // Another model may have taken the name since.
    keepEarlierModel(model, patterns);
    saveModel(model);
    if (patterns.length > 0) saveModelQueries(name, patterns);
  };
}

/** Older versions kept the open model a second time, and an inferred one nowhere else. */
function takeOverLastState(): void {
  const stored = pageStorage.openDesignerModel.read();
  const model = repairModel(stored, String(stored?.modelName || 'new-model'));
  if (model) {
    keepEarlierModel(model, undefined);
    saveModel(model);
    pageStorage.openDesignerModelName.write(model.modelName);
  }
  pageStorage.openDesignerModel.remove();
}

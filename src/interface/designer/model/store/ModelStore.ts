import { createStore } from '../../../utils/createStore';
import { designerTime } from '../createDesignerModel';
import { renderTemplatesInRows } from '../templates';
import type { DesignerModel } from '../types';

const MAX_STEPS = 50;

export interface ModelState {
  readonly model: DesignerModel;
  /** What undo goes back to, the oldest first. */
  readonly history: readonly DesignerModel[];
  /** Rises when another model takes the place of this one. */
  readonly version: number;
}

/** One model of the window. Whoever shows it shows the same state. */
export class ModelStore {
  readonly #store;
  readonly getState: () => ModelState;
  readonly subscribe: (listener: () => void) => () => void;

  constructor(model: DesignerModel) {
    this.#store = createStore<ModelState, (state: ModelState) => ModelState>((state, change) => change(state), {
      model: withTemplates(model),
      history: [],
      version: 0,
    });
    this.getState = this.#store.getState;
    this.subscribe = this.#store.subscribe;
  }

  get model(): DesignerModel {
    return this.getState().model;
  }

  /** One step for undo. A change that returns the model it was given is none. */
  edit(change: (model: DesignerModel) => DesignerModel): void {
    this.#store.dispatch(state => {
      const changed = change(state.model);
      if (changed === state.model) return state;
      return withStep(state, withTemplates({ ...changed, updatedAt: designerTime() }));
    });
  }

  undo(): void {
    this.#store.dispatch(state => {
      const model = state.history.at(-1);
      return model ? { ...state, model, history: state.history.slice(0, -1) } : state;
    });
  }

  /** Puts another model of the same name in the place of this one, which no undo brings back. */
  replace(model: DesignerModel): void {
    this.#store.dispatch(({ version }) => ({ model: withTemplates(model), history: [], version: version + 1 }));
  }

  /** Takes over what somebody else has stored under the name. Undo leads back to what was here. */
  adopt(model: DesignerModel): void {
    this.#store.dispatch(state => withStep(state, withTemplates(model)));
  }

  forgetHistory(): void {
    this.#store.dispatch(state => (state.history.length > 0 ? { ...state, history: [] } : state));
  }
}

function withStep(state: ModelState, model: DesignerModel): ModelState {
  return { ...state, model, history: [...state.history, state.model].slice(-MAX_STEPS) };
}

function withTemplates(model: DesignerModel): DesignerModel {
  const data = renderTemplatesInRows(model.data);
  return data === model.data ? model : { ...model, data };
}

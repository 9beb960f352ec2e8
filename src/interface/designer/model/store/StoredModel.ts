import { isRecord } from '../../../../shared/values/isRecord';
import { pageStorage } from '../../../utils/pageStorage';
import { readDesignerModel } from '../../../utils/storage/designerModels';
import type { DesignerModel } from '../types';
import type { ModelStore } from './ModelStore';
import { changesBetween } from './modelChanges';
import { repairModel } from './repairModel';

/** With more changed rows, the whole model is written nearly as fast. */
const MAX_CHANGED_ROWS = 100;

/** What the storage holds of one model. */
export class StoredModel {
  #written: DesignerModel | undefined;
  #isKept = false;

  /** `written` is what the storage holds already. */
  constructor(
    readonly store: ModelStore,
    written?: DesignerModel,
  ) {
    this.#written = written;
  }

  /** Whether the whole model stands there as it is now. */
  get isWritten(): boolean {
    return this.#written === this.store.model;
  }

  /** Whether a restart would bring the model back as it is now. */
  get isKept(): boolean {
    return this.isWritten || this.#isKept;
  }

  /** Keeps what an edit has changed, which is quick in a model of any size. */
  writeChanges(): void {
    const { model } = this.store;
    const entry = pageStorage.designerModelChanges.of(model.modelName);
    this.#isKept = false;
    if (this.isWritten) entry.remove();
    else if (this.#written) {
      const changes = changesBetween(this.#written, model);
      this.#isKept = changes.rows.length <= MAX_CHANGED_ROWS && entry.write({ ...changes });
    }
  }

  writeAll(): void {
    const { model } = this.store;
    if (!pageStorage.designerModel.of(model.modelName).write({ ...model })) return;
    pageStorage.designerModelChanges.of(model.modelName).remove();
    this.#written = model;
  }

  adopt(model: DesignerModel): void {
    this.store.adopt(model);
    this.#written = this.store.model;
  }
}

/** Gives nothing where no model is stored. `isExact` says whether the storage needs no other text for it. */
export function readStoredModel(name: string): { model: DesignerModel; isExact: boolean } | undefined {
  const stored = readDesignerModel(name);
  const model = repairModel(stored, name);
  return model && { model, isExact: !pageStorage.designerModelChanges.of(name).read() && haveIds(stored?.data) };
}

/** Later changes name the rows by their ids. */
function haveIds(rows: unknown): boolean {
  return Array.isArray(rows) && rows.every(row => isRecord(row) && typeof row.__id === 'string');
}

export function removeStoredModel(name: string): void {
  pageStorage.designerModel.of(name).remove();
  pageStorage.designerModelChanges.of(name).remove();
}

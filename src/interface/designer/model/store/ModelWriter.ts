import { dismissToast, showToast } from '../../../ui';
import type { DesignerModel } from '../types';
import type { ModelStore } from './ModelStore';
import { StoredModel } from './StoredModel';

/** A small model is written at once: the end of the program need not tell the page. */
const PAUSE_MS = 0;

/** A large model is written in a longer pause: so many times as long as the last write took. */
const PAUSE_PER_WRITE = 20;

/** Somebody who never rests waits for it all the same. */
const MAX_DELAY_MS = 10_000;

const FAILURE_NOTICE = 'designer-storage-failure';
/** Until the model is stored after all, or the user has read it. */
const FAILURE_NOTICE_MS = 24 * 60 * 60 * 1000;

/** Keeps the storage as the models are: what an edit has changed at once, and whole models when the user rests. */
export class ModelWriter {
  readonly #watched = new Map<ModelStore, { stored: StoredModel; stop: () => void }>();
  #timer: ReturnType<typeof setTimeout> | undefined;
  #waitingSince: number | undefined;
  #pause = PAUSE_MS;
  #isFailing = false;

  constructor() {
    addEventListener('pagehide', () => this.flush());
  }

  /** From now on, the storage follows the model. `written` is what it holds already. */
  watch(store: ModelStore, written?: DesignerModel): void {
    const stored = new StoredModel(store, written);
    const keep = () => {
      stored.writeChanges();
      // A storage that is full will not take it a moment later either.
      if (stored.isKept || this.#isFailing) this.schedule();
      else this.flush();
    };
    this.#watched.set(store, { stored, stop: store.subscribe(keep) });
    if (!stored.isWritten) keep();
  }

  forget(store: ModelStore): void {
    this.#watched.get(store)?.stop();
    this.#watched.delete(store);
  }

  isWritten(store: ModelStore): boolean {
    return this.#watched.get(store)?.stored.isWritten === true;
  }

  /** Takes over what somebody else has stored. */
  adopt(store: ModelStore, model: DesignerModel): void {
    if (JSON.stringify(model) !== JSON.stringify(store.model)) this.#watched.get(store)?.stored.adopt(model);
  }

  schedule(): void {
    const now = performance.now();
    this.#waitingSince ??= now;
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => this.flush(), Math.min(this.#pause, this.#waitingSince + MAX_DELAY_MS - now));
  }

  flush(): void {
    clearTimeout(this.#timer);
    this.#waitingSince = undefined;
    const start = performance.now();
    const unwritten = [...this.#watched.values()].flatMap(({ stored }) => (stored.isWritten ? [] : stored));
    for (const stored of unwritten) stored.writeAll();
    this.#pause = Math.max(PAUSE_MS, PAUSE_PER_WRITE * (performance.now() - start));
    this.#report(unwritten.flatMap(({ isKept, store }) => (isKept ? [] : store.model.modelName)));
  }

  /** Says it once, however many edits follow. */
  #report(failed: readonly string[]): void {
    if (failed.length > 0 === this.#isFailing) return;
    this.#isFailing = failed.length > 0;
    if (!this.#isFailing) {
      dismissToast(FAILURE_NOTICE);
      return;
    }
    const names = failed.map(name => `"${name}"`).join(', ');
    showToast(
      `Sorvanta's storage has no room for the latest changes of ${names}. They will be lost when the window closes: export the model to a file, or delete models that you no longer need.`,
      { kind: 'error', id: FAILURE_NOTICE, duration: FAILURE_NOTICE_MS },
    );
  }
}

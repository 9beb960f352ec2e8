/** Lets tasks run side by side, except those that must have everything to themselves. */
export class SharedGate {
  #lastAlone: Promise<unknown> = Promise.resolve();
  readonly #running = new Set<Promise<void>>();

  together<T>(task: () => Promise<T>): Promise<T> {
    const result = this.#lastAlone.then(task);
    const ended = settle(result);
    this.#running.add(ended);
    void ended.then(() => this.#running.delete(ended));
    return result;
  }

  alone<T>(task: () => Promise<T>): Promise<T> {
    const result = Promise.all([this.#lastAlone, ...this.#running]).then(task);
    this.#lastAlone = settle(result);
    return result;
  }
}

function settle(task: Promise<unknown>): Promise<void> {
  return task.then(
    () => {},
    () => {},
  );
}

/** Runs tasks side by side, except that those which touch the same thing run in the order they came. */
export class OrderedTasks {
  /** The end of the last task for each thing. */
  readonly #ends = new Map<string, Promise<void>>();

  run<Result>(things: readonly string[], task: () => Promise<Result>): Promise<Result> {
    const earlier = things.map(thing => this.#ends.get(thing));
    const result = Promise.all(earlier).then(task);
    const forget = () => {
      for (const thing of things) if (this.#ends.get(thing) === end) this.#ends.delete(thing);
    };
    const end = result.then(forget, forget);
    for (const thing of things) this.#ends.set(thing, end);
    return result;
  }
}

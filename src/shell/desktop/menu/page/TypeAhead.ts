/** Milliseconds after which typing starts a new word. */
const PAUSE = 700;

export interface TypedLetter {
  letter: string;
  /** In milliseconds. */
  time: number;
  labels: readonly string[];
  /** The place of the current label, or -1. */
  current: number;
}

/** Finds menu entries by their first letters. One letter, typed again and again, goes through all that begin with it. */
export class TypeAhead {
  #typed = '';
  #lastTime = Number.NEGATIVE_INFINITY;

  /** The place of the label that fits all that was typed, searched from the current one on. */
  find({ letter, time, labels, current }: TypedLetter): number | undefined {
    this.#typed = time - this.#lastTime > PAUSE ? letter : this.#typed + letter;
    this.#lastTime = time;
    const isOneLetter = [...this.#typed].every(typed => typed === letter);
    const start = (isOneLetter ? letter : this.#typed).toLocaleLowerCase();
    const first = isOneLetter ? current + 1 : Math.max(current, 0);
    const places = labels.map((_, step) => (first + step) % labels.length);
    return places.find(place => labels[place]?.toLocaleLowerCase().startsWith(start));
  }
}

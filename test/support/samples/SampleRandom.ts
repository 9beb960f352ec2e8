/** Draws the same values in the same order every time, so that sample data never changes. */
export class SampleRandom {
  #state: number;

  constructor(seed: number) {
    this.#state = seed;
  }

  /** A whole number from `lowest` to `highest`, both included. */
  integer(lowest: number, highest: number): number {
    // The constants are those of the "mulberry32" generator.
    this.#state = (this.#state + 0x6d2b79f5) | 0;
    let bits = Math.imul(this.#state ^ (this.#state >>> 15), this.#state | 1);
    bits ^= bits + Math.imul(bits ^ (bits >>> 7), bits | 61);
    return lowest + Math.floor((((bits ^ (bits >>> 14)) >>> 0) / 2 ** 32) * (highest - lowest + 1));
  }

  chance(percent: number): boolean {
    return this.integer(1, 100) <= percent;
  }

  pick<T>(choices: readonly T[]): T {
    return choices[this.integer(0, choices.length - 1)] as T;
  }

  /** Different choices, in their order. */
  some<T>(choices: readonly T[], count: number): T[] {
    const left = choices.map((_, index) => index);
    while (left.length > count) left.splice(this.integer(0, left.length - 1), 1);
    return left.map(index => choices[index] as T);
  }

  bytes(length: number): Uint8Array {
    return Uint8Array.from({ length }, () => this.integer(0, 255));
  }

  /** A moment between two days, to the second. */
  time(from: string, to: string): Date {
    return new Date(this.integer(Date.parse(from) / 1000, Date.parse(to) / 1000) * 1000);
  }
}

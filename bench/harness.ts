/** One run of the work. It may return the milliseconds that count, when part of it is only preparation. */
export type Measured = () => unknown;

export interface Comparison {
  ours: Measured;
  reference: Measured;
  /** How often both are measured; 7 unless it says otherwise. */
  pairs?: number;
}

/** Measures our way and the reference in turn, prints each pair and gives the median of ours / reference. */
export async function compare({ ours, reference, pairs = 7 }: Comparison): Promise<number> {
  // The first runs are slower: nothing is compiled yet.
  await ours();
  await reference();
  const ratios: number[] = [];
  for (let pair = 1; pair <= pairs; pair++) {
    const oursTime = await timeOf(ours);
    const referenceTime = await timeOf(reference);
    const ratio = oursTime / referenceTime;
    ratios.push(ratio);
    console.log(`${pair}: ${oursTime.toFixed(1)} ms / ${referenceTime.toFixed(1)} ms = ${ratio.toFixed(2)}`);
  }
  return median(ratios);
}

async function timeOf(run: Measured): Promise<number> {
  globalThis.gc?.();
  const start = performance.now();
  const counted = await run();
  return typeof counted === 'number' ? counted : performance.now() - start;
}

export function median(values: readonly number[]): number {
  const sorted = values.toSorted((a, b) => a - b);
  const middle = sorted.length >> 1;
  return sorted.length % 2 ? sorted[middle]! : (sorted[middle - 1]! + sorted[middle]!) / 2;
}

/** What the program holds in memory once all garbage is gone, in MB. */
export function memoryInUse(): number {
  globalThis.gc?.();
  const { heapUsed, external } = process.memoryUsage();
  return (heapUsed + external) / 1024 ** 2;
}

/** The last line of every benchmark. The process fails when the ratio is above the limit. */
export function conclude({ name, ratio, limit }: { name: string; ratio: number; limit: number }): void {
  console.log(`${name}: ratio ${ratio.toFixed(2)}, limit ${limit}`);
  if (!(ratio <= limit)) process.exitCode = 1;
}

/**
 * The first sample of each shape. All others would say the same about the types, and most items of a table are alike.
 */
export function distinctShapes(samples: readonly unknown[]): unknown[] {
  const firstSamples = new Map<string, unknown>();
  for (const sample of samples) {
    const shape = shapeOf(sample);
    if (!firstSamples.has(shape)) firstSamples.set(shape, sample);
  }
  return [...firstSamples.values()];
}

function shapeOf(value: unknown): string {
  if (typeof value === 'number') return Number.isInteger(value) && fitsInteger(value) ? 'integer' : 'number';
  if (typeof value !== 'object') return typeof value;
  if (value === null) return 'null';
  if (Array.isArray(value)) return `[${[...new Set(value.map(shapeOf))].join()}]`;
  return `{${Object.entries(value)
    .map(([name, member]) => `${JSON.stringify(name)}:${shapeOf(member)}`)
    .join()}}`;
}

/** Whether the languages have a place for the whole number among their integers, which have 64 bits. */
function fitsInteger(value: number): boolean {
  return value >= -(2 ** 63) && value < 2 ** 63;
}

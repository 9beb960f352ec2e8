/** Reads a switch that may have been stored as a flag, a text or a number. */
export function isTruthySetting(value: unknown): boolean {
  return value === true || value === 'true' || value === 1 || value === '1';
}

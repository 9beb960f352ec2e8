/** The texts of a list from outside the page; anything else has none. */
export function textsOf(value: unknown): string[] {
  return Array.isArray(value) ? value.filter(entry => typeof entry === 'string') : [];
}

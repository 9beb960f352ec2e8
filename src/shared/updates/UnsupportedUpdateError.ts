/** An update whose result cannot be computed here. */
export class UnsupportedUpdateError extends Error {
  override name = 'UnsupportedUpdateError';
}

const MAX_ERROR_LENGTH = 500;

/** What the user reads of a failure that ended something. */
export function failureText(failure: unknown, fallback: string): string {
  const message = failure instanceof Error ? failure.message : '';
  return shorten(message || fallback, MAX_ERROR_LENGTH);
}

export function shorten(text: string, length: number): string {
  return text.length > length ? `${text.slice(0, length - 3)}...` : text;
}

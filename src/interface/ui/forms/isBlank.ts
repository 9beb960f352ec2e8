/** Schemas title a field " " to leave it without a title. */
export function isBlank(text: string | undefined): boolean {
  return !text?.trim();
}

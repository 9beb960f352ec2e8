/** A profile's name for a sentence: on one line and not endless. */
export function sanitizeProfileName(name: string): string {
  return name.replace(/\p{Cc}/gu, ' ').slice(0, 120);
}

/** The text as one word of a POSIX shell. */
export function shellQuote(text: string): string {
  return `'${text.replaceAll("'", `'"'"'`)}'`;
}

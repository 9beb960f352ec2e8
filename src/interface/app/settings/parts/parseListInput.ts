/** The entries of a list that was typed with commas or line breaks between them, each once. */
export function parseListInput(text: string): string[] {
  const entries = text.split(/[,\r\n]/).map(entry => entry.trim());
  return [...new Set(entries.filter(entry => entry !== ''))];
}

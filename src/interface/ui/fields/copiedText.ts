let last = { json: '', text: '' };

/** To be called when a text goes to the clipboard as JSON: the fields for one value then take the text itself. */
export function rememberAsJson(json: string, text: string): void {
  last = { json, text };
}

/** What is meant by a text from the clipboard. */
export function plainTextOf(pasted: string): string {
  return pasted === last.json ? last.text : pasted;
}

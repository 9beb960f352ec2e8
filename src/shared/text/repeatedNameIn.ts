/** A name and its colon, another text, or where an object or a list begins or ends. */
const JSON_PARTS = /("[^"\\]*(?:\\.[^"\\]*)*")(\s*:)?|[{}[\]]/g;

/** The first name that an object has twice. Of its values, all but the last would be lost. Expects valid JSON. */
export function repeatedNameIn(text: string): string | undefined {
  const objects: Set<string>[] = [];
  for (const [part, quoted = '', colon] of text.matchAll(JSON_PARTS)) {
    if (part === '{' || part === '[') objects.push(new Set());
    else if (part === '}' || part === ']') objects.pop();
    if (!colon) continue;
    const name: string = JSON.parse(quoted);
    const names = objects.at(-1)!;
    if (names.has(name)) return name;
    names.add(name);
  }
  return undefined;
}

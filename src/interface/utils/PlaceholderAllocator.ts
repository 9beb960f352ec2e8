import { formatExpressionPath, parseDocumentPath } from '../../shared/text/documentPath';
import type { LosslessValue } from '../../shared/values';

/** Gives every name and value of one request a placeholder of its own that still tells what it stands for. */
export class PlaceholderAllocator<Value = LosslessValue> {
  /** As the request takes them. */
  readonly names: Record<string, string> = {};
  readonly values: Record<string, Value> = {};

  /** ":<prefix>_<name>" for the value. */
  value(prefix: string, name: string, value: Value): string {
    const placeholder = firstFree(`:${prefix}_${safeName(name)}`, candidate => !(candidate in this.values));
    this.values[placeholder] = value;
    return placeholder;
  }

  /** The path with placeholders in place of its names: "#a.#b[0]". Equal names share one. */
  path(text: string): string {
    if (text.trim() === '') throw new Error('The path is empty.');
    const path = parseDocumentPath(text.trim());
    if (path.includes('')) throw new Error('A path segment cannot be empty.');
    return formatExpressionPath(path, name => this.name(name));
  }

  name(name: string): string {
    const isFree = (candidate: string) => (this.names[candidate] ?? name) === name;
    const placeholder = firstFree(`#${safeName(name)}`, isFree);
    this.names[placeholder] = name;
    return placeholder;
  }
}

function safeName(name: string): string {
  return name.replace(/\W/g, '_') || 'attr';
}

function firstFree(wanted: string, isFree: (candidate: string) => boolean): string {
  let candidate = wanted;
  for (let number = 2; !isFree(candidate); number++) candidate = `${wanted}_${number}`;
  return candidate;
}

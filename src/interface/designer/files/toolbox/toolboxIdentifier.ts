/** Names that the language or the file itself has taken. */
const TOOLBOX_RESERVED_WORDS: ReadonlySet<string> = new Set(
  (
    'break case catch class const continue debugger default delete do else enum export extends false finally for ' +
    'function if import in instanceof new null return super switch this throw true try typeof var void while with ' +
    'yield let static implements interface package private protected public await arguments eval undefined NaN ' +
    'Infinity Table Entity DynamoDB DocumentClient joinParts'
  ).split(' '),
);

/** A variable name in camel case, made from any text. */
export function toolboxIdentifier(text: string, fallback: string): string {
  // "orderItem#2" first becomes "orderItem 2", then "order Item 2", and ends as the words order,
  // Item and 2. Separators at either end leave empty strings, which the filter drops.
  const words = text
    .replace(/[^A-Za-z0-9_$ -]/g, ' ')
    .replace(/([a-z0-9])([A-Z])/g, '$1 $2')
    .split(/[ _-]+/)
    .filter(Boolean);
  const name = words
    .map((word, index) => (index === 0 ? word.toLowerCase() : capitalized(word.toLowerCase())))
    .join('');
  // A name cannot start with a digit, so "2fa" becomes "_2fa". Text without a usable character
  // gives the fallback.
  return (name || fallback).replace(/^\d/, '_$&');
}

export function withoutReservedWord(name: string): string {
  // The comparison is case-sensitive: "table" passes and "Table" becomes "Table_", so settle the
  // case before calling this.
  return TOOLBOX_RESERVED_WORDS.has(name) ? `${name}_` : name;
}

export function capitalized(word: string): string {
  return word.charAt(0).toUpperCase() + word.slice(1);
}

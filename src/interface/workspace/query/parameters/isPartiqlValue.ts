const SCALAR = /'(?:[^']|'')*'|(?<![\w.])[+-]?\d+(?:\.\d+)?(?:e[+-]?\d+)?(?![\w.+-])|\b(?:true|false|null|missing)\b/gi;

/** A list, a set or a map of values that have all become "0". */
const COLLECTION =
  /\[\s*(?:0\s*(?:,\s*0\s*)*)?\]|<<\s*(?:0\s*(?:,\s*0\s*)*)?>>|\{\s*(?:0\s*:\s*0\s*(?:,\s*0\s*:\s*0\s*)*)?\}/g;

const VALUES = /^\s*0\s*(?:,\s*0\s*)*$/;

/**
 * Whether a text is nothing but values: strings, numbers and constants, lists, sets and maps of them,
 * or several with commas between. Names, operators and comments make it something else.
 */
export function isPartiqlValue(text: string): boolean {
  let shape = text.replace(SCALAR, '0');
  for (let inner = ''; inner !== shape; ) {
    inner = shape;
    shape = inner.replace(COLLECTION, '0');
  }
  return VALUES.test(shape);
}

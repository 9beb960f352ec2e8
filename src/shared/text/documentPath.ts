import type { ItemPath } from '../values';

/** DynamoDB nests 32 levels below an attribute. */
export const MAX_PATH_STEPS = 33;

/** A quoted name in brackets, a list position in brackets, or a plain name. */
const STEP = /\[("(?:[^"\\]|\\.)*")\]|\[(\d+)\]|([^.[\]]+)/y;

/** A path as the user reads it and filters take it: orders[0]["unit price"]. */
export function formatJsonPath(path: ItemPath): string {
  return path
    .map((step, index) => {
      if (typeof step === 'number') return `[${step}]`;
      if (!/^[A-Za-z_]\w*$/.test(step)) return `[${JSON.stringify(step)}]`;
      return index === 0 ? step : `.${step}`;
    })
    .join('');
}

/** Reads every path that `formatJsonPath` writes, and plain names with any characters but ".", "[" and "]". */
export function parseDocumentPath(text: string): ItemPath {
  const path: (string | number)[] = [];
  for (let position = 0; position < text.length; position = STEP.lastIndex) {
    STEP.lastIndex = path.length > 0 && text[position] === '.' ? position + 1 : position;
    const step = readStep(STEP.exec(text));
    if (step === undefined || (typeof step === 'number' && path.length === 0)) {
      throw new Error('Invalid document path. Use name[0] or ["literal.name"].');
    }
    path.push(step);
    const rest = text.slice(STEP.lastIndex);
    if (rest === '.') throw new Error('Incomplete document path.');
    if (!/^(?:$|[.[])/.test(rest)) throw new Error('Invalid document path.');
  }
  if (path.length === 0 || path.length > MAX_PATH_STEPS) {
    throw new Error(`A document path must contain 1–${MAX_PATH_STEPS} segments.`);
  }
  return path;
}

/** A path as the expressions of a request take it, with placeholders in place of its names: #a.#b[0]. */
export function formatExpressionPath(path: ItemPath, placeholderOf: (name: string, index: number) => string): string {
  return path
    .map((step, index) => {
      if (typeof step === 'number') return `[${step}]`;
      return (index === 0 ? '' : '.') + placeholderOf(step, index);
    })
    .join('');
}

function readStep(match: RegExpExecArray | null): string | number | undefined {
  if (!match) return undefined;
  const [, quoted, listPosition, name] = match;
  if (listPosition !== undefined) return Number(listPosition);
  return quoted === undefined ? name : readJsonText(quoted);
}

function readJsonText(quoted: string): string | undefined {
  try {
    return JSON.parse(quoted);
  } catch {
    return undefined;
  }
}

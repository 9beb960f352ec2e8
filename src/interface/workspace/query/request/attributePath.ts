import type { FilterExpression } from '../../types';

const MAX_SEGMENTS = 33;

/** A quoted name in brackets, a list position in brackets, or a plain name. */
const SEGMENT = /\[("(?:[^"\\]|\\.)*")\]|\[(\d+)\]|([^.[\]]+)/y;

/** Whether a name means something else as a path than as the name of one attribute. */
export function hasPathSigns(attributeName: string): boolean {
  return /[.[]/.test(attributeName);
}

/** Ids may hold anything; placeholders only letters, digits and "_". */
export function placeholderId({ id }: FilterExpression): string {
  return id.replace(/\W/g, '_');
}

/** The attribute of the row as an expression names it. Adds its placeholders to the names. */
export function attributePathPlaceholders(row: FilterExpression, names: Record<string, string>): string {
  const base = `#DDB_f_${placeholderId(row)}`;
  const place = (placeholder: string, name: string) => {
    names[placeholder] = name;
    return placeholder;
  };
  if (row.attributePathMode === 'Literal attribute') return place(base, row.attributeName);
  if (!row.attributeName.includes('["')) {
    return splitPlainPath(row.attributeName)
      .map(({ name, listPositions }, index) => place(`${base}_${index}`, name) + listPositions)
      .join('.');
  }
  return parseDocumentPath(row.attributeName)
    .map((segment, index) => {
      if (typeof segment === 'number') return `[${segment}]`;
      return (index === 0 ? '' : '.') + place(`${base}_${index}`, segment);
    })
    .join('');
}

/** Takes every text: brackets that hold no list position belong to the name. */
function splitPlainPath(path: string): { name: string; listPositions: string }[] {
  return path
    .split('.')
    .filter(part => part !== '')
    .map(part => {
      const [, name = part, listPositions = ''] = /^([^[]+)((?:\[\d+\])+)$/.exec(part) ?? [];
      return { name, listPositions };
    });
}

function parseDocumentPath(path: string): (string | number)[] {
  const segments: (string | number)[] = [];
  for (let position = 0; position < path.length; position = SEGMENT.lastIndex) {
    SEGMENT.lastIndex = segments.length > 0 && path[position] === '.' ? position + 1 : position;
    const segment = readSegment(SEGMENT.exec(path));
    if (segment === undefined || (typeof segment === 'number' && segments.length === 0)) {
      throw new Error('Invalid document path. Use name[0] or ["literal.name"].');
    }
    segments.push(segment);
    const rest = path.slice(SEGMENT.lastIndex);
    if (rest === '.') throw new Error('Incomplete document path.');
    if (!/^(?:$|[.[])/.test(rest)) throw new Error('Invalid document path.');
  }
  if (segments.length > MAX_SEGMENTS) throw new Error(`A document path must contain 1–${MAX_SEGMENTS} segments.`);
  return segments;
}

function readSegment(match: RegExpExecArray | null): string | number | undefined {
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

import { formatExpressionPath, parseDocumentPath } from '../../../../shared/text/documentPath';
import type { ItemPath } from '../../../../shared/values';
import type { FilterExpression } from '../../types';

/** Whether a name means something else as a path than as the name of one attribute. */
export function hasPathSigns(attributeName: string): boolean {
  return /[.[]/.test(attributeName);
}

/** Ids may hold anything; placeholders only letters, digits and "_". */
export function placeholderId({ id }: FilterExpression): string {
  return id.replace(/\W/g, '_');
}

/** Where the row looks in an item. Fails with a sentence for the user when that cannot be read. */
export function attributePathOf({ attributeName, attributePathMode }: FilterExpression): ItemPath {
  if (attributePathMode === 'Literal attribute') return [attributeName];
  if (attributeName.includes('["')) return parseDocumentPath(attributeName);
  return attributeName
    .split('.')
    .filter(part => part !== '')
    .flatMap(readPart);
}

/** The attribute of the row as an expression names it. Adds its placeholders to the names. */
export function attributePathPlaceholders(row: FilterExpression, names: Record<string, string>): string {
  const base = `#DDB_f_${placeholderId(row)}`;
  const place = (placeholder: string, name: string) => {
    names[placeholder] = name;
    return placeholder;
  };
  if (row.attributePathMode === 'Literal attribute') return place(base, row.attributeName);
  if (row.attributeName.includes('["')) {
    return formatExpressionPath(parseDocumentPath(row.attributeName), (name, index) => place(`${base}_${index}`, name));
  }
  return row.attributeName
    .split('.')
    .filter(part => part !== '')
    .map((part, index) => formatExpressionPath(readPart(part), name => place(`${base}_${index}`, name)))
    .join('.');
}

/** Where no name is quoted, every text is a path: brackets that hold no list position belong to the name. */
function readPart(part: string): ItemPath {
  return /^[^[\]]+(?:\[\d+\])+$/.test(part) ? parseDocumentPath(part) : [part];
}

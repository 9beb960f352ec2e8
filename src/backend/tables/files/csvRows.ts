import { type Item, isNumberTag, isValueTag, type LosslessValue } from '../../../shared/values';

const QUOTES = /"/g;
/** Text that JSON writes as it is. */
const PLAIN_TEXT = /^[ !#-[\]-\ud7ff\ue000-\uffff]*$/;

/** An item as one row; what is no map stands in the column "value". */
export function toRow(item: LosslessValue): Item {
  const isMap = typeof item === 'object' && item !== null && !Array.isArray(item) && !isValueTag(item);
  return isMap ? (item as Item) : { value: item };
}

export function csvHeader(columns: Iterable<string>): string {
  const names = Array.from(columns, name => (/[",\r\n]/.test(name) ? quoted(name) : name));
  return `${names.join(',')}\n`;
}

export function csvRow(row: Item, columns: Iterable<string>): string {
  let line = '';
  let separator = '';
  for (const name of columns) {
    line += separator;
    if (Object.hasOwn(row, name)) line += csvCell(row[name]);
    separator = ',';
  }
  return `${line}\n`;
}

/** Texts are always quoted, so that a text of digits is told from a number. */
function csvCell(value: LosslessValue | undefined): string {
  if (typeof value === 'string') return quoted(value);
  if (value === undefined) return '';
  if (value === null || typeof value !== 'object') return String(value);
  return isNumberTag(value) ? value.$number : `"${nestedJson(value)}"`;
}

function quoted(text: string): string {
  return `"${text.includes('"') ? text.replace(QUOTES, '""') : text}"`;
}

/** JSON text with every quote doubled. To double them in a ready JSON text would take several times as long. */
function nestedJson(value: LosslessValue): string {
  if (typeof value === 'string') {
    return PLAIN_TEXT.test(value) ? `""${value}""` : JSON.stringify(value).replace(QUOTES, '""');
  }
  if (value === null || typeof value !== 'object') return String(value);
  let members = '';
  if (Array.isArray(value)) {
    for (const element of value) members += (members && ',') + nestedJson(element);
    return `[${members}]`;
  }
  for (const name in value) {
    const member = (value as Item)[name];
    if (member !== undefined) members += `${members && ','}${nestedJson(name)}:${nestedJson(member)}`;
  }
  return `{${members}}`;
}

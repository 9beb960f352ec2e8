/*
 * Puts a cell into one line of text. The normalized type chooses the form; sets and lists are
 * joined from a short text per element, and text too long for the limit is cut in the string set,
 * number set, list and map cases. Nested values are not opened: an inner list shows its length and
 * an inner map a placeholder.
 */
import { isNumberTag } from '../../../shared/values';
import { isRecord } from '../../../shared/values/isRecord';
import { normalizeAttributeType } from './attributeTypes';
import { base64ByteLength } from './base64';
import { valueText } from './cellText';
import type { DesignerAttributeValue } from './types';

/** What a cell holds, in one short line. */
export function summarizeCellValue(cell: DesignerAttributeValue | undefined, limit = 60): string {
  if (!cell) return '';
  const { value } = cell;
  // A value that is not an array counts as having no elements, so a string set holding the text
  // "x" reads "Set(0) []".
  const elements: readonly unknown[] = Array.isArray(value) ? value : [];
  switch (normalizeAttributeType(cell.type)) {
    case 'null':
      return 'NULL';
    case 'binary':
      return summarizeBinary(value);
    case 'binarySet':
      return `Set(${elements.length}) [${elements.map(summarizeBinary).join(', ')}]`;
    case 'stringSet':
    case 'numberSet':
      return truncateText(`Set(${elements.length}) [${elements.map(summarizeElement).join(', ')}]`, limit);
    case 'list':
      return truncateText(`[${elements.map(summarizeElement).join(', ')}]`, limit);
    case 'map':
      return truncateText(`{${isRecord(value) ? Object.keys(value).join(', ') : ''}}`, limit);
    default:
      return valueText(value);
  }
}

function summarizeBinary(value: unknown): string {
  return `<binary ${base64ByteLength(value)} B>`;
}

function summarizeElement(element: unknown): string {
  if (element === undefined || element === null) return 'null';
  if (Array.isArray(element)) return `[${element.length}]`;
  // A number tag must not fall into the record case, or a number would show as "{…}" instead of
  // its digits.
  return isRecord(element) && !isNumberTag(element) ? '{…}' : valueText(element);
}

export function truncateText(text: string, limit: number): string {
  // The ellipsis counts towards the limit: 60 keeps 59 characters and adds "…". At least one
  // character stays, even with a limit of 1.
  return text.length > limit ? `${text.slice(0, Math.max(1, limit - 1))}…` : text;
}

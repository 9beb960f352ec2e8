import { repeatedNameIn } from '../../../../shared/text/repeatedNameIn';
import {
  bytesToBase64,
  type Item,
  isAttributeValue,
  isBinaryData,
  itemFromAttributeValues,
  itemToAttributeValues,
  type LosslessValue,
  parseLosslessJson,
} from '../../../../shared/values';

/** What a text says, or why it says nothing. */
export type ParsedText = { value: LosslessValue; problem?: never } | { value?: never; problem: string };

/** JSON as the editor writes it. Bytes stand in it as base64. */
export function toJsonText(value: unknown): string {
  return JSON.stringify(value, (_name, member) => (isBinaryData(member) ? bytesToBase64(member) : member), 2);
}

/** Reads the editor's text without losing a digit. An empty text is an item without attributes. */
export function parseEditorText(text: string, isDynamoJson: boolean): ParsedText {
  let value: LosslessValue;
  try {
    // JSON says nothing else.
    value = parseLosslessJson(text.trim() || '{}') as LosslessValue;
  } catch {
    return { problem: 'Invalid JSON file' };
  }
  const repeated = repeatedNameIn(text);
  if (repeated !== undefined) return { problem: `"${repeated}" stands twice in the same object. Remove one of them.` };
  if (!isDynamoJson) return { value };
  try {
    if (isAttributeMap(value)) return { value: itemFromAttributeValues(value) };
  } catch {
    // A binary value that is no base64.
  }
  return {
    problem: 'Invalid DynamoDB JSON: every attribute must be an AttributeValue such as { "S": "..." }',
  };
}

/** The text of a single item that stands in a list, as it does when a row was copied; any other text as it is. */
export function withoutList(text: string): string {
  if (!text.trimStart().startsWith('[')) return text;
  const { value } = parseEditorText(text, false);
  const [item] = Array.isArray(value) && value.length === 1 ? value : [];
  return isJsonObject(item) ? toJsonText(item) : text;
}

/** An item that has the types already, as it was pasted from elsewhere, stays as it is. */
export function toDynamoJsonText(item: unknown): string {
  return toJsonText(isAttributeMap(item) ? item : itemToAttributeValues(item));
}

/** Whether JSON holds members, as every item does. */
export function isJsonObject(value: LosslessValue | undefined): value is Item;
export function isJsonObject(value: unknown): value is Record<string, unknown>;
export function isJsonObject(value: unknown): boolean {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** Whether all values are typed, at every depth: what is not would be lost on the way to an item. */
function isAttributeMap(value: unknown): boolean {
  return isJsonObject(value) && Object.values(value).every(isTypedThroughout);
}

function isTypedThroughout(value: unknown): boolean {
  if (!isAttributeValue(value)) return false;
  const { L: list, M: map } = value as { L?: unknown[]; M?: unknown };
  return list?.every(isTypedThroughout) ?? (map === undefined || isAttributeMap(map));
}

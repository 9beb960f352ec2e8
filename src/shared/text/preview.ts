/*
 * Turns DynamoDB values into plain JSON of bounded size for error reports. `previewValue` picks a
 * form by the type of the value and calls itself through the helpers for lists, maps and sets. One
 * `PreviewBudget` is handed down the whole recursion, so siblings draw on the same allowance, and
 * a caller can pass it on to bound several previews together. Whatever is cut leaves a sign of it.
 */
import type { ItemPreview, Preview } from '../protocol/operationErrors';
import {
  base64ToBytes,
  bytesToBase64,
  canonicalNumber,
  isBinaryTag,
  isMapTag,
  isNumberTag,
  isSetTag,
  type LosslessValue,
} from '../values';
import { startOfDifference } from './startOfDifference';

const MAX_TEXT_LENGTH = 4_000;
const MAX_ELEMENTS = 100;
const MAX_MEMBERS = 150;
const MAX_DEPTH = 16;
const MAX_VALUES = 3_000;
const MAX_BYTES = 64;

/** How many more values a report may show; what comes later is marked as cut. */
export class PreviewBudget {
  #values = MAX_VALUES;

  spend(): boolean {
    // Compares before it subtracts, so exactly 3,000 calls succeed.
    return this.#values-- > 0;
  }
}

export function cutText(text: string): string {
  // The limit applies to the kept part alone: 4,100 characters become the first 4,000 and a note
  // that 100 are omitted.
  const omitted = text.length - MAX_TEXT_LENGTH;
  return omitted > 0 ? `${text.slice(0, MAX_TEXT_LENGTH)}… [${omitted} characters omitted]` : text;
}

/** Two different texts, without an equal beginning that would leave no room for the difference. */
export function fromDifference(one: string, other: string): [string, string] {
  // Both texts lose the same number of characters, so what remains still lines up.
  const start = startOfDifference(one, other, MAX_TEXT_LENGTH);
  if (start === 0) return [one, other];
  const omission = `[${start} equal characters omitted] …`;
  return [omission + one.slice(start), omission + other.slice(start)];
}

/** An item made safe to show. The item itself is never read as a tag. */
export function previewItem(item: { [name: string]: LosslessValue }, budget = new PreviewBudget()): ItemPreview {
  // Going past `previewValue` skips its tag checks and spends nothing on the item itself. Depth 1
  // is what the members of a map at depth 0 get.
  return previewMembers(item, budget, 1);
}

/** A value as plain JSON of bounded size; see `Preview`. */
export function previewValue(value: LosslessValue, budget = new PreviewBudget(), depth = 0): Preview {
  // Spending comes first, so a value cut for its depth counts too. Once the budget is gone, each
  // further value still leaves a marker in its place.
  if (!budget.spend()) return { $type: 'truncated', reason: 'item size limit' };
  if (depth > MAX_DEPTH) return { $type: 'truncated', reason: 'nesting depth limit' };
  if (typeof value === 'string') return cutText(value);
  if (value === null || typeof value !== 'object') return value;
  if (Array.isArray(value)) return previewList(value, budget, depth);
  // Tags are objects as well, so they must be recognised before the fallback that lists members.
  if (isNumberTag(value)) return previewNumber(value.$number);
  if (isBinaryTag(value)) return previewBinary(value.$binary);
  if (isSetTag(value)) return previewSet(value.$set, budget, depth);
  return previewMembers(isMapTag(value) ? value.$map : value, budget, depth + 1);
}

function previewList(list: LosslessValue[], budget: PreviewBudget, depth: number): Preview[] {
  // Elements beyond the limit are dropped before they cost any budget: of 250, 100 are shown and
  // the marker says 150.
  const shown = list.slice(0, MAX_ELEMENTS).map(element => previewValue(element, budget, depth + 1));
  const omitted = list.length - shown.length;
  return omitted > 0 ? [...shown, { $type: 'truncated', omitted }] : shown;
}

function previewMembers(members: object, budget: PreviewBudget, depth: number): ItemPreview {
  const entries: [string, LosslessValue][] = Object.entries(members);
  const shown: [string, Preview][] = entries
    .slice(0, MAX_MEMBERS)
    .map(([name, member]) => [cutText(name), previewValue(member, budget, depth)]);
  const omittedKeys = entries.length - shown.length;
  if (omittedKeys > 0) shown.push(['$truncated', { omittedKeys }]);
  return Object.fromEntries(shown);
}

/** A number keeps its text when a double would show another number. */
function previewNumber(text: string): Preview {
  const double = Number(text);
  // "9007199254740993" would become a double ending in 2, so it stays text. The finite check comes
  // first, as a huge number turns into Infinity.
  const isExact = Number.isFinite(double) && canonicalNumber(double) === canonicalNumber({ $number: text });
  return isExact ? double : { $type: 'number', value: cutText(text) };
}

function previewBinary(base64: string): Preview {
  const bytes = base64ToBytes(base64);
  // `byteLength` tells the full size: 100 bytes give the first 64 in `base64`, a length of 100 and
  // `truncated` set.
  return {
    $type: 'binary',
    base64: bytesToBase64(bytes.subarray(0, MAX_BYTES)),
    byteLength: bytes.length,
    truncated: bytes.length > MAX_BYTES,
  };
}

function previewSet(members: LosslessValue[], budget: PreviewBudget, depth: number): Preview {
  // Sorting by JSON text gives the shown members an order that does not depend on how the set
  // listed them; numbers compare as text, 10 before 9. The cut comes first, so only the first 100
  // received are sorted.
  const values = members
    .slice(0, MAX_ELEMENTS)
    .map(member => previewValue(member, budget, depth + 1))
    .map(value => ({ value, text: JSON.stringify(value) }))
    .sort((a, b) => a.text.localeCompare(b.text))
    .map(({ value }) => value);
  const omitted = members.length - values.length;
  // The type comes from the original member, because its preview may be a marker. An empty set
  // gives "Unknown".
  return { $type: 'set', elementType: elementTypeOf(members[0]), values, ...(omitted > 0 && { omitted }) };
}

function elementTypeOf(member: LosslessValue | undefined): string {
  if (typeof member === 'string') return 'String';
  if (typeof member === 'number' || isNumberTag(member)) return 'Number';
  return isBinaryTag(member) ? 'Binary' : 'Unknown';
}

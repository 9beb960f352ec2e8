import {
  base64ToBytes,
  type Item,
  isBinaryTag,
  isMapTag,
  isNumberTag,
  isSetTag,
  type LosslessValue,
  setTypeOf,
} from '../../../shared/values';
import { mapMembers } from '../../connections/table/losslessRequests';

type Members = { [name: string]: unknown };

const ITEM_MEMBERS = new Set(['Item', 'Items', 'Key', 'Keys', 'Attributes', 'LastEvaluatedKey']);
const SET_TYPES = { SS: 'String', NS: 'Number', BS: 'Binary' };

/** The answer of a table as scripts know it from the document client of AWS, with numbers that keep all their digits. */
export function toDocumentReply(reply: object): object {
  const members = Object.entries(reply as Members).map(([name, member]) => {
    if (ITEM_MEMBERS.has(name)) return [name, toDocumentItems(member as Item | Item[])];
    if (name === 'Responses') return [name, toDocumentResponses(member as Members | object[])];
    if (name === 'UnprocessedKeys') return [name, mapMembers(member as { [table: string]: object }, toDocumentReply)];
    if (name === 'UnprocessedItems')
      return [name, mapMembers(member as { [table: string]: object[] }, toDocumentWrites)];
    return [name, member];
  });
  return Object.fromEntries(members);
}

/** Those of a transaction stand in a list, those of a batch are the items of each table. */
function toDocumentResponses(responses: Members | object[]): object {
  if (Array.isArray(responses)) return responses.map(toDocumentReply);
  return mapMembers(responses as { [table: string]: Item[] }, toDocumentItems);
}

function toDocumentWrites(writes: object[]): object[] {
  return writes.map(write => mapMembers(write as { [kind: string]: object }, toDocumentReply));
}

function toDocumentItems(items: Item | Item[]): object {
  return Array.isArray(items) ? items.map(toDocumentItem) : toDocumentItem(items);
}

function toDocumentItem(item: Item): object {
  return mapMembers(item, toDocumentValue);
}

/** Read again as a value, the result is the same value. */
function toDocumentValue(value: LosslessValue): unknown {
  if (typeof value === 'number') return { wrapperName: 'NumberValue', value: String(value) };
  if (typeof value !== 'object' || value === null) return value;
  if (Array.isArray(value)) return value.map(toDocumentValue);
  if (isNumberTag(value)) return { wrapperName: 'NumberValue', value: value.$number };
  if (isBinaryTag(value)) return base64ToBytes(value.$binary);
  if (isSetTag(value)) {
    return { wrapperName: 'Set', values: value.$set.map(toDocumentValue), type: SET_TYPES[setTypeOf(value)] };
  }
  // Without its wrapper such a map would look like one of the values above.
  return isMapTag(value) ? { $map: toDocumentItem(value.$map) } : toDocumentItem(value as Item);
}

import type { S3ItemFormat } from '../../../../shared/protocol/transfer';
import {
  bytesToBase64,
  isAttributeValue,
  isValueTag,
  itemFromAttributeValues,
  itemToAttributeValues,
} from '../../../../shared/values';
import { isRecord } from '../../../../shared/values/isRecord';

type Members = { [name: string]: unknown };

/** What one row of a file is. `hasTags`: its text has something that looks like a tag. */
export function detectItemShape(value: unknown, hasTags = true): S3ItemFormat {
  if (!isRecord(value)) return 'unknown';
  if (attributeMapOf(value)) return 'dynamodb-json';
  return hasTags && Object.values(value).some(containsTag) ? 'tagged' : 'plain';
}

/** What a file is whose rows have these shapes. */
export function combineItemShapes(shapes: Iterable<S3ItemFormat>): S3ItemFormat {
  const known = new Set(shapes);
  known.delete('unknown');
  if (known.has('dynamodb-json')) return known.size === 1 ? 'dynamodb-json' : 'unknown';
  if (known.has('tagged')) return 'tagged';
  return known.has('plain') ? 'plain' : 'unknown';
}

/** The line that DynamoDB imports. Fails with a sentence for the user. */
export function toConvertedItem(value: unknown): string {
  if (!isRecord(value)) throw new Error('Each item must be a JSON object.');
  const typed = attributeMapOf(value);
  const Item = itemToAttributeValues(typed ? itemFromAttributeValues(typed) : value);
  if (Object.keys(Item).length === 0) throw new Error('An item must have at least one attribute.');
  return `${JSON.stringify({ Item }, (_name, member) => (member instanceof Uint8Array ? bytesToBase64(member) : member))}\n`;
}

/** The typed attributes of an item, which may stand alone or under "Item"; nothing when it has others. */
function attributeMapOf(value: Members): Members | undefined {
  const isAlone = Object.keys(value).length === 1;
  return [isAlone && Object.hasOwn(value, 'Item') ? value.Item : undefined, value].find(isAttributeMap);
}

function isAttributeMap(value: unknown): value is Members {
  if (!isRecord(value)) return false;
  const members = Object.values(value);
  return members.length > 0 && members.every(isTypedValue);
}

function isTypedValue(value: unknown): boolean {
  if (isAttributeValue(value)) return true;
  // With a text that is no number the item is wrong, but not of another kind.
  if (!isRecord(value) || Object.keys(value).length !== 1) return false;
  return (
    typeof value.N === 'string' || (Array.isArray(value.NS) && value.NS.every(member => typeof member === 'string'))
  );
}

function containsTag(value: unknown): boolean {
  if (Array.isArray(value)) return value.some(containsTag);
  if (!isRecord(value)) return false;
  return isValueTag(value) || isLegacyTag(value) || Object.values(value).some(containsTag);
}

function isLegacyTag(value: Members): boolean {
  const names = Object.keys(value).sort().join();
  return names === '$dynamodbNumber' || names === '$dynamodbSet' || names === '$binary,$encoding';
}

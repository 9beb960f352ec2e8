import type { AttributeValue } from '@aws-sdk/client-dynamodb';
import { type Item, itemFromAttributeValues, itemToAttributeValues } from '../../../shared/values';

/** An input or an output of the service in which items, keys and expression values have the program's own form. */
export type Lossless<T> = { [Name in keyof T]: LosslessMember<T[Name]> };

type LosslessMember<T> =
  T extends Record<string, AttributeValue> ? Item : T extends Record<string, AttributeValue>[] ? Item[] : T;

/** A record of several such requests, by their kinds or tables. */
export type LosslessEach<T> = { [Name in keyof T]: Lossless<NonNullable<T[Name]>> | Extract<T[Name], undefined> };

/** The members that hold an item, a part of one, or a list of them. */
const ITEM_MEMBERS = new Set([
  'Item',
  'Items',
  'Key',
  'Keys',
  'Attributes',
  'ExclusiveStartKey',
  'LastEvaluatedKey',
  'ExpressionAttributeValues',
]);

/** A request as the service takes it. Fails with a `DynamoValueError` when a value cannot be stored. */
export function encodeRequest<T extends object>(request: Lossless<T>): T {
  return convertItems(request, item => itemToAttributeValues(item)) as T;
}

/** An answer of the service, or a request that it hands back. */
export function decodeReply<T extends object>(reply: T): Lossless<T> {
  return convertItems(reply, itemFromAttributeValues) as Lossless<T>;
}

function convertItems(members: object, convert: (item: unknown) => object): object {
  const converted = Object.entries(members)
    .filter(([, member]) => member !== undefined && member !== null)
    .map(([name, member]) => {
      if (!ITEM_MEMBERS.has(name)) return [name, member];
      return [name, Array.isArray(member) ? member.map(item => convert(item)) : convert(member)];
    });
  return Object.fromEntries(converted);
}

export function encodeEach<T extends object>(requests: LosslessEach<T>): T {
  return mapMembers(requests, request => encodeRequest(request as object)) as T;
}

export function decodeEach<T extends object>(requests: T): LosslessEach<T> {
  return mapMembers(requests as Record<string, object>, decodeReply) as LosslessEach<T>;
}

/** Changes each member of a record; missing ones are left out. */
export function mapMembers<From, To>(
  members: { [name: string]: From | undefined } | undefined,
  change: (member: From) => To,
): { [name: string]: To } {
  const changed: [string, To][] = [];
  for (const [name, member] of Object.entries(members ?? {})) {
    if (member !== undefined) changed.push([name, change(member)]);
  }
  return Object.fromEntries(changed);
}

import type { Item } from '../../../../shared/values';
import type { ItemOperationsAction } from '../../../state/operations';
import { keyOf } from '../../history/keyOf';
import type { AttributeChange } from '../../updates/diffAttributes';
import type { EditedTable } from './EditedTable';
import { type ExpectedAttribute, expectedAttributes, guardEdit, guardInsert } from './guards';

type NewWrite = Extract<ItemOperationsAction, { type: 'ADD' }>;

/** What a write consists of, in one of the ways that DynamoDB offers. */
export type WriteForm = NewWrite extends infer Write
  ? Write extends NewWrite
    ? Pick<Write, 'operationType' | 'params' | 'options'>
    : never
  : never;

/** Adds an item, unless there is one with its key. */
export function insertItem({ partitionKey }: EditedTable, image: Item): WriteForm {
  return { operationType: 'PUT', params: image, options: { isInsert: true, ...guardInsert([partitionKey]) } };
}

/** Replaces an item that is known in full, unless it has changed. */
export function replaceItem({ partitionKey, keyNames }: EditedTable, image: Item, stored: Item): WriteForm {
  const options = guardEdit(partitionKey, expectedAttributes(stored, image, keyNames));
  return { operationType: 'PUT', params: image, options };
}

/** Gives an item another key, which DynamoDB cannot change: the old item goes in the same moment as the new one comes. */
export function moveItem(table: EditedTable, image: Item, stored: Item): WriteForm {
  const { tableName: TableName, partitionKey, keyNames } = table;
  const oldKey = keyOf(stored, keyNames);
  const guard = guardEdit(partitionKey, expectedAttributes(stored, image, keyNames));
  return {
    operationType: 'TRANSACT_WRITE',
    params: [
      { Put: { TableName, Item: image, ...guardInsert(keyNames) } },
      { Delete: { TableName, Key: oldKey, ...guard } },
    ],
    options: { keyChange: { oldKey, newKey: keyOf(image, keyNames) } },
  };
}

/** Changes single attributes of an item of which only a part is known. */
export function updateItem(table: EditedTable, image: Item, changes: readonly AttributeChange[]): WriteForm {
  const names: Record<string, string> = {};
  const values: Item = {};
  const sets: string[] = [];
  const removals: string[] = [];
  for (const [index, { attribute, after }] of changes.entries()) {
    const name = `${after === undefined ? '#r' : '#a'}${index}`;
    names[name] = attribute;
    if (after === undefined) {
      removals.push(name);
    } else {
      values[`:v${index}`] = after;
      sets.push(`${name} = :v${index}`);
    }
  }
  const known = changes.filter(({ before }) => before !== undefined);
  const guard = guardEdit(
    table.partitionKey,
    known.map(({ attribute, before }): ExpectedAttribute => [attribute, before]),
  );
  return {
    operationType: 'UPDATE',
    params: keyOf(image, table.keyNames),
    options: {
      UpdateExpression: [sets.length && `SET ${sets.join(', ')}`, removals.length && `REMOVE ${removals.join(', ')}`]
        .filter(Boolean)
        .join(' '),
      ConditionExpression: guard.ConditionExpression,
      ExpressionAttributeNames: { ...guard.ExpressionAttributeNames, ...names },
      ExpressionAttributeValues: { ...guard.ExpressionAttributeValues, ...values },
    },
  };
}

import type { ExpressionMembers } from '../../../../shared/protocol/tables';
import { type Item, keyOfItem } from '../../../../shared/values';
import type { ItemOperationsAction } from '../../../state/operations';
import { type AttributeChange, diffAttributes } from '../../updates/diffAttributes';
import type { EditedTable } from './EditedTable';
import {
  type ExpectedAttribute,
  guardInsert,
  guardWith,
  MAX_EXPRESSION_LENGTH,
  missingAttributes,
  seenAttributes,
} from './guards';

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

interface MoveOptions {
  /** Whatever the table holds now. */
  isForced?: boolean;
  /** Stands where the item goes; without it, that place must be free. */
  replaced?: Item | undefined;
  /** Takes the place that the item leaves. */
  successor?: Item | undefined;
}

/**
 * Gives an item another key, which DynamoDB cannot change: the old item goes in the same moment as the new one comes.
 * Unless it is forced, the table must still hold what the user saw.
 */
export function moveItem(table: EditedTable, stored: Item, image: Item, options: MoveOptions = {}): WriteForm {
  const { tableName: TableName, keyNames } = table;
  const { isForced = false, replaced, successor } = options;
  const oldKey = keyOfItem(stored, keyNames);
  const guardOfNew = !isForced && (replaced ? guardReplaced(table, replaced, image) : guardInsert(keyNames));
  const guardOfOld = !isForced && guardReplaced(table, stored, image);
  return {
    operationType: 'TRANSACT_WRITE',
    params: [
      { Put: { TableName, Item: image, ...guardOfNew } },
      successor
        ? { Put: { TableName, Item: successor, ...guardOfOld } }
        : { Delete: { TableName, Key: oldKey, ...guardOfOld } },
    ],
    options: { keyChange: { oldKey, newKey: keyOfItem(image, keyNames) } },
  };
}

/** Lets an item go only as the user saw it. */
function guardReplaced({ partitionKey, keyNames, attributeNames }: EditedTable, stored: Item, image: Item) {
  const seen = seenAttributes(stored, image, keyNames);
  return guardWith(partitionKey, 'o', [...seen, ...missingAttributes(stored, seen, attributeNames)]);
}

/**
 * Changes just the attributes in which the image differs from the stored item, as long as the table holds what is expected.
 * Nothing when they are the same.
 */
export function updateItem(
  { partitionKey, keyNames }: EditedTable,
  stored: Item,
  image: Item,
  expected: readonly ExpectedAttribute[],
): WriteForm | undefined {
  const changes = diffAttributes(stored, image).filter(({ attribute }) => !keyNames.includes(attribute));
  if (changes.length === 0) return undefined;
  const update = updateTo(changes);
  const guard = guardWith(partitionKey, 'o', expected);
  return {
    operationType: 'UPDATE',
    params: keyOfItem(stored, keyNames),
    options: {
      UpdateExpression: update.UpdateExpression,
      ConditionExpression: guard.ConditionExpression,
      ExpressionAttributeNames: { ...guard.ExpressionAttributeNames, ...update.ExpressionAttributeNames },
      ExpressionAttributeValues: { ...guard.ExpressionAttributeValues, ...update.ExpressionAttributeValues },
    },
  };
}

/** Whether DynamoDB takes as many changes in one request. */
export function isPossible({ options }: WriteForm): boolean {
  return (options?.UpdateExpression?.length ?? 0) <= MAX_EXPRESSION_LENGTH;
}

type Update = Required<Pick<ExpressionMembers, 'ExpressionAttributeNames' | 'ExpressionAttributeValues'>> & {
  UpdateExpression: string;
};

function updateTo(changes: readonly AttributeChange[]): Update {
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
  const clauses = [sets.length && `SET ${sets.join(', ')}`, removals.length && `REMOVE ${removals.join(', ')}`];
  return {
    UpdateExpression: clauses.filter(Boolean).join(' '),
    ExpressionAttributeNames: names,
    ExpressionAttributeValues: values,
  };
}

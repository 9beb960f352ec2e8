import { UPDATE_VALUE_TYPES, type UpdateValueType } from './valueTypes';

export type UpdateActionName = 'SET' | 'ADD' | 'REMOVE' | 'DELETE';

/** One change that the user composes: an attribute and what happens to it. */
export interface UpdateClause {
  id: string;
  action: UpdateActionName;
  path: string;
  valueType: UpdateValueType;
  value: string;
}

/** What an item must be like to be changed. */
export interface UpdateCondition {
  id: string;
  path: string;
  operator: string;
  valueType: UpdateValueType;
  value: string;
}

/** The types that DynamoDB takes for an action; none for an action without a value. */
export const ACTION_VALUE_TYPES: Record<UpdateActionName, readonly UpdateValueType[]> = {
  SET: UPDATE_VALUE_TYPES,
  ADD: ['number', 'string-set', 'number-set'],
  REMOVE: [],
  DELETE: ['string-set', 'number-set'],
};

export const VALUELESS_CONDITION_OPERATORS: readonly string[] = ['attribute_exists', 'attribute_not_exists'];

let count = 0;

function newId(prefix: string): string {
  return `${prefix}-${Date.now().toString(36)}-${++count}`;
}

export function newUpdateClause(fields: Partial<UpdateClause> = {}): UpdateClause {
  return { id: newId('row'), action: 'SET', path: '', valueType: 'string', value: '', ...fields };
}

export function newUpdateCondition(fields: Partial<UpdateCondition> = {}): UpdateCondition {
  return { id: newId('cond'), path: '', operator: '=', valueType: 'string', value: '', ...fields };
}

import type { TableSchema } from '../../../state/tabs';

export type OperationType = 'update' | 'delete' | 'put';

/** What the forms of all three operations hold. What the user has emptied is missing. */
export interface OperationFormData {
  key?: { partitionKey?: string | undefined; sortKey?: string | undefined } | undefined;
  updateExpressions?: readonly UpdateEntry[] | undefined;
  conditionExpressions?: readonly ConditionEntry[] | undefined;
  /** As JSON. */
  item?: string | undefined;
  returnValues?: string | undefined;
  returnValuesOnConditionCheckFailure?: string | undefined;
  returnConsumedCapacity?: string | undefined;
}

type Scalar = string | number | boolean;

export interface UpdateEntry {
  /** "SET", "REMOVE" or "DELETE". */
  expression?: string | undefined;
  path?: string | undefined;
  value?: Scalar | CalculatedValue | { readonly [name: string]: Scalar | undefined } | undefined;
  /** The elements to take out of a set. */
  values?: readonly (string | undefined)[] | undefined;
}

/** The value of an attribute, more or less a number. */
export interface CalculatedValue {
  /** 1 to add, -1 to subtract. Tells it from a map with texts of the same names. */
  sign?: number | undefined;
  attribute?: string | undefined;
  inc?: number | undefined;
  dec?: number | undefined;
}

export interface ConditionEntry {
  /** A function such as "begins_with", or a comparison such as "=". */
  expression?: string | undefined;
  attribute?: string | undefined;
  value?: Scalar | undefined;
  /** Joins the condition to the next one. */
  nextExpressionOperator?: string | undefined;
}

export type OperationTable = Pick<TableSchema, 'TableName' | 'KeySchema' | 'AttributeDefinitions'>;

/*
 * Holds the JSON schemas of the update, delete and put forms and fits them to a table. The
 * constants describe what is the same for every table; `operationSchema` adds the key fields,
 * which depend on the table's key attributes. The property names are those under which the form
 * data is stored, and their order is that of the fields on the screen.
 */
import type { RJSFSchema } from '@rjsf/utils';
import { keyFieldsOf } from '../../request/keyValues';
import type { OperationTable, OperationType } from '../../request/OperationFormData';
import { conditionList } from './conditionFields';
import { updateList } from './updateFields';

/** Its fields are those of the table. */
const keyFields = (description: string): RJSFSchema => ({ type: 'object', description });

/**
 * A list with a preselected entry. `initial` has to be one of `choices`, or the untouched form
 * would fail its own validation.
 */
const choice = (title: string, description: string, choices: string[], initial: string): RJSFSchema => ({
  type: 'string',
  title,
  description,
  enum: choices,
  default: initial,
});

/**
 * One object serves all three forms, so it must not be changed in place.
 */
const returnConsumedCapacity = choice(
  'Return Consumed Capacity',
  'Determines the level of detail about provisioned throughput consumption that is returned in the response',
  ['TOTAL', 'INDEXES', 'NONE'],
  'NONE',
);

/**
 * The choices are passed in because DynamoDB accepts the `UPDATED_` and `ALL_NEW` values for
 * updates only.
 */
const returnValues = (choices: string[], initial: string) =>
  choice(
    'Returned Values',
    'Use ReturnValues if you want to get the item attributes as they appear before or after they are updated',
    choices,
    initial,
  );

/**
 * `capacity` changes nothing but the help text.
 */
const returnValuesOnConditionCheckFailure = (capacity: 'read' | 'write') =>
  choice(
    'Values Returned on Condition Failure',
    `Return the server-side item when the condition fails. This does not consume ${capacity} capacity.`,
    ['ALL_OLD', 'NONE'],
    'ALL_OLD',
  );

/**
 * The only form with update expressions; without one, `writeUpdates` reports a problem.
 */
const UPDATE_ITEM_FORM_SCHEMA: RJSFSchema = {
  type: 'object',
  description:
    "Edits an existing item's attributes, or adds a new item to the table if it does not already exist.\n\nYou can put, delete, or add attribute values. You can also perform a conditional update on an existing item.",
  properties: {
    key: keyFields('Key of the item to be updated'),
    updateExpressions: updateList,
    conditionExpressions: conditionList('update'),
    returnConsumedCapacity,
    returnValues: returnValues(['ALL_OLD', 'UPDATED_OLD', 'ALL_NEW', 'UPDATED_NEW', 'NONE'], 'ALL_NEW'),
    returnValuesOnConditionCheckFailure: returnValuesOnConditionCheckFailure('read'),
  },
};

/**
 * Needs just the key; a deleted item has no new state to return, hence the two choices.
 */
const DELETE_ITEM_FORM_SCHEMA: RJSFSchema = {
  type: 'object',
  description:
    'Deletes a single item in a table by primary key. You can perform a conditional delete operation that deletes the item if it exists, or if it has an expected attribute value.',
  properties: {
    key: keyFields('Key of the item to be deleted'),
    conditionExpressions: conditionList('delete'),
    returnConsumedCapacity,
    returnValues: returnValues(['ALL_OLD', 'NONE'], 'ALL_OLD'),
    returnValuesOnConditionCheckFailure: returnValuesOnConditionCheckFailure('read'),
  },
};

/**
 * The item is a text that holds JSON, so the schema can't tell whether it parses. Its returned
 * values have a help text of their own and start with `NONE`, unlike those of the other two forms.
 */
const PUT_ITEM_FORM_SCHEMA: RJSFSchema = {
  type: 'object',
  description:
    "Creates a new item, or replaces an old item with a new item. If an item that has the same primary key as the new item already exists in the table, the new item completely replaces the existing item. You can perform a conditional put operation (add a new item if one with the specified primary key doesn't exist), or replace an existing item if it has certain attribute values.",
  properties: {
    key: keyFields('Primary key of the item to be written. The values are merged into the item below.'),
    item: {
      type: 'string',
      title: 'Item (JSON)',
      description:
        'Attributes of the item as JSON. Numbers that do not fit a JS number can be written as {"$number": "123"}, binaries as {"$binary": "<base64>"}, sets as {"$set": [...]}.',
      default: '{}',
    },
    conditionExpressions: conditionList('put'),
    returnConsumedCapacity,
    returnValues: choice(
      'Returned Values',
      'Use ALL_OLD to get the item attributes as they appeared before they were replaced',
      ['ALL_OLD', 'NONE'],
      'NONE',
    ),
    returnValuesOnConditionCheckFailure: returnValuesOnConditionCheckFailure('write'),
  },
};

const schemas: Record<OperationType, RJSFSchema> = {
  update: UPDATE_ITEM_FORM_SCHEMA,
  delete: DELETE_ITEM_FORM_SCHEMA,
  put: PUT_ITEM_FORM_SCHEMA,
};

/** The form of the operation, with the key attributes of the table. */
export function operationSchema(type: OperationType, table: OperationTable): RJSFSchema {
  // The properties are taken out and put into a new object below, so that the key fields of one
  // table don't end up in the shared constant.
  const { properties, ...schema } = schemas[type];
  const titles = { partitionKey: 'Partition Key', sortKey: 'Sort Key' };
  // The fields have fixed names and only their titles show the attribute: `pk` becomes
  // `partitionKey` with the title "Partition Key (pk)". They are texts for every key type;
  // `typedKeyValue` converts them later.
  const fields = keyFieldsOf(table).map(
    ({ field, name }) => [field, { type: 'string', title: `${titles[field]} (${name})` }] as const,
  );
  // Keeps the description of the operation's own key group. A table without a sort key gets one
  // field.
  const key = {
    ...(properties?.key as RJSFSchema),
    properties: Object.fromEntries(fields),
    // The key of a new item may also stand in its JSON.
    required: type === 'put' ? [] : fields.map(([field]) => field),
  };
  // `key` replaces the one from the spread but keeps its place as the first field.
  return { ...schema, properties: { ...properties, key } };
}

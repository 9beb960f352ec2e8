/*
 * Builds, once when the module loads, the schema for the form's list of update clauses. Each item
 * of the list takes one of three shapes, SET, REMOVE or DELETE, and every shape is made by the
 * same helper, so all share a keyword and a path. SET adds a value, which is either a plain value
 * or a calculation, and DELETE adds a list of elements.
 */
import type { RJSFSchema } from '@rjsf/utils';
import { keywordField, SCALARS, textField } from './conditionFields';

/** What a calculation needs. The sign is no text, so no map of texts is ever taken for a calculation. */
function calculation(title: string, description: string, sign: number, member: 'inc' | 'dec'): RJSFSchema {
  // The fixed sign tells the two calculations apart when data are matched to a branch, and as a
  // default it needs no typing. A subtraction of 5 reads { sign: -1, attribute: 'stock', dec: 5 }.
  // As sign alone is required, a half-filled calculation still fits.
  return {
    type: 'object',
    title,
    description,
    required: ['sign'],
    properties: {
      sign: { type: 'number', const: sign, default: sign },
      attribute: textField('Attribute / Path'),
      [member]: { type: 'number', title: 'Number' },
    },
  };
}

const setValueField: RJSFSchema = {
  title: 'SET operation type',
  anyOf: [
    {
      title: 'Set Value',
      description: 'Add or update attributes to an item',
      anyOf: [...SCALARS, { type: 'object', title: 'Map', additionalProperties: { type: 'string' } }],
    },
    calculation('Add Operation', 'Add value from an attribute that is of type Number', 1, 'inc'),
    calculation('Subtract Operation', 'Subtract value from an attribute that is of type Number', -1, 'dec'),
  ],
};

/**
 * Extra fields are spread last, so they follow expression and path, and one with either name would
 * replace it.
 */
function clause(keyword: string, description: string, fields: RJSFSchema['properties'] = {}): RJSFSchema {
  return {
    type: 'object',
    title: keyword,
    description,
    properties: { expression: keywordField(keyword), path: textField('Path'), ...fields },
  };
}

export const updateList: RJSFSchema = {
  type: 'array',
  title: 'Update Expressions',
  description:
    'An Update Expression specifies how UpdateItem will modify the attributes of an item. Each consists of one or more clauses. Each clause begins with a SET, REMOVE, ADD, or DELETE keyword. ',
  items: {
    title: 'Update expression',
    anyOf: [
      clause('SET', 'Set - Modifying or Adding Item Attributes', { value: setValueField }),
      clause('REMOVE', 'Remove - Deleting Attributes from an Item'),
      clause('DELETE', 'Delete - Removing one or more Elements from a Set (supports only Set data types)', {
        values: {
          type: 'array',
          title: 'Subset',
          description: 'One or more elements that you want to delete from path',
          items: textField('Element'),
        },
      }),
    ],
  },
};

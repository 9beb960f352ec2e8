/*
 * Builds the JSON schema for the list of conditions in the operation forms. Each operator is an
 * alternative with its own fields, made from the table `CONDITIONS`. The entries filled in by the
 * user are what `writeConditions` later turns into text.
 */
import type { RJSFSchema } from '@rjsf/utils';

/** Tells which alternative an entry is; the renderer fills it in. */
export function keywordField(keyword: string): RJSFSchema {
  // `const` lets only one alternative match an entry, and `default` writes the keyword into new
  // ones.
  return { type: 'string', title: ' ', const: keyword, default: keyword, readOnly: true };
}

export function textField(title: string): RJSFSchema {
  return { type: 'string', title };
}

/**
 * The boolean starts as false, since an untouched checkbox would otherwise give no value. The
 * number has no default, so a missing one can be reported.
 */
export const SCALARS: RJSFSchema[] = [
  { type: 'string', title: 'String' },
  { type: 'number', title: 'Number' },
  { type: 'boolean', title: 'True / False (boolean)', default: false },
];

const scalarField: RJSFSchema = { title: 'Value', anyOf: SCALARS };

const typeField: RJSFSchema = {
  type: 'string',
  title: 'Type',
  enum: ['S', 'SS', 'N', 'NS', 'B', 'BS', 'BOOL', 'NULL', 'L', 'M'],
  default: 'S',
};

/**
 * The same default that `writeConditions` falls back to.
 */
const nextOperatorField: RJSFSchema = {
  type: 'string',
  title: 'Next Expression Logical Evaluation',
  description: 'Use the AND, OR, and NOT keywords to perform logical evaluations.',
  enum: ['AND', 'OR'],
  default: 'AND',
};

interface Condition {
  /**
   * Goes into the expression as it stands, so `writeConditions` has to know it too; otherwise it
   * reports an unsupported operator.
   */
  keyword: string;
  description: string;
  /**
   * Left out for functions that take a path only.
   */
  value?: RJSFSchema;
  /**
   * Names of properties that the form insists on.
   */
  required?: string[];
}

const CONDITIONS: Condition[] = [
  { keyword: 'attribute_exists', description: 'True if the item contains the attribute specified by path.' },
  {
    keyword: 'attribute_not_exists',
    description: 'True if the attribute specified by path does not exist in the item.',
    required: ['attribute'],
  },
  {
    keyword: 'attribute_type',
    description: 'True if the attribute at the specified path is of a particular data type. ',
    value: typeField,
    required: ['attribute', 'value'],
  },
  {
    keyword: 'contains',
    description: 'True if the attribute specified by path contains a particular substring',
    value: textField('Value'),
  },
  {
    keyword: 'begins_with',
    description: 'True if the attribute specified by path begins with a particular substring.',
    value: textField('Substring'),
  },
  { keyword: '>', description: 'Greater Than', value: scalarField },
  { keyword: '>=', description: 'Greater Than or Equal', value: scalarField },
  { keyword: '=', description: 'Equal', value: scalarField },
  { keyword: '<>', description: 'Other Than', value: scalarField },
  { keyword: '<=', description: 'Smaller than or Equal', value: scalarField },
  { keyword: '<', description: 'Smaller than', value: scalarField },
];

/** The list of conditions under which an operation does its work. */
export function conditionList(operation: string): RJSFSchema {
  // Keys that a condition lacks are left out of its schema, not set to undefined:
  // `attribute_exists` gets three properties, `>` also gets `value`.
  return {
    type: 'array',
    title: 'Condition Expressions',
    description: `A condition that must be satisfied in order for a conditional ${operation} to succeed.`,
    items: {
      title: 'Condition',
      anyOf: CONDITIONS.map(({ keyword, description, value, required }) => ({
        type: 'object',
        title: keyword,
        description,
        ...(required && { required }),
        properties: {
          expression: keywordField(keyword),
          attribute: textField('Attribute'),
          ...(value && { value }),
          nextExpressionOperator: nextOperatorField,
        },
      })),
    },
  };
}

/** What the value of an update can be entered as, in the order offered. */
export const UPDATE_VALUE_TYPES = [
  'string',
  'number',
  'boolean',
  'null',
  'json',
  'string-set',
  'number-set',
  'binary',
] as const;

export type UpdateValueType = (typeof UPDATE_VALUE_TYPES)[number];

export const VALUE_TYPE_LABELS: Record<UpdateValueType, string> = {
  string: 'String',
  number: 'Number',
  boolean: 'Boolean',
  null: 'Null',
  json: 'JSON (map / list / tagged)',
  'string-set': 'String set',
  'number-set': 'Number set',
  binary: 'Binary (base64)',
};

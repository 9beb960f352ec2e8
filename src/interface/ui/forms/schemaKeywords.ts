import { deepEquals, type RJSFSchema } from '@rjsf/utils';
import { isRecord } from '../../../shared/values/isRecord';

export type Schema = RJSFSchema | boolean;
/** Names of properties and positions in lists, from the outermost. */
export type Path = (string | number)[];

export interface SchemaError {
  keyword: string;
  path: Path;
  /** The title of the field that has to change, where it has one. */
  title?: string | undefined;
  /** Tells the user what to do about it. */
  message: string;
}

type Demand = (schema: RJSFSchema, value: unknown) => string | false;

/** What a keyword demands of a value: a message when the value falls short. Values of other types do not concern it. */
export const demands: Record<string, Demand> = {
  type: ({ type }, value) => ![type].flat().some(name => isOfType(value, name)) && typeMessage(type),
  enum: ({ enum: choices = [] }, value) =>
    !choices.some(choice => deepEquals(choice, value)) && 'Choose one of the listed values',
  const: ({ const: constant }, value) => !deepEquals(constant, value) && `Has to be ${JSON.stringify(constant)}`,
  minLength: ({ minLength = 0 }, value) =>
    typeof value === 'string' && [...value].length < minLength && `Enter at least ${minLength} characters`,
  pattern: ({ pattern = '' }, value) =>
    typeof value === 'string' && !new RegExp(pattern, 'u').test(value) && 'Does not have the expected form',
  minimum: ({ minimum = 0 }, value) => typeof value === 'number' && value < minimum && `Enter ${minimum} or more`,
};

type Part = (
  schema: RJSFSchema,
  value: unknown,
  find: (schema: Schema, value: unknown, path?: Path) => SchemaError[],
) => SchemaError[];

/** The keywords that look into a value or combine other schemas. Their paths begin at the value. */
export const parts: Record<string, Part> = {
  required: ({ required = [], properties = {} }, value) =>
    required
      .filter(name => isRecord(value) && value[name] === undefined)
      .map(name => {
        const property = properties[name];
        const title = typeof property === 'object' ? property.title : undefined;
        return { keyword: 'required', path: [name], title, message: 'Required' };
      }),
  properties: ({ properties = {} }, value, find) =>
    members(value).flatMap(([name, member]) => find(properties[name] ?? true, member, [name])),
  additionalProperties: ({ properties = {}, additionalProperties = true }, value, find) =>
    members(value)
      .filter(([name]) => !(name in properties))
      .flatMap(([name, member]) => find(additionalProperties, member, [name])),
  items: ({ items = true }, value, find) =>
    Array.isArray(items) || !Array.isArray(value) ? [] : value.flatMap((entry, index) => find(items, entry, [index])),
  allOf: ({ allOf = [] }, value, find) => allOf.flatMap(schema => find(schema, value)),
  anyOf: ({ anyOf = [] }, value, find) => closest(anyOf.map(schema => find(schema, value))),
  oneOf: ({ oneOf = [], title }, value, find) => {
    const errors = oneOf.map(schema => find(schema, value));
    if (errors.filter(({ length }) => length === 0).length < 2) return closest(errors);
    return [{ keyword: 'oneOf', path: [], title, message: 'Fits more than one of the alternatives' }];
  },
};

/** The errors of the alternative that the value comes nearest to; none when it fits one. */
function closest(alternatives: SchemaError[][]): SchemaError[] {
  return alternatives.reduce((best, errors) => (errors.length < best.length ? errors : best), alternatives[0] ?? []);
}

/** The properties that are there: forms keep an emptied field as an undefined one. */
function members(value: unknown): [name: string, member: unknown][] {
  return isRecord(value) ? Object.entries(value).filter(([, member]) => member !== undefined) : [];
}

function isOfType(value: unknown, type: string | undefined): boolean {
  switch (type) {
    case undefined:
      return true;
    case 'null':
      return value === null;
    case 'array':
      return Array.isArray(value);
    case 'object':
      return isRecord(value);
    case 'integer':
      return Number.isInteger(value);
    default:
      return typeof value === type;
  }
}

function typeMessage(type: RJSFSchema['type']): string {
  if (type === 'integer') return 'Enter a whole number';
  return type === 'number' ? 'Enter a number' : `Has to be of the type ${type}`;
}

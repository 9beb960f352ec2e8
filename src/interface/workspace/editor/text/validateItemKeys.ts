import type { AttributeDefinition, KeySchemaElement } from '../../../../shared/protocol/tables';
import { isBinaryData } from '../../../../shared/values';
import { isJsonObject } from './editorText';

type KeyAttributeType = AttributeDefinition['AttributeType'];

/** Everything that keeps the value from being an item of the table, as far as its key attributes go. */
export function validateItemKeys(
  item: unknown,
  keySchema: readonly KeySchemaElement[] = [],
  attributeDefinitions: readonly AttributeDefinition[] = [],
): string[] {
  if (!isJsonObject(item)) return ['Item must be a JSON object'];
  return keySchema.flatMap(({ AttributeName: name }) => {
    if (!Object.hasOwn(item, name)) return `Missing "${name}" Key Schema attribute!`;
    const type = attributeDefinitions.find(definition => definition.AttributeName === name)?.AttributeType;
    const problem = problemOfKey(item[name], type);
    return problem ? `Key attribute "${name}" ${problem}!` : [];
  });
}

function problemOfKey(value: unknown, type: KeyAttributeType | undefined): string | undefined {
  if (value === '') return 'cannot be an empty string';
  if (value === null || value === undefined) return 'cannot be null';
  const kind = describeValueKind(value);
  switch (type) {
    case 'S':
      return typeof value === 'string' ? undefined : `must be a string (S), got ${kind}`;
    case 'N':
      return typeof value === 'number' || tagKindOf(value) === 'N' ? undefined : `must be a number (N), got ${kind}`;
    case 'B':
      return typeof value === 'string' || isBinaryData(value) || tagKindOf(value) === 'B'
        ? undefined
        : `must be binary (B), got ${kind}`;
    case undefined:
      return typeof value === 'boolean' || Array.isArray(value)
        ? `must be a string, number or binary, got ${kind}`
        : undefined;
  }
}

function describeValueKind(value: unknown): string {
  if (value === null) return 'null';
  if (Array.isArray(value)) return 'an array';
  const type = typeof value;
  if (type === 'object') return 'an object';
  return type === 'string' || type === 'number' || type === 'boolean' ? `a ${type}` : type;
}

/** The type that an object with one member names, in any of the ways in which numbers and binary values are written. */
function tagKindOf(value: unknown): 'N' | 'B' | undefined {
  const [name, other] = isJsonObject(value) ? Object.keys(value) : [];
  if (name === undefined || other !== undefined) return undefined;
  if (/^\$?(dynamodb)?(number|n)$/i.test(name)) return 'N';
  return /^\$?(dynamodb)?(binary|b|bytes)$/i.test(name) ? 'B' : undefined;
}

/*
 * Checks the key attributes of an item against a key schema and returns one message for each key
 * that fails, or an empty list. A key must first be present, then not be empty or null, and only
 * then is its type compared with the defined one. Attributes outside the key schema are ignored.
 */
import type { AttributeDefinition, KeySchemaElement } from '../../../../shared/protocol/tables';
import { type AttributeType, attributeTypeOf, isBinaryTag } from '../../../../shared/values';
import { isJsonObject } from './editorText';

type KeyAttributeType = AttributeDefinition['AttributeType'];

/**
 * Each begins with a space because it is appended right after the exclamation mark.
 */
const HINTS: Partial<Record<KeyAttributeType, string>> = {
  N: ' It takes the type "number"; in JSON, write it without quotes.',
  B: ' Write it as {"$binary": "…"} with its base64 text.',
};

/** Everything that keeps the value from being an item of the table, as far as its key attributes go. */
export function validateItemKeys(
  item: unknown,
  keySchema: readonly KeySchemaElement[] = [],
  attributeDefinitions: readonly AttributeDefinition[] = [],
): string[] {
  if (!isJsonObject(item)) return ['Item must be a JSON object'];
  return keySchema.flatMap(({ AttributeName: name }) => {
    // Inherited names do not count: `{}` has a `toString`, yet a key of that name is missing.
    if (!Object.hasOwn(item, name)) return `Missing "${name}" Key Schema attribute!`;
    const type = attributeDefinitions.find(definition => definition.AttributeName === name)?.AttributeType;
    const problem = problemOfKey(item[name], type);
    return problem ? `Key attribute "${name}" ${problem}!${(type && HINTS[type]) ?? ''}` : [];
  });
}

function problemOfKey(value: unknown, type: KeyAttributeType | undefined): string | undefined {
  // Comes before the types, so '' for an N key is called empty, followed by the hint for N.
  if (value === '') return 'cannot be an empty string';
  if (value === null || value === undefined) return 'cannot be null';
  const kind = describeValueKind(value);
  switch (type) {
    case 'S':
      return typeof value === 'string' ? undefined : `must be a string (S), got ${kind}`;
    case 'N':
      // Goes by the stored type because a long number may be an object such as {"$number": "123"}.
      return storedTypeOf(value) === 'N' ? undefined : `must be a number (N), got ${kind}`;
    case 'B':
      if (isBinaryTag(value) && value.$binary === '') return 'cannot be empty';
      return storedTypeOf(value) === 'B' ? undefined : `must be binary (B), got ${kind}`;
    // Without a definition, objects pass, as tagged numbers and binaries are objects too.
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

/** The type under which the value would be stored; nothing when it cannot be. */
function storedTypeOf(value: unknown): AttributeType | undefined {
  // A value that cannot be stored becomes a type mismatch instead of an exception.
  try {
    return attributeTypeOf(value);
  } catch {
    return undefined;
  }
}

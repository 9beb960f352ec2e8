import type { AttributeDefinition } from '../protocol/tables';
import type { CopyError, CopyTargetSchema, KeyMapping } from '../protocol/tableTools';
import {
  attributeTypeOf,
  type Item,
  type LosslessValue,
  NUMBER_PATTERN,
  normalizeItem,
  numberText,
  ownMember,
  parseNumber,
} from '../values';

/**
 * An item as another table takes it, or why that is not possible. The key then ends with the part that was wrong, which
 * is null where the item lacks it.
 */
export type KeyMappingResult = { ok: true; item: Item; key: Item } | { ok: false; key: Item; error: CopyError };

type KeySchema = CopyTargetSchema['KeySchema'];

const TYPE_LABELS: Readonly<Record<string, string>> = { S: 'string', N: 'number', B: 'binary' };

/** The word for a type of DynamoDB; types that no key can have stand for themselves. */
export function attributeTypeLabel(type: string): string {
  return TYPE_LABELS[type] ?? type;
}

export function keyTypesOf(definitions: readonly AttributeDefinition[]): ReadonlyMap<string, string> {
  return new Map(definitions.map(({ AttributeName, AttributeType }) => [AttributeName, AttributeType]));
}

/** The attribute that fills a key attribute. */
export function sourceAttributeOf(target: string, mapping: KeyMapping): string {
  const source: unknown = ownMember(mapping, target);
  return typeof source === 'string' && source !== '' ? source : target;
}

/** Gives an item the key of another table. Attributes that fill a key under another name are not kept beside it. */
export function mapItemToKeySchema(
  source: unknown,
  keySchema: KeySchema,
  definitions: readonly AttributeDefinition[],
  mapping: KeyMapping = {},
): KeyMappingResult {
  let item: Item;
  try {
    item = normalizeItem(source);
  } catch (failure) {
    const message = (failure as Error).message || 'The item cannot be stored in DynamoDB.';
    return { ok: false, key: {}, error: { code: 'INVALID_ITEM', message } };
  }
  const types = keyTypesOf(definitions);
  const key = new Map<string, LosslessValue>();
  const moved = new Set<string>();
  for (const { AttributeName: target } of keySchema) {
    const sourceName = sourceAttributeOf(target, mapping);
    const part = keyPartOf(ownMember(item, sourceName), { target, sourceName, type: types.get(target) });
    if (part.error) return { ok: false, key: { ...Object.fromEntries(key), [target]: part.value }, error: part.error };
    key.set(target, part.value);
    if (sourceName !== target) moved.add(sourceName);
  }
  const others = Object.entries(item).filter(([name]) => !moved.has(name) && !key.has(name));
  return { ok: true, item: Object.fromEntries([...key, ...others]), key: Object.fromEntries(key) };
}

interface KeyPart {
  value: LosslessValue;
  error?: CopyError;
}

function keyPartOf(
  found: LosslessValue | undefined,
  { target, sourceName, type }: { target: string; sourceName: string; type: string | undefined },
): KeyPart {
  if (found === undefined || found === null) {
    const message = `Key attribute "${target}" needs a value but the source attribute "${sourceName}" is missing.`;
    return { value: null, error: { code: 'MISSING_KEY', message } };
  }
  const value = type === undefined ? found : convertToKeyType(found, type);
  if (value === undefined) {
    const [expected, actual] = [attributeTypeLabel(type ?? ''), attributeTypeLabel(attributeTypeOf(found))];
    const message = `Key attribute "${target}" must be a ${expected} but "${sourceName}" holds a ${actual}.`;
    return { value: found, error: { code: 'KEY_TYPE_MISMATCH', message } };
  }
  if (value === '') {
    return { value, error: { code: 'EMPTY_KEY', message: `Key attribute "${target}" cannot be an empty string.` } };
  }
  return { value };
}

/** Numbers and their texts stand for each other. Gives nothing for any other difference. */
export function convertToKeyType(value: LosslessValue, type: string): LosslessValue | undefined {
  const actual = attributeTypeOf(value);
  if (actual === type) return value;
  if (type === 'S' && actual === 'N') return numberText(value);
  if (type === 'N' && typeof value === 'string' && NUMBER_PATTERN.test(value.trim())) return parseNumber(value);
  return undefined;
}

/*
 * Checks the draft of a new global secondary index and reads its keys and projected attributes in
 * a cleaned form. The checks run in the order name, keys, projection, capacity, and the first
 * message found is the result. Keys and projection are checked through the same two exported
 * readers that callers can use, so blanks around those names are no fault.
 */
import type { BillingMode, GsiDraft, KeyAttributeDraft, TableSettingsSnapshot } from '../protocol/tableSettings';
import { isPositiveInteger } from './limits';

const GSI_NAME_PATTERN = /^[\w.-]{3,255}$/;
const MAX_ATTRIBUTE_NAME_LENGTH = 255;
const MAX_PROJECTED_ATTRIBUTES = 100;

/**
 * What the draft is checked against, as the table will be once the index is added.
 */
export interface NewIndexContext {
  /**
   * Types that key attributes already have; a key of the index must agree with them.
   */
  attributeDefinitions: TableSettingsSnapshot['attributeDefinitions'];
  /** Names of all indexes that the table will have beside this one. */
  takenNames: readonly string[];
  /**
   * Decides whether the index needs capacity units of its own.
   */
  billingMode: BillingMode;
}

/** The first problem of an index to create, if there is one. */
export function validateGsiDraft(draft: GsiDraft, context: NewIndexContext): string | undefined {
  // Works because each check returns undefined, not an empty string, when it finds nothing; a
  // message stops the chain.
  return (
    validateNewIndexName(draft.indexName, context.takenNames) ??
    validateKeys(draft, context) ??
    validateProjection(draft) ??
    validateCapacity(draft, context)
  );
}

/** The keys of a new index, partition key first, with trimmed names. A sort key without a name is none. */
export function keysOf({ partitionKey, sortKey }: GsiDraft): KeyAttributeDraft[] {
  const keys = sortKey?.name.trim() ? [partitionKey, sortKey] : [partitionKey];
  return keys.map(({ name, type }) => ({ name: name.trim(), type }));
}

/** Without blanks around the names, empty names and repeated ones. */
export function projectedAttributesOf({ projection }: Pick<GsiDraft, 'projection'>): string[] {
  // Without a list, names is undefined and the set is empty. From " a ", "a" and "" only "a"
  // remains.
  const names = projection.nonKeyAttributes?.map(name => name.trim()).filter(Boolean);
  return [...new Set(names)];
}

function validateNewIndexName(name: string, takenNames: readonly string[]): string | undefined {
  if (!name?.trim()) return 'Enter a name for the new global secondary index.';
  // Tests the name untrimmed, unlike key names, so " orders" is refused for its leading blank.
  if (!GSI_NAME_PATTERN.test(name)) {
    return `Index name "${name}" must be 3-255 characters of letters, digits, underscores, dots or hyphens.`;
  }
  if (takenNames.includes(name)) {
    return `An index named "${name}" already exists on this table. Index names must be unique.`;
  }
  return undefined;
}

function validateKeys(draft: GsiDraft, { attributeDefinitions }: NewIndexContext): string | undefined {
  const [partitionKey, sortKey] = keysOf(draft);
  const index = `Index ${draft.indexName}`;
  // keysOf returns a partition key even when its name is blank, so the name is what has to be
  // tested.
  if (!partitionKey?.name) return `${index} needs a partition key attribute name.`;
  if (partitionKey.name === sortKey?.name) {
    return `${index} cannot use "${partitionKey.name}" as both partition and sort key.`;
  }
  for (const [role, key] of [['partition', partitionKey] as const, ['sort', sortKey] as const]) {
    if (!key) continue;
    if (key.name.length > MAX_ATTRIBUTE_NAME_LENGTH) {
      return `${index} ${role} key attribute name must be at most ${MAX_ATTRIBUTE_NAME_LENGTH} characters.`;
    }
    if (!['S', 'N', 'B'].includes(key.type)) {
      return `${index} ${role} key type must be S (string), N (number) or B (binary).`;
    }
    // An attribute that is not defined yet may have any of the three types. If "id" is defined as
    // S, a draft with "id" as N is refused.
    const defined = attributeDefinitions.find(({ name }) => name === key.name);
    if (defined && defined.type !== key.type) {
      return `${index} declares attribute "${key.name}" as ${key.type}, but it is already defined as ${defined.type}. Key attribute types cannot change.`;
    }
  }
  return undefined;
}

function validateProjection(draft: GsiDraft): string | undefined {
  const index = `Index ${draft.indexName}`;
  const { type } = draft.projection;
  const { length } = projectedAttributesOf(draft);
  if (!['ALL', 'KEYS_ONLY', 'INCLUDE'].includes(type)) {
    return `${index} needs a projection type: ALL, KEYS_ONLY or INCLUDE.`;
  }
  // The length is that of the cleaned list, so a list of blanks counts as empty.
  if (type === 'INCLUDE' && length === 0) {
    return `${index} uses an INCLUDE projection; list at least one projected attribute.`;
  }
  if (length > MAX_PROJECTED_ATTRIBUTES) {
    return `${index} projects ${length} attributes; DynamoDB allows at most ${MAX_PROJECTED_ATTRIBUTES} per index.`;
  }
  return undefined;
}

function validateCapacity(draft: GsiDraft, { billingMode }: NewIndexContext): string | undefined {
  const { readCapacityUnits, writeCapacityUnits } = draft.provisionedThroughput ?? {};
  const isEnough = isPositiveInteger(readCapacityUnits) && isPositiveInteger(writeCapacityUnits);
  // Capacity units matter in provisioned mode only; in any other mode, missing or invalid ones are
  // ignored.
  if (billingMode !== 'PROVISIONED' || isEnough) return undefined;
  return `Index ${draft.indexName} needs positive read and write capacity units because the table uses provisioned capacity.`;
}

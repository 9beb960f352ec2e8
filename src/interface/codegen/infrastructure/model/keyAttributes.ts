import type { InfraAttribute, InfraKeys } from './InfraTableModel';

export interface KeyElement {
  AttributeName?: string | undefined;
  KeyType?: string | undefined;
}

export interface AttributeDefinition {
  AttributeName?: string | undefined;
  AttributeType?: string | undefined;
}

export type AttributeTypes = ReadonlyMap<string, InfraAttribute['type']>;

/** The types of all defined attributes. Whatever is no number and no binary value counts as text. */
export function attributeTypesOf(definitions: readonly AttributeDefinition[] = []): AttributeTypes {
  const types = new Map<string, InfraAttribute['type']>();
  for (const { AttributeName, AttributeType } of definitions) {
    if (AttributeName) types.set(AttributeName, AttributeType === 'N' || AttributeType === 'B' ? AttributeType : 'S');
  }
  return types;
}

/** The keys of a table or an index. A form that is still to be filled in gets the partition key "pk". */
export function splitKeySchema(keySchema: readonly KeyElement[] = [], attributeTypes: AttributeTypes): InfraKeys {
  const attributeOf = (element: KeyElement | undefined): InfraAttribute | undefined => {
    const name = element?.AttributeName;
    return name ? { name, type: attributeTypes.get(name) ?? 'S' } : undefined;
  };
  return {
    partitionKey: attributeOf(keySchema.find(({ KeyType }) => KeyType === 'HASH') ?? keySchema[0]) ?? {
      name: 'pk',
      type: 'S',
    },
    sortKey: attributeOf(keySchema.find(({ KeyType }) => KeyType === 'RANGE')),
  };
}

/** Every attribute once: those of the keys in their order, then whatever else is defined. */
export function collectAttributeDefinitions(
  keys: readonly InfraKeys[],
  attributeDefinitions: readonly AttributeDefinition[] = [],
): InfraAttribute[] {
  const attributes = new Map<string, InfraAttribute>();
  const defined = Array.from(attributeTypesOf(attributeDefinitions), ([name, type]) => ({ name, type }));
  for (const attribute of [...keys.flatMap(({ partitionKey, sortKey }) => [partitionKey, sortKey]), ...defined]) {
    if (attribute && !attributes.has(attribute.name)) attributes.set(attribute.name, attribute);
  }
  return [...attributes.values()];
}

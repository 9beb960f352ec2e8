/*
 * Turns the flat fields of the form for a new index into the draft of that index. Names are
 * trimmed, types that the table already defines win over chosen ones, and parts that do not apply
 * are left out.
 */
import type { GsiDraft, KeyAttributeType, ProjectionType } from '../../../../shared/protocol/tableSettings';
import { type NewIndexContext, projectedAttributesOf } from '../../../../shared/tableSettings/validateGsiDraft';

/** What the form for a new index holds. */
export interface GsiFormValues {
  indexName: string;
  partitionName: string;
  partitionType: KeyAttributeType;
  sortName: string;
  sortType: KeyAttributeType;
  projection: ProjectionType;
  projectedText: string;
  readCapacityUnits?: number | undefined;
  writeCapacityUnits?: number | undefined;
}

export const EMPTY_GSI_FORM: GsiFormValues = {
  indexName: '',
  partitionName: '',
  partitionType: 'S',
  sortName: '',
  sortType: 'S',
  projection: 'ALL',
  projectedText: '',
};

type Definitions = Pick<NewIndexContext, 'attributeDefinitions'>;

/** The type of an attribute that is a key already, which cannot change. */
export function definedType(attribute: string, { attributeDefinitions }: Definitions): KeyAttributeType | undefined {
  // Trimmed like the names in draftOf, so that stray spaces do not hide a match. Undefined means
  // that the type is still free to choose.
  return attributeDefinitions.find(({ name }) => name === attribute.trim())?.type;
}

export function draftOf(values: GsiFormValues, context: NewIndexContext): GsiDraft {
  const { partitionName, sortName, projection, readCapacityUnits, writeCapacityUnits } = values;
  // If the table defines userId as S, entering " userId " with type N gives the name "userId" and
  // type S.
  const keyOf = (name: string, type: KeyAttributeType) => ({
    name: name.trim(),
    type: definedType(name, context) ?? type,
  });
  const nonKeyAttributes = projectedAttributesOf({
    projection: { type: projection, nonKeyAttributes: values.projectedText.split(',') },
  });
  // A blank sort name spreads an empty string, which adds no property, so `sortKey` is absent.
  // Capacity units are passed on only in provisioned mode and may still be undefined there.
  return {
    indexName: values.indexName.trim(),
    partitionKey: keyOf(partitionName, values.partitionType),
    ...(sortName.trim() && { sortKey: keyOf(sortName, values.sortType) }),
    projection: { type: projection, ...(projection === 'INCLUDE' && { nonKeyAttributes }) },
    ...(context.billingMode === 'PROVISIONED' && {
      provisionedThroughput: { readCapacityUnits, writeCapacityUnits },
    }),
  };
}

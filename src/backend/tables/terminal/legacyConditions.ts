import { encodeAttributeValue } from '../../../shared/values';
import { mapMembers } from '../../connections/table/losslessRequests';

/** From the time before expressions: each holds conditions or changes by the names of attributes. */
const LEGACY_MEMBERS = ['AttributeUpdates', 'Expected', 'KeyConditions', 'QueryFilter', 'ScanFilter'];

interface LegacyCondition {
  Value?: unknown;
  AttributeValueList?: unknown[];
}

/** Encodes the values that older programs give outside of expressions, since a table only looks for them inside. */
export function encodeLegacyConditions(params: { [name: string]: unknown }): { [name: string]: unknown } {
  const encoded = { ...params };
  for (const name of LEGACY_MEMBERS) {
    if (params[name]) encoded[name] = mapMembers(params[name] as { [name: string]: LegacyCondition }, encodeCondition);
  }
  return encoded;
}

function encodeCondition({ Value, AttributeValueList, ...condition }: LegacyCondition): object {
  return {
    ...condition,
    ...(Value !== undefined && { Value: encodeAttributeValue(Value) }),
    ...(AttributeValueList && { AttributeValueList: AttributeValueList.map(value => encodeAttributeValue(value)) }),
  };
}

export {
  type AttributeMap,
  type AttributeValue,
  decodeAttributeValue,
  isAttributeValue,
  itemFromAttributeValues,
} from './attributeValues';
export { base64ToBytes, bytesToBase64, isBase64Text, isBinaryData } from './binary';
export { canonicalJson, keyFingerprint } from './canonicalJson';
export { DynamoValueError } from './DynamoValueError';
export { displayValue, losslessEquals, valuesEqual } from './display';
export { encodeAttributeValue } from './encodeAttributeValue';
export { type AttributeType, attributeTypeOf, itemToAttributeValues, normalizeItem } from './items';
export { keyOfItem } from './keyOfItem';
export { isPlainMap, mapMembersOf, mapOf, ownMember } from './maps';
export {
  canonicalNumber,
  coerceNumber,
  isTooLong,
  numberText,
  numberToText,
  parseNumber,
  typedNumber,
} from './numbers';
export { parseLosslessJson } from './parseLosslessJson';
export { setTypeOf } from './sets';
export {
  isBinaryTag,
  isMapTag,
  isNumberTag,
  isSetTag,
  isValueTag,
  NUMBER_PATTERN,
  onlyMemberOf,
} from './tags';
export { type ConversionOptions, toLosslessValue } from './toLosslessValue';
export type * from './types';
export { type ItemPath, valueAtPath } from './valueAtPath';
export { attributeValuesEqual, valueIdentity } from './valueIdentity';

/*
 * Writes one value as source code for a chosen AWS library. The older JavaScript client takes
 * native values, so they go straight to documentClientLiteral; for the other targets the value is
 * first encoded with DynamoDB's type tags and then written recursively with that language's
 * syntax.
 */
import {
  type AttributeMap,
  type AttributeValue,
  bytesToBase64,
  encodeAttributeValue,
  isBinaryData,
  type LosslessValue,
} from '../../../shared/values';
import { documentClientLiteral } from './documentClientLiteral';
import { quoteForTarget, type TargetId } from './escapeForTarget';
import { type TypedTarget, valueSyntaxes } from './valueSyntaxes';

/** One value on one line, as the target's AWS library takes it. */
export function renderAttributeValueLiteral(target: Exclude<TargetId, 'bash'>, value: LosslessValue): string {
  return target === 'js' ? documentClientLiteral(value) : typedLiteral(target, encodeAttributeValue(value));
}

/** Typed values as the service's own JSON has them, with binary data as base64. */
export function attributeValueJson(value: AttributeValue | AttributeMap): string {
  // Without the replacer, a Uint8Array would be serialized as an object of numbered members.
  return JSON.stringify(value, (_name, member) => (isBinaryData(member) ? bytesToBase64(member) : member));
}

/**
 * Works from the inside out. For Python, { L: [{ N: '1' }] } first gives {"N": "1"} and then {"L":
 * [{"N": "1"}]}.
 */
function typedLiteral(target: TypedTarget, value: AttributeValue): string {
  const syntax = valueSyntaxes[target];
  const quote = (text: string) => quoteForTarget(target, text);
  // Passes both forms, because some languages write the raw bytes and others decode base64 at run
  // time.
  const bytes = (data: Uint8Array) => syntax.bytes(data as Uint8Array<ArrayBuffer>, bytesToBase64(data));
  const all = (members: readonly AttributeValue[]) => members.map(member => typedLiteral(target, member)).join(', ');
  if ('S' in value) return syntax.value('S', syntax.text(quote(value.S)));
  if ('N' in value) return syntax.value('N', syntax.text(quote(value.N)));
  if ('B' in value) return syntax.value('B', bytes(value.B));
  if ('BOOL' in value) return syntax.value('BOOL', syntax.boolean(value.BOOL));
  if ('SS' in value) return syntax.value('SS', syntax.texts(value.SS.map(quote)));
  if ('NS' in value) return syntax.value('NS', syntax.texts(value.NS.map(quote)));
  if ('BS' in value) return syntax.value('BS', syntax.binaries(value.BS.map(bytes).join(', ')));
  if ('L' in value) return syntax.value('L', syntax.list(all(value.L)));
  if ('M' in value) {
    const members = Object.entries(value.M).map(([name, member]) => [name, typedLiteral(target, member)] as const);
    return syntax.value('M', syntax.map(members));
  }
  // Reached when no other tag matched; DynamoDB's null is written with the content true.
  return syntax.value('NULL', syntax.boolean(true));
}

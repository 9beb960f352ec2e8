import { isBinaryTag, isNumberTag, isSetTag, type LosslessValue, mapMembersOf } from '../../../shared/values';
import { quoteForTarget } from './escapeForTarget';

/** The value in JavaScript, for the DocumentClient. Sets are made by the named function. */
export function documentClientLiteral(value: LosslessValue, createSet = 'documentClient.createSet'): string {
  if (typeof value === 'string') return quoteForTarget('js', value);
  if (typeof value !== 'object' || value === null) return String(value);
  const listOf = (members: readonly LosslessValue[]) =>
    `[${members.map(member => documentClientLiteral(member, createSet)).join(', ')}]`;
  if (Array.isArray(value)) return listOf(value);
  if (isNumberTag(value)) {
    return `DynamoDB.Converter.output({ N: ${quoteForTarget('js', value.$number)} }, { wrapNumbers: true })`;
  }
  if (isBinaryTag(value)) return `Buffer.from(${quoteForTarget('js', value.$binary)}, "base64")`;
  if (isSetTag(value)) return `${createSet}(${listOf(value.$set)})`;
  return objectLiteral(
    Object.entries(mapMembersOf(value) ?? {}).map(([name, member]) => [name, documentClientLiteral(member, createSet)]),
  );
}

/** An object of JavaScript from names and finished literals. */
export function objectLiteral(members: readonly (readonly [name: string, literal: string])[]): string {
  if (members.length === 0) return '{}';
  return `{ ${members.map(([name, literal]) => `${memberName(name)}: ${literal}`).join(', ')} }`;
}

/** The name before the colon. */
export function memberName(name: string): string {
  // Written plainly, it would set the parent of the object.
  if (name === '__proto__') return '["__proto__"]';
  return isPlainIdentifier(name) ? name : quoteForTarget('js', name);
}

function isPlainIdentifier(text: string): boolean {
  return /^[A-Za-z_$][\w$]*$/.test(text);
}

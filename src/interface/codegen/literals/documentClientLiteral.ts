import { isBinaryTag, isNumberTag, isSetTag, type LosslessValue, mapMembersOf } from '../../../shared/values';
import { quoteForTarget } from './escapeForTarget';

/** What a program calls the library's `DynamoDB` and its own DocumentClient. */
const NAMES = { library: 'DynamoDB', client: 'documentClient' };

/** The value in JavaScript, for a DocumentClient. */
export function documentClientLiteral(value: LosslessValue, names = NAMES): string {
  const write = (member: LosslessValue) => documentClientLiteral(member, names);
  if (typeof value === 'string') return quoteForTarget('js', value);
  if (typeof value !== 'object' || value === null) return String(value);
  const listOf = (members: readonly LosslessValue[]) => `[${members.map(write).join(', ')}]`;
  if (Array.isArray(value)) return listOf(value);
  if (isNumberTag(value)) {
    return `${names.library}.Converter.output({ N: ${quoteForTarget('js', value.$number)} }, { wrapNumbers: true })`;
  }
  if (isBinaryTag(value)) return `Buffer.from(${quoteForTarget('js', value.$binary)}, "base64")`;
  if (isSetTag(value)) return `${names.client}.createSet(${listOf(value.$set)})`;
  return objectLiteral(Object.entries(mapMembersOf(value) ?? {}).map(([name, member]) => [name, write(member)]));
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

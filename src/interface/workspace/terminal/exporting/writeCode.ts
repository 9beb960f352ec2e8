import { isBinaryTag, isNumberTag, isSetTag, type LosslessValue, mapMembersOf } from '../../../../shared/values';

/** A value as JavaScript for the AWS SDK, in a program where `AWS` is the SDK and `db` its document client. */
export function writeCode(value: LosslessValue, indent = ''): string {
  if (typeof value !== 'object' || value === null) return JSON.stringify(value);
  if (isNumberTag(value)) {
    return `AWS.DynamoDB.Converter.output({ N: ${JSON.stringify(value.$number)} }, { wrapNumbers: true })`;
  }
  if (isBinaryTag(value)) return `Buffer.from(${JSON.stringify(value.$binary)}, "base64")`;
  if (isSetTag(value)) return `db.createSet([${value.$set.map(member => writeCode(member)).join(', ')}])`;

  const inner = `${indent}  `;
  const lines = Array.isArray(value)
    ? value.map(element => writeCode(element, inner))
    : Object.entries(mapMembersOf(value) ?? {}).map(
        ([name, member]) => `${writeName(name)}: ${writeCode(member, inner)}`,
      );
  const [open, close] = Array.isArray(value) ? '[]' : '{}';
  return lines.length > 0 ? `${open}\n${inner}${lines.join(`,\n${inner}`)}\n${indent}${close}` : `${open}${close}`;
}

/** Written plainly, "__proto__" would be no member but the parent of its object. */
function writeName(name: string): string {
  return name === '__proto__' ? '["__proto__"]' : JSON.stringify(name);
}

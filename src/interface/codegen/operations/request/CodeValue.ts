import {
  isBinaryTag,
  isNumberTag,
  isSetTag,
  type LosslessValue,
  mapMembersOf,
  parseNumber,
} from '../../../../shared/values';
import { documentClientLiteral } from '../../literals/documentClientLiteral';
import { quoteForTarget } from '../../literals/escapeForTarget';

/** A value as finished code in both languages. Nothing that a user writes as data is ever one. */
export class CodeValue {
  constructor(
    readonly javaScript: string,
    readonly python: string,
  ) {}
}

/** What a request is made of until it is written as code. */
export type CodeData =
  | null
  | undefined
  | string
  | number
  | boolean
  | CodeValue
  | readonly CodeData[]
  | { readonly [name: string]: CodeData };

export type CodeRecord = { readonly [name: string]: CodeData };

/** The value with code in place of all that plain JSON cannot hold. */
export function toCodeValue(value: LosslessValue): CodeData {
  if (Array.isArray(value)) return value.map(toCodeValue);
  if (isNumberTag(value)) return numberCode(value.$number.trim());
  if (isBinaryTag(value)) return binaryCode(value.$binary);
  if (isSetTag(value)) return setCode(value.$set);
  const members = mapMembersOf(value);
  return members ? mapMembers(members, toCodeValue) : (value as string | number | boolean | null);
}

/** The same names with other values. */
export function mapMembers<From, To>(
  members: { readonly [name: string]: From },
  change: (member: From, name: string) => To,
): { [name: string]: To } {
  return Object.fromEntries(Object.entries(members).map(([name, member]) => [name, change(member, name)]));
}

export function numberCode(text: string): CodeValue {
  return new CodeValue(javaScriptNumberText(text), pythonNumberText(text));
}

export function binaryCode(base64: string): CodeValue {
  return new CodeValue(
    documentClientLiteral({ $binary: base64 }),
    `base64.b64decode(${quoteForTarget('python', base64)})`,
  );
}

export function setCode(members: readonly LosslessValue[]): CodeValue {
  const codes = members.map(member => {
    const data = toCodeValue(member);
    return data instanceof CodeValue ? data : plainCode(member);
  });
  return new CodeValue(
    `dynamoDB.createSet([${codes.map(({ javaScript }) => javaScript).join(', ')}])`,
    `{${codes.map(({ python }) => python).join(', ')}}`,
  );
}

function plainCode(value: LosslessValue): CodeValue {
  if (typeof value === 'number') return numberCode(String(value));
  const literal = documentClientLiteral(value);
  return new CodeValue(literal, literal);
}

/** A number that JavaScript's own would change is written as a text that the AWS library reads. */
function javaScriptNumberText(text: string): string {
  return documentClientLiteral(parseNumber(text));
}

export function pythonNumberText(text: string): string {
  // Python refuses zeros before a whole number.
  return /^-?\d+$/.test(text) ? String(BigInt(text)) : `Decimal(${quoteForTarget('python', text)})`;
}

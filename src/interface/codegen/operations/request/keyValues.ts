import { quoteForTarget } from '../../literals/escapeForTarget';
import { binaryCode, type CodeData, CodeValue, numberCode } from './CodeValue';
import type { OperationFormData, OperationTable } from './OperationFormData';

const KEY_NUMBER = /^-?(?:\d+\.?\d*|\.\d+)(?:[eE][+-]?\d+)?$/;

export interface KeyField {
  /** Where the form has the value. */
  field: 'partitionKey' | 'sortKey';
  name: string;
  type: string | undefined;
}

/** The key attributes of the table, the partition key first. */
export function keyFieldsOf({ KeySchema, AttributeDefinitions }: OperationTable): KeyField[] {
  return KeySchema.slice(0, 2).map(({ AttributeName }, index) => ({
    field: index === 0 ? 'partitionKey' : 'sortKey',
    name: AttributeName,
    type: AttributeDefinitions.find(definition => definition.AttributeName === AttributeName)?.AttributeType,
  }));
}

/** The key of the one item that is updated or deleted. */
export function buildKey(form: OperationFormData, table: OperationTable, problems: string[]) {
  return Object.fromEntries(
    keyFieldsOf(table).map(({ field, name, type }) => [name, typedKeyValue(type, form.key?.[field], problems, name)]),
  );
}

/** What the user typed, as a value of the attribute's type. Adds a problem when it is none. */
export function typedKeyValue(
  attributeType: string | undefined,
  rawText = '',
  problems: string[] = [],
  keyName = '',
): CodeData {
  const text = rawText.trim();
  switch (attributeType) {
    case 'N': {
      if (isNumberText(text)) return numberCode(text);
      problems.push(`Key "${keyName}" is of type Number but "${rawText}" is not a number.`);
      const literal = quoteForTarget('js', rawText);
      return new CodeValue(`Number(${literal})`, `Decimal(${literal})`);
    }
    case 'B': {
      const base64 = paddedBase64(text);
      if (base64 === undefined) {
        problems.push(`Key "${keyName}" is of type Binary and must be provided as base64.`);
      }
      return binaryCode(base64 ?? text);
    }
    default:
      return rawText;
  }
}

export function isNumberText(text: string): boolean {
  return KEY_NUMBER.test(text);
}

/** Python reads no base64 whose end is missing. */
function paddedBase64(text: string): string | undefined {
  const [, digits] = /^([A-Za-z0-9+/]*)={0,2}$/.exec(text.replace(/\s+/g, '')) ?? [];
  if (digits === undefined || digits.length % 4 === 1) return undefined;
  return digits.padEnd(Math.ceil(digits.length / 4) * 4, '=');
}

import { type Item, type LosslessValue, normalizeItem, toLosslessValue } from '../../../shared/values';
import { isRecord } from '../../../shared/values/isRecord';

/**
 * The rows of any list, each an object of its own: what is no object stands in a column "value", and what is no value of
 * DynamoDB as its text.
 */
export function toRows(list: readonly unknown[]): Item[] {
  return Array.from(list, element => {
    const members = isRecord(element) ? element : { value: element };
    try {
      return { ...normalizeItem(members) };
    } catch {
      return Object.fromEntries(Object.entries(members).map(([name, value]) => [name, toShownValue(value)]));
    }
  });
}

function toShownValue(value: unknown): LosslessValue {
  try {
    return toLosslessValue(value) ?? null;
  } catch {
    return describe(value);
  }
}

function describe(value: unknown): string {
  try {
    return (typeof value === 'object' && JSON.stringify(value)) || String(value);
  } catch {
    return Object.prototype.toString.call(value);
  }
}

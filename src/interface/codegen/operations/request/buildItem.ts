import { DynamoValueError, type Item, normalizeItem, parseLosslessJson } from '../../../../shared/values';
import { isRecord } from '../../../../shared/values/isRecord';
import { type CodeData, toCodeValue } from './CodeValue';
import { keyFieldsOf, typedKeyValue } from './keyValues';
import type { OperationFormData, OperationTable } from './OperationFormData';

/** The item to be written. What the user typed as its key wins over the JSON. */
export function buildItem({ item, key }: OperationFormData, table: OperationTable, problems: string[]) {
  const { attributes, problem } = readItem(item);
  if (problem) problems.push(problem);
  const members = new Map<string, CodeData>(
    Object.entries(attributes).map(([name, value]) => [name, toCodeValue(value)]),
  );
  for (const { field, name, type } of keyFieldsOf(table)) {
    const text = key?.[field];
    if (text) members.set(name, typedKeyValue(type, text, problems, name));
    else if (!members.has(name)) problems.push(`Item is missing key attribute "${name}".`);
    else if (members.get(name) === '') problems.push(`Key attribute "${name}" must not be empty.`);
  }
  return Object.fromEntries(members);
}

/** The attributes that the text describes; none, and the reason, when it describes no item. */
export function readItem(text = ''): { attributes: Item; problem?: string } {
  try {
    const json = text.trim() || '{}';
    const item = parseLosslessJson(json);
    if (!isRecord(item)) return { attributes: {}, problem: 'Item must be a JSON object.' };
    // What is too large for a double is too large for a table.
    normalizeItem(JSON.parse(json));
    return { attributes: normalizeItem(item) };
  } catch (failure) {
    const kind = failure instanceof DynamoValueError ? 'is invalid' : 'is not valid JSON';
    return { attributes: {}, problem: `Item ${kind}: ${(failure as Error).message}` };
  }
}

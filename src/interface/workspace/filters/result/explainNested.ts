/*
 * Explains an empty result where the filter met a map, list or set, or where the attribute's name
 * lies deeper in the items. explainNested reads the values at the filter's path, takes their type
 * from the first one and returns a text, with a changed copy of the row as remedy where an entry
 * fits. explainPlace returns only a remedy, which its caller spreads into a reason of its own.
 */
import { formatJsonPath } from '../../../../shared/text/documentPath';
import { attributeTypeOf, type Item, type ItemPath, isSetTag, type LosslessValue } from '../../../../shared/values';
import { flattenJsonPaths } from '../../paths/flattenJsonPaths';
import { TYPE_PLURALS } from '../../paths/heldTypes';
import { isSizeOperator, operatorTakesValue } from '../../query/operators';
import { attributePathOf } from '../../query/request/attributePath';
import type { FilterExpression } from '../../types';
import type { EmptyResultReason } from './explainEmptyResult';
import { valuesAt } from './valuesAt';

/** The rows show a map, a list or a set as one text, but no filter takes it for one. */
export function explainNested(
  row: FilterExpression,
  items: readonly Item[],
  rowsName: string,
): EmptyResultReason | undefined {
  const { attributeName, attributeValue, operator } = row;
  if (!operatorTakesValue(operator) || operator === 'Type Is' || isSizeOperator(operator)) return undefined;
  const path = attributePathOf(row);
  const values = valuesAt(row, items);
  const [first] = values;
  if (first === undefined) return undefined;
  // Only the first value decides the type. Later ones may differ, so entryWith and membersOf check
  // each value themselves.
  const type = attributeTypeOf(first);
  const start = `"${attributeName}" held ${TYPE_PLURALS[type]} wherever the ${rowsName} had it`;
  if (type === 'M') {
    // The first map with a fitting text gives the path. If "info" holds { a: { b: 'dark red' } }
    // and "red" is searched, entry is ['a', 'b'] and the remedy looks at info, a, b.
    const entry = values.map(value => entryWith(value, attributeValue)).find(found => found !== undefined);
    const name = formatJsonPath([...path, ...(entry ?? [])]);
    const ofEntry: FilterExpression = { ...row, attributeName: name, attributePathMode: 'Document path' };
    return {
      text: `${start}. A filter compares only a single entry of them.`,
      ...(entry && { remedy: { label: `Search ${name}`, row: ofEntry } }),
    };
  }
  // A list ['red', 'blue'] is not equal to "red", but has it as a member. Members are compared
  // strictly with the typed text, so only texts match, and the remedy can set the type to String.
  if (operator === '=' && values.some(value => membersOf(value).includes(attributeValue))) {
    return {
      text: `${start}, and "=" compares them as a whole.`,
      remedy: { label: 'Search for the entry', row: { ...row, operator: 'Contains', attributeType: 'String' } },
    };
  }
  const isNested = (entry: LosslessValue) => ['M', 'L'].includes(attributeTypeOf(entry));
  if (!values.some(value => membersOf(value).some(isNested))) return undefined;
  return { text: `${start}. A filter finds only whole entries of them, and nothing within.` };
}

/** Where maps have an attribute of the name, as far as the first items show. */
export function explainPlace(row: FilterExpression, items: readonly Item[]): Pick<EmptyResultReason, 'remedy'> {
  // For "city", the path ['address', 'city'] fits. ['city'] is too short, and ['stops', 0, 'city']
  // leads through a list position.
  const isMeant = (path: ItemPath) => path.length > 1 && path.at(-1) === row.attributeName && path.every(isName);
  for (const item of items) {
    const node = flattenJsonPaths(item).nodes.find(({ path }) => isMeant(path));
    if (!node) continue;
    const attributeName = formatJsonPath(node.path);
    return {
      remedy: { label: `Search ${attributeName}`, row: { ...row, attributeName, attributePathMode: 'Document path' } },
    };
  }
  return {};
}

const isName = (step: string | number) => typeof step === 'string';

/**
 * Anything but a list or a set has no members here, so callers need no check of the type.
 */
function membersOf(value: LosslessValue): readonly LosslessValue[] {
  if (Array.isArray(value)) return value;
  return isSetTag(value) ? value.$set : [];
}

/** Where a map has the text. */
function entryWith(map: LosslessValue, text: string): ItemPath | undefined {
  // The cast to Item below relies on this check.
  if (attributeTypeOf(map) !== 'M') return undefined;
  return flattenJsonPaths(map as Item).nodes.find(
    ({ path, value }) => typeof value === 'string' && value.includes(text) && path.every(isName),
  )?.path;
}

/*
 * Turns a list of condition entries into one DynamoDB condition string. Names and values go into
 * the shared `placeholders`, and the text refers to them. What is wrong with an entry is pushed
 * onto `problems` instead of thrown, so a half-filled form still gets an answer.
 */
import { type ExpressionPlaceholders, valueNameOf } from './ExpressionPlaceholders';
import type { ConditionEntry } from './OperationFormData';

const COMPARISONS = ['=', '<>', '<', '<=', '>', '>='];
const FUNCTIONS_OF_VALUES = ['attribute_type', 'begins_with', 'contains'];
const FUNCTIONS_OF_PATHS = ['attribute_exists', 'attribute_not_exists'];

/** The condition expression of a write; empty without conditions. */
export function writeConditions(
  conditions: readonly ConditionEntry[],
  placeholders: ExpressionPlaceholders,
  problems: string[],
): string {
  return conditions
    .map((condition, index) => {
      const text = writeCondition(condition, index, placeholders, problems);
      const isLast = index === conditions.length - 1;
      // An entry's operator links it to the one after it, so that of the last entry is ignored.
      return text && !isLast ? `${text} ${condition.nextExpressionOperator ?? 'AND'} ` : text;
    })
    .join('');
}

function writeCondition(
  { expression = '', attribute, value }: ConditionEntry,
  index: number,
  placeholders: ExpressionPlaceholders,
  problems: string[],
): string {
  if (!attribute) problems.push(`Condition #${index + 1} has no attribute.`);
  const path = placeholders.path(attribute);
  // Returns before any value is registered: DynamoDB rejects a request with a value that its
  // expressions don't use.
  if (FUNCTIONS_OF_PATHS.includes(expression)) return `${expression}(${path})`;
  const isFunction = FUNCTIONS_OF_VALUES.includes(expression);
  if (!isFunction && !COMPARISONS.includes(expression)) {
    problems.push(`Condition #${index + 1} has an unsupported operator.`);
    return '';
  }
  // A number that is still to be typed: compared with an empty text, most conditions would hold or fail for every item.
  if (value === undefined) problems.push(`Condition #${index + 1} has no value.`);
  // The index keeps two conditions on one attribute apart: `count` in the first entry becomes
  // `count_0`.
  const name = `${valueNameOf(attribute) || 'attr'}_${index}`;
  const placeholder = placeholders.value('cond', name, value ?? '');
  return isFunction ? `${expression}(${path}, ${placeholder})` : `${path} ${expression} ${placeholder}`;
}

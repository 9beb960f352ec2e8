/*
 * Describes the conditions that can be put to rows and tests rows against them. FILTER_OPERATORS
 * and SORT_KEY_OPERATORS say what may be chosen, newFilterExpression builds a condition, and
 * sortKeyCondition brings a query's sort key into the same form, so that rowMatchesFilter can
 * judge both alike. Comparison works on texts, and the attribute type of a condition plays no part
 * in it.
 */
import { randomId } from '../../utils/randomId';
import { cellText, compareTexts, valueText } from './cellText';
import { isNumericValue } from './numbers';
import { cellOf } from './rows';
import { renderKeyTemplate } from './templates';
import type {
  DesignerFilterAttributeType,
  DesignerFilterExpression,
  DesignerFilterOperator,
  DesignerRow,
} from './types';

const ORDER_OPERATORS = ['=', '!=', '>', '<', '>=', '<='] as const;
const EXISTENCE_OPERATORS = ['Exists', 'Not Exists'] as const;

/** What can be asked of an attribute, in the order of the choice. */
export const FILTER_OPERATORS: Readonly<Record<DesignerFilterAttributeType, readonly DesignerFilterOperator[]>> = {
  String: [...ORDER_OPERATORS, 'Contains', 'Not Contains', 'Begins With', ...EXISTENCE_OPERATORS],
  Number: [...EXISTENCE_OPERATORS, ...ORDER_OPERATORS],
  Binary: [...EXISTENCE_OPERATORS, ...ORDER_OPERATORS, 'Contains', 'Not Contains'],
  Boolean: [...EXISTENCE_OPERATORS, '=', '!='],
  Null: EXISTENCE_OPERATORS,
};

/**
 * Existence is not offered for a sort key, nor is a search inside the text.
 */
export const SORT_KEY_OPERATORS: readonly DesignerFilterOperator[] = [...ORDER_OPERATORS, 'Begins With'];

export function newFilterExpression(changes: Partial<DesignerFilterExpression> = {}): DesignerFilterExpression {
  // The given changes are spread last, so they win over each default, the random id included.
  return {
    id: randomId(4),
    attributeName: '',
    attributeValue: '',
    attributeType: 'String',
    operator: '=',
    logicalEvaluation: 'AND',
    createdAt: Date.now(),
    ...changes,
  };
}

/** What a query asks of the sort key, in the form of its other conditions. */
export function sortKeyCondition(
  sortKey: string,
  { skOperator, skValue }: { skOperator: DesignerFilterOperator; skValue: string },
): DesignerFilterExpression {
  return newFilterExpression({
    id: 'sortkey',
    attributeName: sortKey,
    attributeValue: skValue,
    operator: skOperator,
  });
}

/** Orders numbers by size and everything else as text. */
function compareFilterValues(a: string, b: string): number {
  // Both sides must be numeric: "10" against "9" gives 1, but "10" against "9a" is compared as
  // text. An empty text is not numeric.
  return isNumericValue(a) && isNumericValue(b) ? Number(a) - Number(b) : compareTexts(a, b);
}

export function rowMatchesAllFilters(row: DesignerRow, expressions: readonly DesignerFilterExpression[]): boolean {
  // An empty list of conditions lets every row through.
  return expressions.every(expression => rowMatchesFilter(row, expression));
}

export function rowMatchesFilter(row: DesignerRow, expression: DesignerFilterExpression): boolean {
  const cell = cellOf(row, expression.attributeName);
  const wanted = valueText(expression.attributeValue);
  // A templated cell is rendered from the row as it is now, so the test does not depend on the
  // value stored in the cell.
  const text = cell?.template ? renderKeyTemplate(cell.template, row).renderedValue : cellText(cell);
  switch (expression.operator) {
    case '=':
      // An equality that has no value yet filters nothing out.
      return wanted === '' || text === wanted;
    case '!=':
      return text !== wanted;
    case '>':
      return compareFilterValues(text, wanted) > 0;
    case '>=':
      return compareFilterValues(text, wanted) >= 0;
    case '<':
      return compareFilterValues(text, wanted) < 0;
    case '<=':
      return compareFilterValues(text, wanted) <= 0;
    case 'Begins With':
      // An empty value matches every row here too, as every text starts with it.
      return text.startsWith(wanted);
    case 'Contains':
      return text.includes(wanted);
    case 'Not Contains':
      return !text.includes(wanted);
    case 'Exists':
      // Existence depends on the cell and not on its text, so an attribute with an empty value
      // exists.
      return cell !== undefined;
    case 'Not Exists':
      return cell === undefined;
    default:
      // An operator that is not known here matches no row.
      return false;
  }
}

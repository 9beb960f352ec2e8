/*
 * Describes the sample data of each attribute outside the key by one word in a list. The cells of
 * all rows are pooled by attribute name, and a format is chosen only if every cell of that name
 * agrees with it.
 */
import { groupBy } from '../../groupBy';
import { cellsOf, type DesignerAttributeValue, type DesignerRow, normalizeAttributeType } from '../../model';

const ISO_DATE = /^\d{4}-\d{2}-\d{2}(?:[T ]\d{2}:\d{2}(?::\d{2}(?:\.\d+)?)?(?:Z|[+-]\d{2}:?\d{2})?)?$/;

/** What kind of sample data each attribute holds beside those of the key. */
export function sampleDataFormats(
  rows: readonly DesignerRow[],
  keyNames: ReadonlySet<string | undefined>,
): Record<string, string[]> {
  const cells = rows.flatMap(cellsOf).filter(([name]) => !keyNames.has(name));
  return Object.fromEntries(
    [...groupBy(cells, ([name]) => name)].map(([name, own]) => [name, [formatOf(own.map(([, cell]) => cell))]]),
  );
}

function formatOf(cells: readonly DesignerAttributeValue[]): string {
  const types = new Set(cells.map(({ type }) => normalizeAttributeType(type)));
  if (types.size > 1) return 'dataTypes';
  const values = cells.map(({ value }) => value);
  if (types.has('number')) {
    // A value that is no number counts as whole, so "1" and "x" give "Int", while "1" and "2.5"
    // give "Float".
    const isWhole = (number: number) => Number.isNaN(number) || Number.isInteger(number);
    return values.map(Number).every(isWhole) ? 'Int' : 'Float';
  }
  const areDates = types.has('string') && values.every(value => typeof value === 'string' && ISO_DATE.test(value));
  return areDates ? 'date' : 'dataTypes';
}

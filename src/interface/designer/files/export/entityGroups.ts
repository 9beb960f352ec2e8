import { groupBy } from '../../groupBy';
import { cellOf, type DesignerRow } from '../../model';

/** The rows of each entity type, which must be text. All other rows belong to none. */
export function groupByEntityType(
  rows: readonly DesignerRow[],
  entityTypeAttributeName: string,
): ReadonlyMap<string, readonly DesignerRow[]> {
  const groups = groupBy(rows, row => {
    const entityType = cellOf(row, entityTypeAttributeName)?.value;
    return typeof entityType === 'string' ? entityType : '';
  });
  groups.delete('');
  return groups;
}

/** The template that the first of the rows has for the attribute. */
export function templateOf(rows: readonly DesignerRow[], attribute: string): string | undefined {
  for (const row of rows) {
    const template = cellOf(row, attribute)?.template;
    if (template) return template;
  }
  return undefined;
}

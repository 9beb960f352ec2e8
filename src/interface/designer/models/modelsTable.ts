import { groupBy } from '../groupBy';
import { cellOf, cellsOf, type DesignerModel, type DesignerRow, entityTypeOf } from '../model';

/** A line of the models view: an item, or the heading of an entity type. */
export type ModelsLine =
  | { readonly kind: 'item'; readonly row: DesignerRow }
  | { readonly kind: 'group'; readonly type: string; readonly count: number; readonly isOpen: boolean };

/** The attributes of all entity types, as the first item of each has them. */
export function entityAttributeNames({ data, entityTypeAttributeName, excludedColumns }: DesignerModel): string[] {
  const names = new Set<string>();
  const types = new Set<string>();
  for (const row of data) {
    const type = entityTypeOf(row, entityTypeAttributeName);
    if (type === undefined || types.has(type)) continue;
    types.add(type);
    for (const [name] of cellsOf(row)) names.add(name);
  }
  names.delete(entityTypeAttributeName);
  return [...names].filter(name => !excludedColumns.includes(name));
}

/** The items below their entity types. An item without the attribute has no place among them. */
export function groupedLines(
  rows: readonly DesignerRow[],
  entityTypeAttributeName: string,
  openTypes: ReadonlySet<string>,
): ModelsLine[] {
  const typed = rows.filter(row => cellOf(row, entityTypeAttributeName) !== undefined);
  const groups = groupBy(typed, row => entityTypeOf(row, entityTypeAttributeName) ?? '');
  return [...groups].flatMap(([type, items]) => {
    const isOpen = openTypes.has(type);
    const heading: ModelsLine = { kind: 'group', type, count: items.length, isOpen };
    return [heading, ...(isOpen ? itemLines(items) : [])];
  });
}

export function itemLines(rows: readonly DesignerRow[]): ModelsLine[] {
  return rows.map(row => ({ kind: 'item', row }));
}

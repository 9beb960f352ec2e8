import { groupBy } from '../groupBy';
import { cellOf, type DesignerModel, type DesignerRow, entityModels, entityTypeOf } from '../model';

/** A line of the models view: an item, or the heading of an entity type. */
export type ModelsLine =
  | { readonly kind: 'item'; readonly row: DesignerRow }
  | { readonly kind: 'group'; readonly type: string; readonly count: number; readonly isOpen: boolean };

/** The attributes of all entity types, as the first item of each has them. */
export function entityAttributeNames(model: DesignerModel): string[] {
  const entities = entityModels(model).filter(({ type }) => type !== '');
  const names = new Set(entities.flatMap(({ attributes }) => Object.keys(attributes)));
  const hidden = [model.entityTypeAttributeName, ...model.excludedColumns];
  return [...names].filter(name => !hidden.includes(name));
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

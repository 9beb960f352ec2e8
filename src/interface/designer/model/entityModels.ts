import { cellText } from './cellText';
import { cellOf, cellsOf, UNFILLED } from './rows';
import type { DesignerModel, DesignerRow, EntityModel } from './types';

/** The entity types of a model. The first item of each defines its attributes. */
export function entityModels({ data, entityTypeAttributeName }: DesignerModel): EntityModel[] {
  const models = new Map<string, EntityModel>();
  for (const row of data) {
    const cell = cellOf(row, entityTypeAttributeName);
    const entityType = cellText(cell);
    if (!cell || models.has(entityType)) continue;
    const attributes = cellsOf(row).map(([name, { type, template }]) => [name, { type, default: UNFILLED, template }]);
    models.set(entityType, { type: entityType, attributes: Object.fromEntries(attributes) });
  }
  return [...models.values()];
}

/** The type of thing that the row is; nothing when nobody has said so. */
export function entityTypeOf(row: DesignerRow, entityTypeAttributeName: string): string | undefined {
  return cellText(cellOf(row, entityTypeAttributeName)) || undefined;
}

import { entityTypeOf } from '../entityModels';
import { cellOf, unfilledCell } from '../rows';
import type { DesignerModel, DesignerRow } from '../types';
import { changeRows } from './changeRows';

export function excludeColumn(model: DesignerModel, attribute: string): DesignerModel {
  return model.excludedColumns.includes(attribute)
    ? model
    : setExcludedColumns(model, [...model.excludedColumns, attribute]);
}

export function setExcludedColumns(model: DesignerModel, attributes: readonly string[]): DesignerModel {
  return { ...model, excludedColumns: attributes };
}

/** Without an entity type it goes from the rows that have none. */
export function removeAttribute(model: DesignerModel, attribute: string, entityType?: string): DesignerModel {
  return changeRows(model, row => {
    const isMeant = entityTypeOf(row, model.entityTypeAttributeName) === (entityType || undefined);
    return isMeant && cellOf(row, attribute) ? withoutCell(row, attribute) : row;
  });
}

export function removeAttributeFromAllItems(model: DesignerModel, attribute: string): DesignerModel {
  return changeRows(model, row => (cellOf(row, attribute) ? withoutCell(row, attribute) : row));
}

function withoutCell(row: DesignerRow, attribute: string): DesignerRow {
  const { [attribute]: removed, ...rest } = row;
  return rest as DesignerRow;
}

/** Gives the attribute to every row that lacks it. */
export function addAttribute(model: DesignerModel, attribute: string, type: string): DesignerModel {
  const name = attribute.trim();
  if (name === '') return model;
  return changeRows(model, row => (cellOf(row, name) ? row : { ...row, [name]: { type, value: '' } }));
}

/** Gives the attribute to every item of one entity type. What one of them holds there already stays. */
export function addAttributeToEntityType(model: DesignerModel, attribute: string, entityType: string): DesignerModel {
  return changeRows(model, row => {
    const isMeant = entityTypeOf(row, model.entityTypeAttributeName) === entityType;
    return isMeant && !cellOf(row, attribute) ? { ...row, [attribute]: unfilledCell() } : row;
  });
}

/** Lets the attribute follow the template in every item of one entity type. */
export function setTemplateOfEntityType(
  model: DesignerModel,
  { attribute, entityType, template }: { attribute: string; entityType: string; template: string },
): DesignerModel {
  return changeRows(model, row => {
    const isMeant = entityTypeOf(row, model.entityTypeAttributeName) === entityType;
    const cell = cellOf(row, attribute);
    if (!isMeant || cell?.template === template) return row;
    return { ...row, [attribute]: { ...cell, type: 'string', template } };
  });
}

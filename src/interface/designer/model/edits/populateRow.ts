import { attributeTypeInfo, defaultAttributeValue } from '../attributeTypes';
import { cellText, sortRowsBy, valueText } from '../cellText';
import { coerceAttributeValue } from '../coerceAttributeValue';
import { cellOf, newRow } from '../rows';
import type { DesignerAttributeValue, DesignerModel, EntityAttribute, EntityModel } from '../types';
import { changeRows } from './changeRows';
import { selectedIndexOf } from './indexes';

/** Makes the row an item of the entity type. It keeps its partition, and its values of what such an item has. */
export function populateRow(model: DesignerModel, rowId: string, entity: EntityModel): DesignerModel {
  const { hash } = selectedIndexOf(model);
  const populated = changeRows(model, row => {
    if (row.__id !== rowId) return row;
    const partition = cellOf(row, hash);
    const attributes = Object.entries(entity.attributes).filter(([name]) => name !== hash);
    return newRow({
      ...(partition && { [hash]: partition }),
      ...Object.fromEntries(attributes.map(([name, attribute]) => [name, populatedCell(cellOf(row, name), attribute)])),
      [model.entityTypeAttributeName]: { type: 'string', value: entity.type },
    });
  });
  return populated === model ? model : { ...populated, data: sortRowsBy(populated.data, hash) };
}

/** The cell that an attribute of an entity type has in an item which may hold a value already. */
export function populatedCell(
  current: DesignerAttributeValue | undefined,
  { type, template, default: unfilled }: EntityAttribute,
): DesignerAttributeValue {
  if (template) return { type: 'string', template, value: current?.value };
  if (current?.value === undefined || current.value === null) {
    const info = attributeTypeInfo(type);
    // The mark is no base64.
    const isMarked = info.editor === 'text' && info.type !== 'binary';
    return { type, value: isMarked ? unfilled : defaultAttributeValue(type) };
  }
  const { value, error } = coerceAttributeValue(type, current.value);
  const isSame = error === undefined && valueText(value) === cellText(current);
  return isSame ? { type, value } : current;
}

import { attributeTypeInfo, defaultAttributeValue } from '../attributeTypes';
import { cellText, sortRowsBy, valueText } from '../cellText';
import { coerceAttributeValue } from '../coerceAttributeValue';
import { cellOf, newRow } from '../rows';
import type { Cells, DesignerAttributeValue, DesignerModel, DesignerRow, EntityAttribute, EntityModel } from '../types';
import { changeRows } from './changeRows';
import { selectedIndexOf } from './indexes';

/** Makes the row an item of the entity type. It keeps its partition, and its values of what such an item has. */
export function populateRow(model: DesignerModel, rowId: string, entity: EntityModel): DesignerModel {
  const { hash } = selectedIndexOf(model);
  const populated = changeRows(model, row => {
    if (row.__id !== rowId) return row;
    const partition = cellOf(row, hash);
    return newRow({ ...(partition && { [hash]: partition }), ...cellsOfEntity(model, entity, row) });
  });
  return populated === model ? model : { ...populated, data: sortRowsBy(populated.data, hash) };
}

/** What an item of the entity type has beside its partition. The row may hold some of it already. */
export function cellsOfEntity(model: DesignerModel, { type, attributes }: EntityModel, row?: DesignerRow): Cells {
  const { hash } = selectedIndexOf(model);
  const others = Object.entries(attributes).filter(([name]) => name !== hash);
  return {
    ...Object.fromEntries(
      others.map(([name, attribute]) => [name, populatedCell(row && cellOf(row, name), attribute)]),
    ),
    [model.entityTypeAttributeName]: { type: 'string', value: type },
  };
}

function populatedCell(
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

import {
  coerceAttributeValue,
  type DesignerAttributeType,
  type DesignerAttributeValue,
  defaultAttributeValue,
  normalizeAttributeType,
} from '../model';

/** The cell as one of another type, with its value where that can be one; the same cell when it has the type. */
export function withType(cell: DesignerAttributeValue, type: DesignerAttributeType): DesignerAttributeValue {
  if (normalizeAttributeType(cell.type) === type && !cell.template) return cell;
  if (type === 'boolean' || type === 'null') return { type, value: defaultAttributeValue(type) };
  const { value, error } = coerceAttributeValue(type, cell.value);
  return { type, value: error === undefined && value !== undefined ? value : defaultAttributeValue(type) };
}

import type { DesignerAttributeValue } from '../model';

/** An emptied cell keeps its type and nothing else. */
export function hasContent(cell: DesignerAttributeValue | undefined): cell is DesignerAttributeValue {
  return cell !== undefined && (Boolean(cell.template) || cell.value !== undefined);
}

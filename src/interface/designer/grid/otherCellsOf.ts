import { hasContent } from '../cells/hasContent';
import { cellsOf, type DesignerAttributeValue, type DesignerRow } from '../model';

/** Those of the given attributes that the item has. */
export function otherCellsOf(
  row: DesignerRow,
  attributes: ReadonlySet<string>,
): [attribute: string, cell: DesignerAttributeValue][] {
  return cellsOf(row).filter(([name, cell]) => attributes.has(name) && hasContent(cell));
}

import { cellsOf, type DesignerRow, templateParts } from '../model';

/** Rows never change in place, so one answer holds as long as the row does. */
const namesByRow = new WeakMap<DesignerRow, ReadonlySet<string>>();

/** Whether a template of the same item takes the attribute's value. */
export function isNamedInTemplate(row: DesignerRow, attribute: string): boolean {
  let names = namesByRow.get(row);
  if (!names) {
    names = new Set(cellsOf(row).flatMap(([, { template }]) => templateParts(template).map(part => part.slice(2, -1))));
    namesByRow.set(row, names);
  }
  return names.has(attribute);
}

import {
  type Cells,
  cellsOf,
  cellText,
  type DesignerAttributeValue,
  type DesignerRow,
  isCellExportable,
  isInternalName,
} from '../model';
import { type FileRecord, textAt } from './import/looseValues';

/** A cell without a value, which an item cannot hold. */
export interface UnfilledCell {
  Row: number;
  /** Where it stands among the attributes of its row. */
  Position: number;
  Attribute: string;
  Type: string;
  Value?: unknown;
}

export function unfilledCells(rows: readonly DesignerRow[]): UnfilledCell[] {
  return rows.flatMap((row, Row) =>
    cellsOf(row).flatMap(([Attribute, cell], Position) => {
      const { type: Type, value: Value, template } = cell;
      const isUnfilled = !template && (Value === undefined || !isCellExportable(cell));
      return isUnfilled ? [{ Row, Position, Attribute, Type, Value }] : [];
    }),
  );
}

/** Puts the unfilled cells of a row back in their places. Somebody may have filled them in the file since. */
export function withUnfilledCells(cells: Cells, unfilled: readonly FileRecord[]): Cells {
  const entries = Object.entries(cells);
  for (const source of unfilled) {
    const name = textAt(source, 'Attribute');
    const type = textAt(source, 'Type');
    const own = name === undefined ? undefined : cells[name];
    if (!name || !type || isInternalName(name) || cellText(own) !== '') continue;
    const cell: DesignerAttributeValue = { type, ...(source.Value !== undefined && { value: source.Value }) };
    const place = own ? entries.findIndex(([other]) => other === name) : Number(source.Position);
    entries.splice(place, own ? 1 : 0, [name, cell]);
  }
  return Object.fromEntries(entries);
}

import { isRecord } from '../../../shared/values/isRecord';
import type { Cells, DesignerAttributeValue, DesignerModel, DesignerRow } from './types';

/** What a cell holds that nobody has filled in. */
export const UNFILLED = '~new~';

/** Members of a row that are no attributes. The last two stand on rows that were made for the screen. */
const INTERNAL_NAMES: ReadonlySet<string> = new Set(['__id', '__highlighted', '__highlightedPk']);

export function isInternalName(name: string): boolean {
  return INTERNAL_NAMES.has(name);
}

/** For a user who wants such an attribute. */
export function internalNameText(name: string): string {
  return `The designer itself needs the name "${name}".`;
}

export function cellOf(row: DesignerRow, attribute: string): DesignerAttributeValue | undefined {
  const cell = Object.hasOwn(row, attribute) && !isInternalName(attribute) ? row[attribute] : undefined;
  return isRecord(cell) ? (cell as unknown as DesignerAttributeValue) : undefined;
}

/** The attributes of a row in their order. */
export function cellsOf(row: DesignerRow): [attribute: string, cell: DesignerAttributeValue][] {
  return Object.entries(row).filter(
    (member): member is [string, DesignerAttributeValue] => !isInternalName(member[0]) && isRecord(member[1]),
  );
}

/** Every attribute of the rows, in the order in which they first appear. */
export function attributeNamesOf(rows: readonly DesignerRow[]): string[] {
  const names = new Set<string>();
  for (const row of rows) for (const name in row) if (!isInternalName(name)) names.add(name);
  return [...names];
}

export function newRow(cells: Cells): DesignerRow {
  return { ...cells, __id: crypto.randomUUID() };
}

export function unfilledCell(): DesignerAttributeValue {
  return { type: 'string', value: UNFILLED };
}

/** Rows that lack an id get one; all others stay the same. */
export function ensureRowIds(model: DesignerModel): DesignerModel {
  if (!Array.isArray(model.data)) return { ...model, data: [] };
  const ids = new Set<string>();
  const data = model.data.map(row => {
    const isKept = typeof row.__id === 'string' && !ids.has(row.__id);
    const named = isKept ? row : { ...row, __id: crypto.randomUUID() };
    ids.add(named.__id);
    return named;
  });
  return data.every((row, index) => row === model.data[index]) ? model : { ...model, data };
}

export function withoutHighlight(row: DesignerRow): DesignerRow {
  const { __highlighted, __highlightedPk, ...rest } = row;
  return rest as DesignerRow;
}

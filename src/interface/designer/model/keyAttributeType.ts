import { attributeCodeOfType } from './attributeTypes';
import { cellOf } from './rows';
import type { DesignerModel } from './types';

/** The type that a key attribute gets in the table: that of its plain values when they agree, else a string. */
export function keyAttributeType({ data }: DesignerModel, attribute: string): 'S' | 'N' | 'B' {
  const codes = new Set<string>();
  for (const row of data) {
    const cell = cellOf(row, attribute);
    if (cell && !cell.template) codes.add(attributeCodeOfType(cell.type));
  }
  const [code] = codes;
  return codes.size === 1 && (code === 'N' || code === 'B') ? code : 'S';
}

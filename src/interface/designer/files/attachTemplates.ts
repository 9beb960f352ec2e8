import { cellsOf, cellText, type DesignerAttributeValue, type DesignerRow, isKeyTemplate, renderCell } from '../model';
import { recordAt } from './import/looseValues';

/** Says which template an attribute of a row should have. */
export type TemplateChoice = (attribute: string) => unknown;

/** Gives the cells of a row their templates, but only where that leaves their texts as they are. */
export function attachTemplates(row: DesignerRow, choose: TemplateChoice): DesignerRow {
  const templated = cellsOf(row).flatMap(([name, cell]): [string, DesignerAttributeValue][] => {
    const template = choose(name);
    const isFitting =
      cell.type === 'string' && isKeyTemplate(template) && renderCell(row, name, template) === cellText(cell);
    return isFitting ? [[name, { ...cell, template }]] : [];
  });
  return templated.length > 0 ? { ...row, ...Object.fromEntries(templated) } : row;
}

/** The templates that a file's schema has for the items of an entity type. */
export function schemaTemplates(models: unknown, entityType: unknown): TemplateChoice {
  const fields = typeof entityType === 'string' ? recordAt(models, entityType) : {};
  return attribute => recordAt(fields, attribute).value;
}

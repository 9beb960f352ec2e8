/*
 * Collects what the exported items and schema alone would not give back: hidden columns, unfilled
 * cells and templates that differ from those of the entity type. To find the latter, it reads each
 * exported item as an import would and compares the result with the row.
 */
import { cellOf, cellsOf, type DesignerModel, type DynamoJsonItem, newRow, rowFromDynamoJson } from '../../model';
import { attachTemplates, schemaTemplates } from '../attachTemplates';
import type { ModelSchema, SheetDetails } from '../types';
import { unfilledCells } from '../unfilledCells';

/** What a reader of the rest would get wrong; nothing for most models. */
export function toSheetDetails(
  { data, excludedColumns }: DesignerModel,
  items: readonly DynamoJsonItem[],
  { models, params }: ModelSchema,
): SheetDetails | undefined {
  // Items and rows are matched by position, so both lists need the same order and length.
  const templates = data.flatMap((row, position) => {
    const plain = newRow(rowFromDynamoJson(items[position]!));
    const read = attachTemplates(plain, schemaTemplates(models, cellOf(plain, params.typeField)?.value));
    return cellsOf(read).flatMap(([name, cell]) => {
      // An empty template is recorded too: it says that this row has none where the schema would
      // attach one.
      const template = cellOf(row, name)?.template || '';
      return template === (cell.template ?? '') ? [] : [{ Row: position, Attribute: name, Template: template }];
    });
  });
  const unfilled = unfilledCells(data);
  const details: SheetDetails = {
    ...(excludedColumns.length > 0 && { HiddenAttributes: excludedColumns }),
    ...(templates.length > 0 && { Templates: templates }),
    ...(unfilled.length > 0 && { UnfilledCells: unfilled }),
  };
  return Object.keys(details).length > 0 ? details : undefined;
}

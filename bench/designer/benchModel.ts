/*
 * Builds a designer model of any number of rows: the settings come from the program's own
 * createDesignerModel, and its data is replaced by generated rows.
 */
import { createDesignerModel, type DesignerModel, type DesignerRow } from '../../src/interface/designer/model';

/**
 * Counts pk, sk and type too, so 27 are generated: attribute0 to attribute26.
 */
const ATTRIBUTES = 30;
const ROWS_PER_PARTITION = 5;

/** A model of two entity types whose sort keys follow a template. */
export function benchModel(rowCount: number): DesignerModel {
  const model = createDesignerModel({
    modelName: `bench-${rowCount}`,
    partitionKey: 'pk',
    sortKey: 'sk',
    entityTypeAttributeName: 'type',
  });
  return { ...model, data: Array.from({ length: rowCount }, (_, position) => benchRow(position)) };
}

/**
 * Position 7 falls into partition 000001 and is an 'order'. Its attribute1 is the number 7; being
 * the position itself, it gives the sort key's template a different value in each row.
 */
function benchRow(position: number): DesignerRow {
  const partition = String(Math.floor(position / ROWS_PER_PARTITION)).padStart(6, '0');
  const attributes = Array.from({ length: ATTRIBUTES - 3 }, (_, column) => [
    `attribute${column}`,
    column % 4 === 1 ? { type: 'number', value: position * column } : { type: 'string', value: `Value ${position}` },
  ]);
  return {
    __id: crypto.randomUUID(),
    pk: { type: 'string', value: `CUSTOMER#${partition}` },
    sk: { type: 'string', template: 'ORDER#${attribute1}' },
    type: { type: 'string', value: position % 2 ? 'order' : 'customer' },
    ...Object.fromEntries(attributes),
  };
}

/*
 * Turns the items of an imported file into designer rows. Each item's cells are converted,
 * completed with those the file notes as unfilled, given an entity type if needed and then joined
 * with their templates; rendering waits until all rows are built. Templates and unfilled cells
 * refer to their row by its position among the items, so `items` must keep the file's order.
 */
import { isRecord } from '../../../../shared/values/isRecord';
import { groupBy } from '../../groupBy';
import {
  attributeValueFromDynamoJson,
  type Cells,
  cellOf,
  type DesignerAttributeValue,
  type DesignerRow,
  DYNAMO_TYPE_CODES,
  isInternalName,
  newRow,
  renderTemplatesInRows,
  typeCodeOf,
} from '../../model';
import { attachTemplates, schemaTemplates } from '../attachTemplates';
import { withUnfilledCells } from '../unfilledCells';
import type { EntityTypeAttribute, FileItem } from './fileItems';
import { type FileRecord, recordsAt } from './looseValues';

export interface ItemContext {
  entityType: EntityTypeAttribute;
  /** The schemas of the entity types. */
  models: unknown;
  /** What a file of the designer itself says beside its schema. */
  details: FileRecord;
}

export function rowsFromItems(
  items: readonly FileItem[],
  { entityType, models, details }: ItemContext,
  warnings: string[],
): readonly DesignerRow[] {
  const templates = templatesByRow(details);
  const unfilled = groupBy(recordsAt(details, 'UnfilledCells'), ({ Row }) => Row);
  const rows = items.map(({ attributes, facetName }, position) => {
    const cells = withUnfilledCells(cellsOfItem(attributes, warnings), unfilled.get(position) ?? []);
    // The facet name stands in for a missing entity type, but only if that attribute comes from
    // facets; a cell that is already there is left alone.
    const isNamed = !entityType.isFromFacets || !facetName || Object.hasOwn(cells, entityType.name);
    const row = newRow(isNamed ? cells : { ...cells, [entityType.name]: { type: 'string', value: facetName } });
    const ofSchema = schemaTemplates(models, cellOf(row, entityType.name)?.value);
    const own = templates.get(position);
    // What the file says for this very cell goes before the template of the entity type's schema.
    return attachTemplates(row, name => own?.get(name) ?? ofSchema(name));
  });
  return renderTemplatesInRows(rows);
}

function cellsOfItem(attributes: FileRecord, warnings: string[]): Cells {
  const cells = Object.entries(attributes).flatMap(([name, value]): [string, DesignerAttributeValue][] => {
    const code = typeCodeOf(value);
    // Values without a type code and internal names are left out without a warning.
    if (!isRecord(value) || code === undefined || isInternalName(name)) return [];
    if (DYNAMO_TYPE_CODES.has(code)) return [[name, attributeValueFromDynamoJson(value)]];
    warnings.push(`Attribute "${name}" was skipped: unsupported DynamoDB type "${code}".`);
    return [];
  });
  return Object.fromEntries(cells);
}

function templatesByRow(details: FileRecord): ReadonlyMap<unknown, ReadonlyMap<unknown, unknown>> {
  const rows = new Map<unknown, Map<unknown, unknown>>();
  for (const { Row, Attribute, Template } of recordsAt(details, 'Templates')) {
    // A later template for the same row and attribute replaces the earlier one.
    rows.set(Row, (rows.get(Row) ?? new Map()).set(Attribute, Template));
  }
  return rows;
}

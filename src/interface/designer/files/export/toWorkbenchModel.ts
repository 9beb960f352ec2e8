/*
 * Turns the designer's model into one file object holding the table, its access patterns and the
 * schema. Templates are rendered first, and the schema, the table and the sheet details are all
 * built from those same rows. The order is fixed by what each step needs: the table embeds the
 * schema, and the details compare the finished items with it. Access patterns do not come with the
 * model but are loaded by its name.
 */
import {
  type AccessPattern,
  attributeCodeOfType,
  cellsOf,
  cellToAttributeValue,
  type DesignerIndex,
  type DesignerModel,
  type DesignerRow,
  type DynamoJsonItem,
  isCellExportable,
  keyAttributeType,
  loadModelQueries,
  renderTemplatesInRows,
  toDynamoProjection,
} from '../../model';
import type {
  AttributeDefinition,
  FileAccessPattern,
  FileIndex,
  KeyAttributes,
  ModelSchema,
  TableModel,
  WorkbenchModel,
} from '../types';
import { toModelSchema } from './modelSchema';
import { sampleDataFormats } from './sampleDataFormats';
import { toSheetDetails } from './sheetDetails';
import { toTableFacets } from './tableFacets';

/** The model with its access patterns as a file, which other tools read too. */
export function toWorkbenchModel(model: DesignerModel): WorkbenchModel {
  const key = model.indexes[0];
  // The key of the table is the first index; without a partition key there is no table to
  // describe, so the export stops here.
  if (!key?.hash) throw new Error('The model must define a primary partition key.');
  // Taken once, so that the model and all of its patterns carry the same time.
  const now = new Date().toISOString();
  const rendered = { ...model, data: renderTemplatesInRows(model.data) };
  const patterns = loadModelQueries(model.modelName);
  const schema = toModelSchema(rendered, patterns);
  const table = toTableModel(rendered, key, schema);
  // The items must come from the rendered rows in their order, since the details pair the two
  // lists by position.
  const details = toSheetDetails(rendered, table.TableData, schema);
  return {
    ModelName: model.modelName,
    ModelMetadata: {
      Author: 'Sorvanta',
      DateCreated: model.createdAt || now,
      DateLastModified: now,
      Description: '',
      AWSService: 'Amazon DynamoDB',
      Version: '3.0',
    },
    DataModel: [table],
    AccessPatterns: patterns.map(pattern => toFilePattern(pattern, { model, key, now })),
    ModelSchema: schema,
    ...(details && { SheetDetails: details }),
  };
}

function toTableModel(model: DesignerModel, key: DesignerIndex, schema: ModelSchema): TableModel {
  const keyNames = new Set([key.hash, key.sort]);
  // Used for the whole table and, through the facets, for single groups of rows; both leave out
  // the same key names.
  const definitionsOf = (rows: readonly DesignerRow[]) => nonKeyAttributes(rows, keyNames);
  return {
    TableName: model.modelName,
    KeyAttributes: keyAttributesOf(model, key),
    NonKeyAttributes: definitionsOf(model.data),
    GlobalSecondaryIndexes: model.indexes.slice(1).map(index => toFileIndex(model, index)),
    TableFacets: toTableFacets(model.data, {
      key,
      entityTypeAttributeName: schema.params.typeField,
      itemOf: toItem,
      nonKeyNamesOf: rows => definitionsOf(rows).map(({ AttributeName }) => AttributeName),
    }),
    TableData: model.data.map(toItem),
    DataAccess: { MySql: {} },
    BillingMode: 'PAY_PER_REQUEST',
    SampleDataFormats: sampleDataFormats(model.data, keyNames),
    ModelSchema: schema,
  };
}

/**
 * Cells that cannot be exported are dropped from the item, but the row itself stays, even if
 * empty. That keeps item positions equal to row positions.
 */
function toItem(row: DesignerRow): DynamoJsonItem {
  const exported = cellsOf(row).filter(([, cell]) => isCellExportable(cell));
  return Object.fromEntries(exported.map(([name, cell]) => [name, cellToAttributeValue(cell)]));
}

/** With the type of the first cell that has the name. */
function nonKeyAttributes(
  rows: readonly DesignerRow[],
  keyNames: ReadonlySet<string | undefined>,
): AttributeDefinition[] {
  const codes = new Map<string, string>();
  for (const row of rows) {
    for (const [name, { type, template }] of cellsOf(row)) {
      // The first cell of a name settles its type, and later rows cannot change it. A templated
      // cell counts as text, whatever type it states.
      if (!keyNames.has(name) && !codes.has(name)) codes.set(name, template ? 'S' : attributeCodeOfType(type));
    }
  }
  return [...codes].map(([AttributeName, AttributeType]) => ({ AttributeName, AttributeType }));
}

/**
 * Serves the table and its secondary indexes alike. SortKey is missing, not undefined, when the
 * index has none.
 */
function keyAttributesOf(model: DesignerModel, { hash, sort }: DesignerIndex): KeyAttributes {
  const attribute = (name: string) => ({ AttributeName: name, AttributeType: keyAttributeType(model, name) });
  return { PartitionKey: attribute(hash), ...(sort && { SortKey: attribute(sort) }) };
}

function toFileIndex(model: DesignerModel, index: DesignerIndex): FileIndex {
  return {
    IndexName: index.name,
    KeyAttributes: keyAttributesOf(model, index),
    Projection: toDynamoProjection(index),
  };
}

/**
 * A pattern on the primary index gets no IndexName, because the table itself is meant then.
 */
function toFilePattern(
  { name, operation, description, currentIndex }: AccessPattern,
  { model, key, now }: { model: DesignerModel; key: DesignerIndex; now: string },
): FileAccessPattern {
  return {
    Name: name,
    Type: operation || 'Query',
    Description: description ?? '',
    TableName: model.modelName,
    ...(currentIndex && currentIndex !== key.name && { IndexName: currentIndex }),
    DateLastModified: now,
  };
}

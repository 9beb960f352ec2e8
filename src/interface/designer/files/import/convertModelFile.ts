/*
 * Takes parsed JSON from several kinds of files and returns a designer model, its access patterns
 * and a list of warnings. A CloudFormation template is first rewritten as a model file, after
 * which all sources take the same path: pick a table, read indexes, collect items, find the entity
 * type, build rows. The steps share one list of warnings, to which they add in that order. Nothing
 * is stored here.
 */
import { isRecord } from '../../../../shared/values/isRecord';
import { type AccessPattern, type DesignerModel, designerTime, sortRowsBy } from '../../model';
import { convertTemplate, templateTables } from './cloudFormation';
import { entityTypeAttributeOf, itemsOf } from './fileItems';
import { indexesFromModel } from './indexesFromModel';
import { type FileRecord, recordAt, textAt } from './looseValues';
import { readAccessPatterns } from './readAccessPatterns';
import { rowsFromItems } from './rowsFromItems';
import { mergeSchemaQueries } from './schemaQueries';
import { selectTable } from './selectTable';

export type ModelSource = 'workbench' | 'cloudformation' | 'sorvanta';

export interface ConvertedModel {
  state: DesignerModel;
  source: ModelSource;
  /** Missing when the file says nothing about access patterns. */
  patterns: readonly AccessPattern[] | undefined;
  warnings: string[];
}

/** Reads a model out of the files of several tools. Fails with a sentence when there is none in it. */
export function convertModelFile(input: unknown, tableName?: string): ConvertedModel {
  if (!isRecord(input)) throw new Error('The file does not contain a JSON object.');
  const warnings: string[] = [];
  const isTemplate = templateTables(input).length > 0;
  const file = isTemplate ? convertTemplate(input, warnings) : input;
  // A schema marks a file as written by the designer. This decides the reported source and whether
  // equal items stay separate rows.
  const isOwnFile = !isTemplate && Boolean(file.ModelSchema);
  const { table, schema, modelName } = selectTable(file, tableName, warnings);

  const indexes = indexesFromModel(table, schema);
  const key = indexes[0];
  // The first index is the table's key; the rows are sorted by its hash below, so the import
  // cannot go on without it.
  if (!key) throw new Error('The imported model does not define a primary partition key.');
  const items = itemsOf(table, isOwnFile);
  const entityType = entityTypeAttributeOf({ items, indexes, schema }, warnings);
  const details = recordAt(file, 'SheetDetails');
  const rows = rowsFromItems(items, { entityType, models: schema.models, details }, warnings);

  const context = { indexes, tableName: textAt(table, 'TableName'), warnings };
  // The patterns of the file are read first, and the queries of the schema are then merged into
  // them.
  const patterns = mergeSchemaQueries(readAccessPatterns(file, table, context), schema);
  const metadata = recordAt(file, 'ModelMetadata');
  const updatedAt = textAt(metadata, 'DateLastModified');
  return {
    state: {
      modelName,
      createdAt: textAt(metadata, 'DateCreated') ?? designerTime(),
      ...(updatedAt && { updatedAt }),
      entityTypeAttributeName: entityType.name,
      data: sortRowsBy(rows, key.hash),
      indexes,
      excludedColumns: hiddenAttributesOf(details),
    },
    source: isTemplate ? 'cloudformation' : isOwnFile ? 'sorvanta' : 'workbench',
    patterns: patterns.length > 0 || isRecord(schema.queries) ? patterns : undefined,
    warnings,
  };
}

/**
 * Entries that are not text are dropped, and anything but a list counts as no hidden attributes.
 */
function hiddenAttributesOf(details: FileRecord): readonly string[] {
  const names = details.HiddenAttributes;
  return Array.isArray(names) ? names.filter(name => typeof name === 'string') : [];
}

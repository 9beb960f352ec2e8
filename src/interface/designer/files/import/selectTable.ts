import { type FileRecord, recordAt, recordsAt, textAt } from './looseValues';

export interface SelectedTable {
  table: FileRecord;
  /** Empty when the file has one only for another table. */
  schema: FileRecord;
  modelName: string;
}

/** Without a name it is the first table of the file; a file may also hold nothing but a schema. */
export function selectTable(file: FileRecord, tableName: string | undefined, warnings: string[]): SelectedTable {
  const dataModel = recordsAt(file, 'DataModel');
  const tables = dataModel.flatMap(table => textAt(table, 'TableName') ?? []);
  const table =
    tableName === undefined ? (dataModel[0] ?? {}) : dataModel.find(({ TableName }) => TableName === tableName);
  if (!table) throw new Error(`The model does not contain a table named "${tableName}".`);

  const ownName = textAt(table, 'TableName');
  const fileName = textAt(file, 'ModelName');
  const selectedTable = ownName ?? fileName ?? 'model';
  const isOneOfMany = tables.length > 1;
  if (isOneOfMany && tableName === undefined) {
    warnings.push(
      `The model describes ${tables.length} tables (${tables.join(', ')}); "${selectedTable}" was imported. Import the file again to pick another table.`,
    );
  }
  const needsBothNames = isOneOfMany && ownName && fileName && ownName !== fileName;
  return {
    table,
    schema: isOneOfMany && table !== dataModel[0] ? {} : recordAt(file, 'ModelSchema'),
    modelName: needsBothNames ? `${fileName}-${ownName}` : (fileName ?? selectedTable),
  };
}

import type { ImportColumnType, ImportRequest } from '../../../../shared/protocol/transfer';
import type { AnalyzedFile } from '../AnalyzedFiles';
import type { ImportConversion } from '../rows/convertImportRow';
import type { TableKey } from '../rows/importKeys';

/** How the rows of the file become items of the table. */
export function importConversion(request: ImportRequest, file: AnalyzedFile, key: TableKey): ImportConversion {
  const { conversion, skipEmptyValues, keepEmptyStrings } = request;
  const isCsv = file.extension === '.csv';
  const types = new Map<string, ImportColumnType>();
  // A cell does not say whether 007 is a number, but the table says what its key is.
  if (isCsv) for (const name of key.names) if (key.types.get(name) === 'S') types.set(name, 'string');
  for (const { field, type } of conversion) types.set(field, type);
  return {
    types,
    isCsv,
    allowedFields: new Set(file.columns),
    jsonColumns: isCsv && file.jsonColumns ? new Set(file.jsonColumns) : undefined,
    skipEmptyValues,
    keepEmptyStrings: isCsv && keepEmptyStrings && !skipEmptyValues,
  };
}

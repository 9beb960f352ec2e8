import { useMemo, useState } from 'react';
import type { TableDescription } from '../../../shared/protocol/tables';
import type { ColumnConversion, ImportAnalysis, ImportColumnType } from '../../../shared/protocol/transfer';
import { keyTypesOf } from '../../../shared/text/keyMapping';
import { declaredColumnType, inferColumnType } from './inferImportColumnType';

export interface ImportColumns {
  /** Those that are imported, as far as the user leaves them in. */
  shown: readonly string[];
  types: readonly ImportColumnType[];
  setType: (name: string, type: ImportColumnType) => void;
  /** What has to be done with the columns. */
  conversion: ColumnConversion[];
}

/** The columns of the file with the types that they seem to have, or that the user chose. */
export function useImportColumns(
  analysis: ImportAnalysis | undefined,
  schema: TableDescription | undefined,
  skipEmptyValues: boolean,
): ImportColumns {
  const [chosen, setChosen] = useState<ReadonlyMap<string, ImportColumnType>>(new Map());
  return useMemo(() => {
    const { columns = [], emptyColumns = [], importableRecordsHead = [], attributeTypes = {} } = analysis ?? {};
    const isCsv = analysis?.extension === '.csv';
    const declared = new Map([...keyTypesOf(schema?.AttributeDefinitions ?? []), ...Object.entries(attributeTypes)]);
    const left = new Set(skipEmptyValues ? emptyColumns : []);
    const all = columns.map(name => {
      const fixed = left.has(name) ? 'exclude attribute' : (chosen.get(name) ?? declaredColumnType(declared.get(name)));
      return { name, fixed, type: fixed ?? inferColumnType(name, importableRecordsHead, isCsv) };
    });
    const shown = all.filter(({ name }) => !left.has(name));
    return {
      shown: shown.map(({ name }) => name),
      types: shown.map(({ type }) => type),
      setType: (name, type) => setChosen(before => new Map(before).set(name, type)),
      // Values in JSON have types of their own, and the rows of one table may well have different ones.
      conversion: all
        .filter(({ fixed }) => isCsv || fixed !== undefined)
        .map(({ name: field, type }) => ({ field, type })),
    };
  }, [analysis, schema, skipEmptyValues, chosen]);
}

import { useMemo, useState } from 'react';
import type { ColumnConversion, ImportAnalysis, ImportColumnType } from '../../../shared/protocol/transfer';
import type { ImportChoices } from './ImportOptions';
import { declaredColumnType, hasCodes, hasNumbers, inferColumnType } from './inferImportColumnType';

export interface ImportColumns {
  /** Those that are imported, as far as the user leaves them in. */
  shown: readonly string[];
  types: readonly ImportColumnType[];
  setType: (name: string, type: ImportColumnType) => void;
  /** Each value has the type that the file gives it, unless the user chose another for its column. */
  keepsTypes: boolean;
  /** What has to be done with the columns. */
  conversion: ColumnConversion[];
}

/** The columns of the file with the types that they seem to have, or that the user chose. */
export function useImportColumns(
  analysis: ImportAnalysis | undefined,
  { skipEmptyValues, keepEmptyStrings }: Pick<ImportChoices, 'skipEmptyValues' | 'keepEmptyStrings'>,
): ImportColumns {
  const [chosen, setChosen] = useState<ReadonlyMap<string, ImportColumnType>>(new Map());
  return useMemo(() => {
    const {
      columns = [],
      emptyColumns = [],
      importableRecordsHead = [],
      attributeTypes = {},
      textColumns = [],
      numberColumns = [],
    } = analysis ?? {};
    // An empty cell becomes a text only in a column of texts.
    const keepsTypes = analysis?.jsonColumns !== undefined && (skipEmptyValues || !keepEmptyStrings);
    const declared = new Map(Object.entries(attributeTypes));
    const left = new Set(skipEmptyValues ? emptyColumns : []);
    const all = columns.map(name => {
      const isText = hasCodes(name, importableRecordsHead) || textColumns.includes(name);
      const certain = declaredColumnType(declared.get(name)) ?? (isText && 'string');
      const fixed = left.has(name) ? 'exclude attribute' : chosen.get(name) || certain || undefined;
      // One "n/a" must not make texts of all the numbers beside it.
      const isNumber = numberColumns.includes(name) && hasNumbers(name, importableRecordsHead);
      const inferred = isNumber ? 'number' : inferColumnType(name, importableRecordsHead, analysis?.jsonColumns);
      return { name, fixed, type: fixed ?? inferred };
    });
    const shown = all.filter(({ name }) => !left.has(name));
    return {
      shown: shown.map(({ name }) => name),
      types: shown.map(({ type }) => type),
      setType: (name, type) => setChosen(before => new Map(before).set(name, type)),
      keepsTypes,
      // The rows of one table may well have values of different types under one name.
      conversion: all
        .filter(({ fixed }) => !keepsTypes || fixed !== undefined)
        .map(({ name: field, type }) => ({ field, type })),
    };
  }, [analysis, skipEmptyValues, keepEmptyStrings, chosen]);
}

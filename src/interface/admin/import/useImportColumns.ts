import { useMemo, useState } from 'react';
import type { ColumnConversion, ImportAnalysis, ImportColumnType } from '../../../shared/protocol/transfer';
import type { ImportChoices } from './ImportOptions';

const DECLARED_TYPES = { S: 'string', N: 'number', B: 'binary' } as const;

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
      certainColumns = [],
      attributeTypes = {},
      columnTypes = {},
    } = analysis ?? {};
    // An empty cell becomes a text only in a column of texts.
    const keepsTypes = analysis?.jsonColumns !== undefined && (skipEmptyValues || !keepEmptyStrings);
    const declared = new Map(Object.entries(attributeTypes));
    const left = new Set(skipEmptyValues ? emptyColumns : []);
    const all = columns.map(name => {
      const declaredType = declared.get(name);
      const found = certainColumns.includes(name) ? columnTypes[name] : undefined;
      const certain = declaredType ? DECLARED_TYPES[declaredType] : found;
      const fixed = left.has(name) ? 'exclude attribute' : (chosen.get(name) ?? certain);
      return { name, fixed, type: fixed ?? columnTypes[name] ?? 'string' };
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

import { useMemo, useState } from 'react';
import type { ColumnConversion, ImportAnalysis, ImportColumnType } from '../../../shared/protocol/transfer';
import type { ItemList } from '../../state/tabs';
import type { ImportChoices } from './ImportOptions';
import { declaredColumnType, hasCodes, hasTexts, inferColumnType } from './inferImportColumnType';

/** So many items of the table tell what it holds. */
const MAX_EXAMPLES = 200;
const NO_ITEMS: ItemList = [];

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
  /** Of the table, as far as they are loaded. */
  knownItems: ItemList = NO_ITEMS,
): ImportColumns {
  const [chosen, setChosen] = useState<ReadonlyMap<string, ImportColumnType>>(new Map());
  return useMemo(() => {
    const { columns = [], emptyColumns = [], importableRecordsHead = [], attributeTypes = {} } = analysis ?? {};
    // An empty cell becomes a text only in a column of texts.
    const keepsTypes = analysis?.jsonColumns !== undefined && (skipEmptyValues || !keepEmptyStrings);
    const declared = new Map(Object.entries(attributeTypes));
    const left = new Set(skipEmptyValues ? emptyColumns : []);
    // JSON tells itself what is a text.
    const examples = analysis?.extension === '.csv' ? knownItems.slice(0, MAX_EXAMPLES) : [];
    const all = columns.map(name => {
      const isText = hasCodes(name, importableRecordsHead) || hasTexts(name, examples);
      const certain = declaredColumnType(declared.get(name)) ?? (isText && 'string');
      const fixed = left.has(name) ? 'exclude attribute' : chosen.get(name) || certain || undefined;
      return { name, fixed, type: fixed ?? inferColumnType(name, importableRecordsHead, analysis?.jsonColumns) };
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
  }, [analysis, skipEmptyValues, keepEmptyStrings, knownItems, chosen]);
}

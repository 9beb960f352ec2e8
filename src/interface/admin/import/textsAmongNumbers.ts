import type { ImportColumnType } from '../../../shared/protocol/transfer';
import type { Item } from '../../../shared/values';
import { typesIn } from '../../workspace';

interface ImportedColumns {
  tablePath: string;
  names: readonly string[];
  types: readonly ImportColumnType[];
  /** The first rows of the file. */
  rows: readonly Item[];
}

/** Says which columns bring texts, such as numbers with a comma, where the table holds numbers. */
export function textsAmongNumbers({ tablePath, names, types, rows }: ImportedColumns): string[] {
  const typeAt = typesIn(tablePath);
  return names.flatMap((name, index) => {
    if (types[index] !== 'string' || typeAt([name]) !== 'N') return [];
    const text = rows.map(row => row[name]).find(value => typeof value === 'string' && value !== '');
    return text === undefined ? [] : `"${name}" holds numbers in the table, but the file has texts such as "${text}".`;
  });
}

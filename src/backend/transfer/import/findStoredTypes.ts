import { attributeTypeOf, type Item, keyOfItem, ownMember } from '../../../shared/values';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { withDeadline } from '../../tables/schema/withDeadline';
import { convertImportRow } from './rows/convertImportRow';
import { checkKeyAttributes, importItemKey, type TableKey } from './rows/importKeys';
import { COLUMN_TYPES_OF_ATTRIBUTES } from './rows/inferImportColumnType';

const MAX_KEYS = 25;
const MAX_OTHERS = 200;
const PATIENCE_MS = 3_000;

/** By attribute, the type of all its values. */
export type StoredTypes = ReadonlyMap<string, string>;

interface FileContent {
  columns: readonly string[];
  /** The first ones. */
  rows: readonly unknown[];
}

/**
 * The types of the columns that have one type wherever the table has them: a spreadsheet writes the postcode 20099 like a
 * number, and no other program's file has sets. What tells are the items that the first rows are about, and some others.
 */
export async function findStoredTypes(
  table: DynamoTable,
  key: TableKey,
  { columns, rows }: FileContent,
): Promise<StoredTypes> {
  if (columns.length === 0) return new Map();
  const { tableName: TableName } = table;
  const Keys = keysOf(rows, key);
  const reads = [
    readSome(async signal => (await table.scan({ TableName, Limit: MAX_OTHERS }, signal)).Items),
    readSome(async () => {
      if (Keys.length === 0) return [];
      return (await table.batchGet({ RequestItems: { [TableName]: { Keys } } })).Responses[TableName];
    }),
  ];
  const items = (await Promise.all(reads)).flat();
  return new Map(
    columns.flatMap(name => {
      const values = items.map(item => ownMember(item, name) ?? null).filter(value => value !== null);
      const [type, ...others] = new Set(values.map(attributeTypeOf));
      return type && others.length === 0 ? [[name, type]] : [];
    }),
  );
}

/** Gives nothing when it fails or takes long: whoever imports need not be allowed to read. */
async function readSome(read: (signal: AbortSignal) => Promise<Item[] | undefined>): Promise<Item[]> {
  const items = await withDeadline(PATIENCE_MS, 'Too slow', read).catch(() => undefined);
  return items ?? [];
}

function keysOf(rows: readonly unknown[], key: TableKey): Item[] {
  const types = new Map(key.names.map(name => [name, COLUMN_TYPES_OF_ATTRIBUTES[key.types.get(name) ?? 'S']!]));
  const keys = new Map<string, Item>();
  for (const row of rows.slice(0, MAX_KEYS)) {
    try {
      const item = convertImportRow(keyOfItem(row as Item, key.names), { types, isCsv: true });
      checkKeyAttributes(item, key);
      keys.set(importItemKey(item, key.names), item);
    } catch {
      // The import tells of such a row.
    }
  }
  return [...keys.values()];
}

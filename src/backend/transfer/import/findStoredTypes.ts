import type { ImportAnalysis, ImportColumnType } from '../../../shared/protocol/transfer';
import { attributeTypeOf, type Item, keyOfItem, type LosslessValue, ownMember } from '../../../shared/values';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { withDeadline } from '../../tables/schema/withDeadline';
import { convertImportRow } from './rows/convertImportRow';
import { checkKeyAttributes, importItemKey, type TableKey } from './rows/importKeys';

const MAX_KEYS = 25;
const MAX_OTHERS = 200;
const PATIENCE_MS = 3_000;

const KEY_TYPES = new Map<string | undefined, ImportColumnType>([
  ['S', 'string'],
  ['N', 'number'],
  ['B', 'binary'],
]);

type FileContent = Pick<ImportAnalysis, 'columns' | 'importableRecordsHead' | 'jsonColumns'>;

/**
 * The columns of a CSV file that hold nothing but texts, or nothing but numbers, wherever the table has them: a
 * spreadsheet writes the postcode 20099 like a number. What tells are the items that the first rows are about, and some
 * others.
 */
export async function findStoredTypes(
  table: DynamoTable,
  key: TableKey,
  { columns, importableRecordsHead: rows, jsonColumns }: FileContent,
): Promise<Pick<ImportAnalysis, 'textColumns' | 'numberColumns'>> {
  // Such a file has quotes around all texts, and so means its other digits as numbers.
  if (jsonColumns && rows.some(row => Object.values(row).some(isNeedlesslyQuoted))) return {};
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
  const columnsOf = (type: 'S' | 'N') =>
    columns.filter(name => {
      const values = items.map(item => ownMember(item, name) ?? null).filter(value => value !== null);
      return values.length > 0 && values.every(value => attributeTypeOf(value) === type);
    });
  return { textColumns: columnsOf('S'), numberColumns: columnsOf('N') };
}

/** For cells of a file in which no text is without quotes. */
function isNeedlesslyQuoted(cell: LosslessValue): boolean {
  return typeof cell === 'string' && !/[",\r\n]/.test(cell);
}

/** Gives nothing when it fails or takes long: whoever imports need not be allowed to read. */
async function readSome(read: (signal: AbortSignal) => Promise<Item[] | undefined>): Promise<Item[]> {
  const items = await withDeadline(PATIENCE_MS, 'Too slow', read).catch(() => undefined);
  return items ?? [];
}

function keysOf(rows: readonly Item[], key: TableKey): Item[] {
  const types = new Map(key.names.map(name => [name, KEY_TYPES.get(key.types.get(name)) ?? 'string']));
  const keys = new Map<string, Item>();
  for (const row of rows.slice(0, MAX_KEYS)) {
    try {
      const item = convertImportRow(keyOfItem(row, key.names), { types, isCsv: true });
      checkKeyAttributes(item, key);
      keys.set(importItemKey(item, key.names), item);
    } catch {
      // The import tells of such a row.
    }
  }
  return [...keys.values()];
}

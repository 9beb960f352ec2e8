/*
 * Works out the indexes of a table from two descriptions in the same file: the schema's `indexes`
 * record and the table's own `KeyAttributes` and `GlobalSecondaryIndexes`. The table's secondary
 * indexes are first put into a map by name, which both ways share. The schema is tried first, and
 * the table's description serves only when the schema yields nothing. Either way the first index
 * is the selected one, and the result may be empty.
 */
import { isRecord } from '../../../../shared/values/isRecord';
import { type DesignerIndex, isProjection } from '../../model';
import { type FileRecord, recordAt, recordsAt, textAt } from './looseValues';

const KEY_OF_TABLE = 'primary';

/** The indexes of a table, that of its own key first. The schema of the file knows them best. */
export function indexesFromModel(table: FileRecord, schema: FileRecord): readonly DesignerIndex[] {
  const secondary = new Map(
    recordsAt(table, 'GlobalSecondaryIndexes').flatMap(index => {
      const name = textAt(index, 'IndexName');
      return name ? [[name, index] as const] : [];
    }),
  );
  const indexes = indexesOfSchema(secondary, schema);
  return indexes.length > 0 ? indexes : indexesOfTable(secondary, table);
}

function indexesOfSchema(secondary: ReadonlyMap<string, FileRecord>, schema: FileRecord): readonly DesignerIndex[] {
  const members = Object.entries(recordAt(schema, 'indexes')).filter(
    (member): member is [string, FileRecord] => isRecord(member[1]) && textAt(member[1], 'hash') !== undefined,
  );
  // The order in a file says little: JSON moves names such as "2024" to the front.
  const order = [...secondary.keys()];
  // The key called "primary" ranks 0, a member the table does not list ranks 1, and the listed
  // ones follow from 2 in the table's order. With "byKind" and "2024" listed there, the members
  // "2024", "primary", "byKind" rank 3, 0, 2 and come out as "primary", "byKind", "2024".
  const rank = ([name]: [string, unknown]) =>
    secondary.has(name) ? 2 + order.indexOf(name) : Number(name !== KEY_OF_TABLE);
  return members
    .toSorted((a, b) => rank(a) - rank(b))
    .map(([name, index], position) => {
      const declared = secondary.get(name);
      // The first place alone does not make it the table's key: under another name and with a
      // projection it counts as a secondary index and keeps that projection.
      const isKeyOfTable = position === 0 && (name === KEY_OF_TABLE || index.projection === undefined);
      const projection = declared ? recordAt(declared, 'Projection') : { ProjectionType: index.projection };
      return {
        name,
        hash: textAt(index, 'hash')!,
        ...sortOf(textAt(index, 'sort')),
        isSelected: position === 0,
        ...(!isKeyOfTable && projectionOf(projection)),
      };
    });
}

function indexesOfTable(secondary: ReadonlyMap<string, FileRecord>, table: FileRecord): readonly DesignerIndex[] {
  const key = keyOf(table);
  // Without a partition key there is no table key, so the secondary indexes are dropped as well.
  if (!key) return [];
  // A secondary index may have that name, and needs it when the model becomes a table.
  const name = secondary.has(KEY_OF_TABLE) ? 'table' : KEY_OF_TABLE;
  return [
    { name, ...key, isSelected: true },
    ...[...secondary].flatMap(([name, index]) => {
      const ownKey = keyOf(index);
      return ownKey ? [{ name, ...ownKey, isSelected: false, ...projectionOf(recordAt(index, 'Projection')) }] : [];
    }),
  ];
}

function keyOf(source: FileRecord): { hash: string; sort?: string } | undefined {
  const key = recordAt(source, 'KeyAttributes');
  const hash = textAt(recordAt(key, 'PartitionKey'), 'AttributeName');
  return hash === undefined ? undefined : { hash, ...sortOf(textAt(recordAt(key, 'SortKey'), 'AttributeName')) };
}

function sortOf(sort: string | undefined): { sort?: string } {
  return sort === undefined ? {} : { sort };
}

function projectionOf({ ProjectionType, NonKeyAttributes }: FileRecord): Partial<DesignerIndex> {
  const projection = isProjection(ProjectionType) ? ProjectionType : 'ALL';
  // INCLUDE without usable names keeps the projection but gets no `projectedAttributes`.
  const names = Array.isArray(NonKeyAttributes) ? NonKeyAttributes.filter(name => typeof name === 'string') : [];
  return { projection, ...(projection === 'INCLUDE' && names.length > 0 && { projectedAttributes: names }) };
}

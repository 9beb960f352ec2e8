/*
 * Translates INSERT, UPDATE and DELETE statements into requests for PutItem, UpdateItem and
 * DeleteItem. The first word picks the function, which then takes the parts of the statement
 * strictly in their written order. The table's key schema decides which equalities of a WHERE
 * clause form the Key, and the clause as a whole also becomes the condition. The placeholders are
 * fetched from the reader once all expressions have been read, since they have to cover every one
 * of them.
 */
import { validationError } from '../../AwsError';
import type { Members } from '../../awsCall';
import type { Attribute, Item, TableRecord } from '../dynalite';
import { StatementReader } from './StatementReader';

/** A PartiQL write as one of DynamoDB's other writes. */
export interface WriteRequest {
  kind: 'Put' | 'Update' | 'Delete';
  request: Members;
}

type TableReader = (name: string) => Promise<TableRecord>;

/** Nothing when the statement is not a write. */
export async function readWrite(
  statement: string,
  parameters: readonly Attribute[],
  readTable: TableReader,
): Promise<WriteRequest | undefined> {
  const reader = new StatementReader(statement, parameters);
  if (reader.skip('INSERT')) return readInsert(reader, readTable);
  if (reader.skip('UPDATE')) return readUpdate(reader, readTable);
  if (reader.skip('DELETE')) return readDelete(reader, readTable);
  return undefined;
}

async function readInsert(reader: StatementReader, readTable: TableReader): Promise<WriteRequest> {
  reader.expect('INTO');
  const TableName = reader.name();
  reader.expect('VALUE');
  // The map literal is read as an attribute value, { M: ... }, and its content is the item.
  const Item = reader.value().M as Item;
  reader.expectEnd();
  // A condition looks only at the item with the same full key, so testing the hash key is enough
  // even with a range key: a stored a1 refuses another a1 but not an a4.
  const hashKey = (await readTable(TableName)).KeySchema[0]?.AttributeName;
  const request = {
    TableName,
    Item,
    ConditionExpression: 'attribute_not_exists(#key)',
    ExpressionAttributeNames: { '#key': hashKey },
  };
  return { kind: 'Put', request };
}

async function readUpdate(reader: StatementReader, readTable: TableReader): Promise<WriteRequest> {
  const TableName = reader.name();
  const UpdateExpression = readChanges(reader);
  // The condition repeats the key equalities, which no missing item can meet. That is why an
  // UPDATE of a missing item fails, where a plain UpdateItem would create it.
  const { Key, condition } = readTarget(reader, await readTable(TableName));
  const request = {
    TableName,
    Key,
    UpdateExpression,
    ConditionExpression: condition,
    ReturnValues: readReturning(reader),
    ...reader.placeholders(),
  };
  // Has to come after the request is built, because readReturning takes its words while that
  // happens.
  reader.expectEnd();
  return { kind: 'Update', request };
}

async function readDelete(reader: StatementReader, readTable: TableReader): Promise<WriteRequest> {
  reader.expect('FROM');
  const TableName = reader.name();
  const table = await readTable(TableName);
  const { Key, condition } = readTarget(reader, table);
  // Deleting what is not there succeeds, whatever else the condition asks for.
  const hashKey = reader.placeholderOf(table.KeySchema[0]?.AttributeName ?? '');
  // For a WHERE clause that also asks for sku = 'pan', a missing item passes by the first half,
  // and a stored mug fails both.
  const ConditionExpression = `attribute_not_exists(${hashKey}) OR (${condition})`;
  const ReturnValues = readReturning(reader);
  reader.expectEnd();
  return { kind: 'Delete', request: { TableName, Key, ConditionExpression, ReturnValues, ...reader.placeholders() } };
}

/** "SET a = 1 SET b = 2 REMOVE c" as an update expression. */
function readChanges(reader: StatementReader): string {
  // An update expression may hold each clause only once, so changes are gathered by clause and
  // joined at the end.
  const clauses: Record<string, string[]> = { SET: [], REMOVE: [], ADD: [], DELETE: [] };
  for (;;) {
    if (reader.skip('REMOVE')) {
      clauses.REMOVE?.push(reader.path());
    } else if (reader.skip('SET') || reader.skip(',')) {
      const path = reader.path();
      reader.expect('=');
      const value = reader.expression();
      // DynamoDB has no set functions in SET. A value like "set_add(#a, :b)" therefore becomes "#a
      // :b" under ADD, and set_delete goes to DELETE in the same way. Other values leave change
      // undefined and stay in SET.
      const [, change, operand] = /^set_(add|delete)\([^,]+, (.+)\)$/.exec(value) ?? [];
      if (change) clauses[change.toUpperCase()]?.push(`${path} ${operand}`);
      else clauses.SET?.push(`${path} = ${value}`);
    } else break;
  }
  return Object.entries(clauses)
    .filter(([, changes]) => changes.length > 0)
    .map(([clause, changes]) => `${clause} ${changes.join(', ')}`)
    .join(' ');
}

/** The one item that the WHERE clause names, and the whole clause as a condition on it. */
function readTarget(reader: StatementReader, table: TableRecord): { Key: Item; condition: string } {
  reader.expect('WHERE');
  const { text, comparisons } = reader.condition();
  const equalities = comparisons.filter(({ operator }) => operator === 'EQ');
  // A key attribute without an equality adds nothing, so the list comes out shorter than the
  // schema. With the keys order and line, a clause on order alone gives 1 of 2 and is refused.
  const key = table.KeySchema.flatMap(({ AttributeName: name }) => {
    const [value] = equalities.find(({ attribute }) => attribute === name)?.values ?? [];
    return value ? [[name, value] as const] : [];
  });
  if (key.length < table.KeySchema.length) {
    throw validationError('Where clause does not contain a mandatory equality on all key attributes');
  }
  return { Key: Object.fromEntries(key), condition: text };
}

/** "RETURNING ALL OLD *" as the member ReturnValues. */
function readReturning(reader: StatementReader): string {
  if (!reader.skip('RETURNING')) return 'NONE';
  // Of each pair of words one is tried and the other then demanded, so a wrong word is an error.
  // MODIFIED OLD gives UPDATED_OLD, and ALL NEW gives ALL_NEW.
  const extent = reader.skip('MODIFIED') ? 'UPDATED' : 'ALL';
  if (extent === 'ALL') reader.expect('ALL');
  const age = reader.skip('OLD') ? 'OLD' : 'NEW';
  if (age === 'NEW') reader.expect('NEW');
  reader.expect('*');
  return `${extent}_${age}`;
}

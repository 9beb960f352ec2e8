/*
 * Reads a SELECT clause by clause, has the library validate it as a Scan, and then decides how to
 * run it. If the condition fixes the partition key of the table or the chosen index, the validated
 * Scan input is extended with key conditions and run as a Query; otherwise it runs as a Scan. The
 * whole condition stays in place as a filter either way. The last key of a page travels to the
 * caller and back as an encoded token.
 */
import type { Members } from '../../awsCall';
import type { Attribute } from '../dynalite';
import { runAction, validate } from '../dynalite';
import type { TableEngine } from '../TableEngine';
import { type Condition, StatementReader } from './StatementReader';

/** Runs a SELECT as the Query or Scan that it amounts to. */
export async function select(engine: TableEngine, input: Members): Promise<Members> {
  const reader = new StatementReader(String(input.Statement), (input.Parameters ?? []) as Attribute[]);
  reader.expect('SELECT');
  const columns = readColumns(reader);
  reader.expect('FROM');
  const TableName = reader.name();
  // An index follows its table after a dot, as in "Orders"."byDate".
  const IndexName = reader.skip('.') ? reader.name() : undefined;
  const condition = reader.skip('WHERE') ? reader.condition() : undefined;
  const isDescending = readOrder(reader);
  reader.expectEnd();

  // The library checks and parses the expressions of a Scan, which may name any attribute.
  const scan = validate(engine.store, 'Scan', {
    TableName,
    IndexName,
    ...(columns.length > 0 && { ProjectionExpression: columns.join(', ') }),
    ...(condition && { FilterExpression: condition.text }),
    ...reader.placeholders(),
    Limit: input.Limit,
    ConsistentRead: input.ConsistentRead,
    ReturnConsumedCapacity: input.ReturnConsumedCapacity,
    ExclusiveStartKey: readToken(input.NextToken),
  });
  // Needs the comparisons in their raw form, since the validated input holds the filter already
  // parsed.
  const keyConditions = condition && (await readKeyConditions(engine, scan, condition));
  const page = keyConditions
    ? await runAction(engine.store, 'Query', {
        ...scan,
        KeyConditions: keyConditions,
        ScanIndexForward: !isDescending,
        // Query refuses filters on keys, which do no harm here.
        _filter: { ...(scan._filter as Members), pathHeads: {}, nestedPaths: {} },
      })
    : await runAction(engine.store, 'Scan', scan);
  const { Items, LastEvaluatedKey, ConsumedCapacity } = page;
  return {
    Items,
    ConsumedCapacity,
    ...(LastEvaluatedKey !== undefined && { NextToken: writeToken(LastEvaluatedKey) }),
  };
}

function readColumns(reader: StatementReader): string[] {
  // An empty list stands for all attributes and leaves out the projection.
  if (reader.skip('*')) return [];
  const columns = [reader.path()];
  while (reader.skip(',')) columns.push(reader.path());
  return columns;
}

function readOrder(reader: StatementReader): boolean {
  if (!reader.skip('ORDER', 'BY')) return false;
  reader.name();
  const isDescending = reader.skip('DESC');
  // ASC is the default, so it is merely passed over.
  if (!isDescending) reader.skip('ASC');
  return isDescending;
}

/** Nothing unless the condition names one partition key. */
async function readKeyConditions(
  engine: TableEngine,
  { TableName, IndexName }: Members,
  { comparisons }: Condition,
): Promise<Members | undefined> {
  const table = await engine.table(String(TableName));
  const indexes = [...(table.GlobalSecondaryIndexes ?? []), ...(table.LocalSecondaryIndexes ?? [])];
  // Without an index name nothing is found, and the table's own key applies.
  const { KeySchema } = indexes.find(index => index.IndexName === IndexName) ?? table;
  const conditions = KeySchema.flatMap(({ AttributeName: name }) => {
    // Takes the first comparison for each key attribute. Further ones on the same attribute still
    // apply through the filter.
    const found = comparisons.find(({ attribute }) => attribute === name);
    return found ? [{ ...found, isHashKey: name === KeySchema[0]?.AttributeName }] : [];
  });
  // A Query needs one exact partition key. With the keys id and day, "id = 'a' AND day > 5" gives
  // EQ on id and GT on day, while "day > 5" alone gives undefined and so a Scan.
  if (!conditions.some(({ isHashKey, operator }) => isHashKey && operator === 'EQ')) return undefined;
  return Object.fromEntries(
    conditions.map(({ attribute, operator, values }) => [
      attribute,
      { ComparisonOperator: operator, AttributeValueList: values },
    ]),
  );
}

/**
 * The key is kept as JSON in base64, so the next request can continue from it without any state
 * being held here.
 */
function writeToken(lastKey: unknown): string {
  return Buffer.from(JSON.stringify(lastKey)).toString('base64');
}

function readToken(token: unknown): unknown {
  // Without a token the start key is undefined; the JSON copy made during validation drops it, and
  // reading starts at the beginning.
  return typeof token === 'string' ? JSON.parse(Buffer.from(token, 'base64').toString()) : undefined;
}

/*
 * Turns a compact description of a single-table design into a complete model file. Each item gets
 * its keys by filling the templates of its entity, and the finished items then supply the
 * attribute list of the table. The schema is made from the source instead, so it keeps the
 * templates unfilled. The two key and attribute helpers are exported because the AWS-style
 * examples build their tables with them as well.
 */
import { attributeTypeOfCode, type DynamoJson, toDynamoJson, typeCodeOf } from '../../model';

type Value = string | number | boolean | Readonly<Record<string, string | number>>;
type Item = Readonly<Record<string, Value>>;

export interface ExampleSource {
  readonly name: string;
  readonly dateLastModified: string;
  /** Partition and sort key of each index, `primary` first. */
  readonly indexes: Readonly<Record<string, readonly [hash: string, sort: string]>>;
  /**
   * The property name is the entity type, which is written into each of its items.
   */
  readonly entities: Readonly<Record<string, EntitySource>>;
  readonly queries: Readonly<Record<string, QuerySource>>;
}

interface EntitySource {
  /** Templates, by the names of key attributes. */
  readonly keys: Readonly<Record<string, string>>;
  /**
   * The first item decides which fields the schema lists, so it should carry every attribute of
   * the entity.
   */
  readonly items: readonly Item[];
}

interface QuerySource {
  readonly index?: string;
  readonly hash: string;
  readonly sort?: string;
  /** The sort key begins with the text instead of being equal to it. */
  readonly isPrefix?: boolean;
  readonly filters?: Readonly<Record<string, string>>;
}

const TYPE_FIELD = 'type';
const TABLE = 'data';

/** Writes an example as the model file that the import reads. */
export function buildExample(source: ExampleSource): object {
  // `indexes` must have a `primary` entry, since `keyAttributes` cannot destructure a missing key.
  const { name, indexes, entities, dateLastModified } = source;
  const items = Object.entries(entities).flatMap(([type, { keys, items }]) =>
    items.map(item => itemOf(type, keys, item)),
  );
  const schema = schemaOf(source);
  const { primary, ...secondary } = indexes;
  return {
    ModelName: name,
    ModelMetadata: {
      Author: 'Sorvanta',
      DateCreated: 'to-be-changed',
      DateLastModified: dateLastModified,
      Description: '',
      AWSService: 'Amazon DynamoDB',
      Version: '2.0',
    },
    DataModel: [
      {
        TableName: TABLE,
        KeyAttributes: keyAttributes(primary!),
        NonKeyAttributes: nonKeyAttributes(items, primary!),
        GlobalSecondaryIndexes: Object.entries(secondary).map(([IndexName, key]) => ({
          IndexName,
          KeyAttributes: keyAttributes(key),
          Projection: { ProjectionType: 'ALL' },
        })),
        TableData: items,
        ModelSchema: schema,
      },
    ],
    ModelSchema: schema,
  };
}

/**
 * Later spreads win: an attribute named like a key or like `type` would replace the value set
 * before it.
 */
function itemOf(type: string, keys: EntitySource['keys'], item: Item): Record<string, DynamoJson> {
  const rendered = Object.entries(keys).map(([name, template]) => [name, { S: render(template, item) }] as const);
  const attributes = Object.entries(item).map(([name, value]) => [name, toDynamoJson(value)] as const);
  return { ...Object.fromEntries(rendered), [TYPE_FIELD]: { S: type }, ...Object.fromEntries(attributes), __id: {} };
}

function render(template: string, item: Item): string {
  // Fills `PRIVILEGE#${resource}#${action}` to `PRIVILEGE#cranes#assign`, for example. A
  // placeholder without a matching attribute becomes the text `undefined`.
  return template.replace(/\$\{(\w+)\}/g, (_placeholder, name: string) => String(item[name]));
}

/**
 * Takes key attributes to be strings, and leaves `SortKey` out altogether when there is no sort
 * key.
 */
export function keyAttributes([hash, sort]: readonly [string, string?]) {
  return {
    PartitionKey: { AttributeName: hash, AttributeType: 'S' },
    ...(sort && { SortKey: { AttributeName: sort, AttributeType: 'S' } }),
  };
}

/**
 * Lists each attribute once, without those in `key`. The keys of secondary indexes stay in the
 * list, as callers pass the table's own key.
 */
export function nonKeyAttributes(items: readonly Record<string, DynamoJson>[], key: readonly (string | undefined)[]) {
  const types = new Map<string, string>();
  for (const item of items) {
    // The first item that has an attribute settles its type, and later items cannot change it.
    for (const [name, value] of Object.entries(item)) types.set(name, types.get(name) ?? typeCodeOf(value) ?? 'S');
  }
  return [...types]
    .filter(([name]) => !key.includes(name))
    .map(([AttributeName, AttributeType]) => ({ AttributeName, AttributeType }));
}

/**
 * Gives a projection to the secondary indexes but not to `primary`.
 */
function schemaOf({ indexes, entities, queries }: ExampleSource) {
  return {
    indexes: Object.fromEntries(
      Object.entries(indexes).map(([name, [hash, sort]]) => [
        name,
        { hash, sort, ...(name !== 'primary' && { projection: 'ALL' }) },
      ]),
    ),
    models: Object.fromEntries(Object.entries(entities).map(([type, entity]) => [type, fieldsOf(type, entity)])),
    version: '0.1.0',
    params: { typeField: TYPE_FIELD },
    format: 'onetable:1.0.0',
    queries: Object.fromEntries(Object.entries(queries).map(([name, query]) => [name, queryOf(query)])),
  };
}

/**
 * Keeps the templates as field values and reads the types of the other fields from the first item.
 * Without items, the keys and the type field remain.
 */
function fieldsOf(type: string, { keys, items }: EntitySource) {
  const templates = Object.entries(keys).map(([name, value]) => [name, { type: 'string', value }]);
  const attributes = Object.entries(items[0] ?? {}).map(([name, value]) => [
    name,
    { type: attributeTypeOfCode(typeCodeOf(toDynamoJson(value))) },
  ]);
  return Object.fromEntries([...templates, [TYPE_FIELD, { type: 'string', value: type }], ...attributes]);
}

/**
 * Filter values are passed on as text, even for boolean attributes: `{ active: 'true' }` becomes
 * an `Equal` condition on `active` with the value `'true'`.
 */
function queryOf({ index = 'primary', hash, sort = '', isPrefix = false, filters = {} }: QuerySource) {
  return {
    hash,
    sort,
    limit: '100',
    index,
    schema: 'Current',
    type: 'Query',
    operation: isPrefix ? 'Begins with' : 'Equal',
    filters: Object.entries(filters).map(([field, value]) => ({
      operation: 'Equal',
      combine: 'And',
      field,
      value,
      type: 'string',
    })),
  };
}

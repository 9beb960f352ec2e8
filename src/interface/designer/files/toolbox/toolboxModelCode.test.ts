/*
 * Checks the generated source in two ways: by running it against the real dynamodb-toolbox and
 * looking at the items its entities build, and by comparing the whole text. Both tests describe
 * their entity types as plain cell maps, which modelOf turns into a designer model. The running
 * test then passes through run, which evaluates the text and hands back the entities by their
 * generated names.
 */
import { Entity, Table } from 'dynamodb-toolbox';
import { expect, test } from 'vitest';
import { createDesignerModel, type DesignerModel, type DesignerRow } from '../../model';
import { toolboxModelCode } from './toolboxModelCode';

const plain = (value: unknown, type = 'string') => ({ type, value });
const made = (template: string) => ({ type: 'string', value: '', template });

/**
 * Each entity type becomes one row, with the type's name as its id. A second index, gsi1, is added
 * after those that the new model already has.
 */
function modelOf(entities: Record<string, object>, modelName = 'Online Banking'): DesignerModel {
  const model = createDesignerModel({ modelName, partitionKey: 'pk', sortKey: 'sk', entityTypeAttributeName: 'type' });
  const data = Object.entries(entities).map(([type, cells]) => ({ __id: type, type: plain(type), ...cells }));
  const gsi = { name: 'gsi1', hash: 'gsi1pk', sort: 'gsi1sk', isSelected: false };
  return { ...model, data: data as unknown as DesignerRow[], indexes: [...model.indexes, gsi] };
}

/**
 * The methods do nothing, because the tests only build parameters with putParams and send no
 * request.
 */
class DocumentClient {
  options = {};
  get() {}
  put() {}
  update() {}
  delete() {}
}

interface Entities {
  [name: string]: { putParams(item: object): { Item: object } };
}

/** Runs the file with the real library. */
async function run(model: DesignerModel, ...names: string[]): Promise<Entities> {
  // A function body cannot hold import declarations, so those lines go and the imported names come
  // in as parameters.
  const code = (await toolboxModelCode(model)).replace(/^import .*$/gm, '');
  // The array of names turns into text with commas, so User and Table_ give "return { User,Table_
  // }". A name that the code does not declare throws here.
  return new Function('Table', 'Entity', 'DynamoDB', `${code}\nreturn { ${names} }`)(Table, Entity, { DocumentClient });
}

test('items get the keys that the templates give them in the designer', async () => {
  const model = modelOf({
    user: {
      pk: made('${type}#${id}'),
      sk: made('USER#${address.city}'),
      gsi1pk: made('${pk}#x'),
      gsi1sk: made('${id}'),
      id: plain(1, 'number'),
      address: plain({ city: 'Oslo' }, 'map'),
      'created-at': plain(''),
      tags: plain(['a'], 'stringSet'),
    },
    'order-item': { pk: made('${shop}#${nr}'), sk: plain('s'), nr: plain('') },
    order_item: { pk: plain('a'), sk: plain('s') },
    table: { pk: plain('a'), sk: plain('s') },
  });
  // "order-item" and "order_item" both want the name OrderItem, so the second gets a 2, and
  // "table" must avoid the imported Table.
  const { User, OrderItem } = await run(model, 'User', 'OrderItem', 'OrderItem2', 'Table_');
  const user = { type: 'user', id: 7, address: { city: 'Oslo' } };
  expect(User!.putParams(user).Item).toMatchObject({
    ...user,
    pk: 'user#7',
    sk: 'USER#Oslo',
    gsi1pk: 'user#7#x',
    gsi1sk: '7',
  });
  // Half a key would be the key of other items.
  expect(() => User!.putParams({ type: 'user', address: { city: 'Oslo' } })).toThrow("'pk' is required");
  // No cell is called shop; it occurs only in the template, and the entity must still accept it.
  expect(OrderItem!.putParams({ shop: 'a', nr: 'b', sk: 's' }).Item).toMatchObject({ pk: 'a#b' });
});

// With the first index alone, no indexes block is written. The template of sk becomes positions 0
// and 1 of that key, so the joinParts helper stays out too.
test('the file is laid out for people, and plain templates are left to the library', async () => {
  const order = { pk: plain('a'), sk: made('${type}#${id}'), id: plain('1') };
  expect(await toolboxModelCode({ ...modelOf({ order }), indexes: modelOf({}).indexes.slice(0, 1) })).toBe(
    `import { Table, Entity } from "dynamodb-toolbox"
import DynamoDB from "aws-sdk/clients/dynamodb"

const DocumentClient = new DynamoDB.DocumentClient()

const onlineBanking = new Table({
  name: "Online Banking",

  partitionKey: "pk",
  sortKey: "sk",

  DocumentClient,
})

const Order = new Entity({
  name: "order",

  attributes: {
    type: ["sk", 0],
    pk: { type: "string", partitionKey: true },
    sk: { type: "string", sortKey: true },
    id: ["sk", 1],
  },

  table: onlineBanking,
})
`,
  );
});

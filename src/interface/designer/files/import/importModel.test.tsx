/*
 * Tests the import at two levels: convertModelFile directly, for refused files, facets, templates
 * and access patterns, and importModelFileText through rendered toasts, for the choice of a table
 * and for failures. The expected warnings are compared as whole lists, so their order and the
 * absence of further ones are tested as well.
 */
import { act, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ToastContainer } from '../../../ui';
import { cellOf, type DesignerModel, loadModelQueries } from '../../model';
import { convertModelFile } from './convertModelFile';
import { importModelFileText } from './importDesignerFile';

/**
 * The key of a table or an index with only a partition key, in the form of a model file.
 */
const key = (hash: string) => ({ PartitionKey: { AttributeName: hash, AttributeType: 'S' } });
const orders = { TableName: 'Orders', KeyAttributes: key('id') };

// Access patterns are kept in local storage, so one test could otherwise see those of another. The
// console is silenced because failed imports and long lists of warnings write to it.
beforeEach(() => {
  localStorage.clear();
  for (const method of ['warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue();
});

afterEach(() => vi.restoreAllMocks());

/** Texts of one attribute, row by row. */
const textsOf = ({ data }: DesignerModel, name: string) => data.map(row => cellOf(row, name)?.value);

// Values of the wrong kind, such as a text for DataModel, must be treated like missing ones and
// end in the same sentence. The last case fails earlier, while the template is being converted.
test.each([
  [[], 'The file does not contain a JSON object.'],
  [{}, 'The imported model does not define a primary partition key.'],
  [{ DataModel: 'x', ModelSchema: 7 }, 'The imported model does not define a primary partition key.'],
  [
    { Resources: { T: { Type: 'AWS::DynamoDB::Table', Properties: { KeySchema: [{ KeyType: 'RANGE' }] } } } },
    'Table "T" has no HASH key in its KeySchema.',
  ],
])('a file without a model is refused: %j', (file, message) => {
  expect(() => convertModelFile(file)).toThrow(message);
});

test('items of facets are read once, and their facets tell what they are', () => {
  const [a, b] = [
    { id: { S: 'a' }, __id: {} },
    { id: { S: 'b' }, odd: { X: 1 } },
  ];
  const facet = (FacetName: string, ...TableData: object[]) => ({ FacetName, TableData });
  // The item b occurs four times but becomes one row. It gets its facet from "Order", the first
  // that lists it, and "Late" does not replace that.
  const table = { ...orders, TableData: [b, b], TableFacets: [facet('Order', a, b), facet('Late', b)] };
  const { state, warnings } = convertModelFile({ ModelName: 'Shop', DataModel: [table] });
  // The table lists b before the facet adds a, so this order shows that rows are sorted by the
  // partition key.
  expect(textsOf(state, 'id')).toEqual(['a', 'b']);
  expect(textsOf(state, 'entityType')).toEqual(['Order', 'Order']);
  expect(warnings).toEqual([
    'No entity type attribute was found; an "entityType" attribute was added from the facet names.',
    'Attribute "odd" was skipped: unsupported DynamoDB type "X".',
  ]);
});

test('a template of CloudFormation gives its keys and indexes', () => {
  const hash = (AttributeName: string) => [{ AttributeName, KeyType: 'HASH' }];
  // TableName is an object here, as when a function builds it, so the logical name "Orders" must
  // stand in for it. The index key "owner" has no definition on purpose, to bring up the warning
  // about an assumed type.
  const Properties = {
    TableName: { 'Fn::Sub': 'x' },
    KeySchema: hash('pk'),
    AttributeDefinitions: [{ AttributeName: 'pk', AttributeType: 'S' }],
    GlobalSecondaryIndexes: [
      {
        IndexName: 'gsi',
        KeySchema: hash('owner'),
        Projection: { ProjectionType: 'INCLUDE', NonKeyAttributes: ['a'] },
      },
    ],
    LocalSecondaryIndexes: [{}],
  };
  // The bucket must be ignored: it is no table, so it neither becomes one nor leads to a warning.
  const Resources = { Bucket: { Type: 'AWS::S3::Bucket' }, Orders: { Type: 'AWS::DynamoDB::Table', Properties } };
  const { state, source, warnings } = convertModelFile({ Resources });
  expect(source).toBe('cloudformation');
  expect(state).toMatchObject({
    modelName: 'Orders',
    indexes: [
      { name: 'primary', hash: 'pk', isSelected: true },
      { name: 'gsi', hash: 'owner', projection: 'INCLUDE', projectedAttributes: ['a'] },
    ],
  });
  // The index is read before the local indexes are counted, hence this order.
  expect(warnings).toEqual([
    'CloudFormation template: key schema and indexes were imported; add sample items in the designer.',
    'Index "gsi": attribute "owner" is missing from AttributeDefinitions; assuming String.',
    'Table "Orders": 1 local secondary index(es) were skipped; the designer models global secondary indexes only.',
  ]);
});

test('access patterns are understood in the words of several tools', () => {
  // The patterns inside the table use other words than those beside it: Title for Name, Index for
  // IndexName, and values either wrapped by type or plain.
  const table = {
    ...orders,
    GlobalSecondaryIndexes: [{ IndexName: 'byOwner', KeyAttributes: key('owner') }],
    DataAccess: {
      Patterns: [
        {
          Title: 'By owner',
          Index: 'byOwner',
          Parameters: { PartitionKey: { S: 'ann' }, SortKey: { Operator: 'begins_with', Value: 5 } },
          Filters: [{ Field: 'state', Condition: 'NE', Value: 'done' }, {}],
        },
        { Name: 'Own', IndexName: 'Orders' },
      ],
    },
  };
  // One pattern without a name, one for another table and one for an unknown index. "Own" also
  // occurs in the table, so that the duplicate is tested.
  const AccessPatterns = [{}, { Name: 'Far', Table: 'Others' }, { Name: 'Own', IndexName: 'gone' }];
  const { patterns, warnings } = convertModelFile({ DataModel: [table], AccessPatterns });
  // The patterns beside the table come before those inside it. The number 5 becomes the text "5",
  // "NE" becomes "!=", and the empty filter is gone, as the list must have exactly one entry.
  expect(patterns).toMatchObject([
    { name: 'Own', currentIndex: 'primary' },
    {
      name: 'By owner',
      operation: 'Query',
      currentIndex: 'byOwner',
      pkValue: 'ann',
      skOperator: 'Begins With',
      skValue: '5',
      filterExpressions: [{ attributeName: 'state', operator: '!=', attributeValue: 'done' }],
    },
  ]);
  expect(warnings).toEqual([
    'Access pattern #1 has no name.',
    'Access pattern "Far" targets table "Others".',
    'Access pattern "Own" refers to unknown index "gone"; it was attached to the primary index.',
    'Access pattern "Own" is defined more than once; kept the first one.',
  ]);
});

test('a file of several tables asks which one is meant; a broken file changes nothing', async () => {
  // The toasts are read from the page, so their container has to be there before the first import.
  render(<ToastContainer />);
  const setState = vi.fn();
  const pick = (text: string) => act(() => importModelFileText(text, { setState }));
  pick('{"ModelName": ');
  expect(screen.getByText('Could not import the model: the file is not valid JSON.')).toBeTruthy();
  // Valid JSON without an object passes the parser and fails in the conversion, which is why the
  // message differs from the one above.
  pick('[]');
  expect(screen.getByText('Could not import the model: The file does not contain a JSON object.')).toBeTruthy();

  // Seven attributes of an unknown type give seven warnings, two more than are shown at once.
  const TableData = [
    { id: Object.fromEntries([['S', 'a']]), ...Object.fromEntries([...'abcdefg'].map(name => [name, { X: 1 }])) },
  ];
  const users = { ...orders, TableName: 'Users', TableData };
  pick(JSON.stringify({ ModelName: 'Shop', DataModel: [orders, users] }));
  // With two tables nothing may be imported until one is chosen.
  expect(setState).not.toHaveBeenCalled();
  await userEvent.click(screen.getByRole('button', { name: 'Users' }));
  // The chosen table becomes part of the name, since the file holds more than one.
  expect(setState).toHaveBeenCalledWith(expect.objectContaining({ modelName: 'Shop-Users' }));
  expect(screen.getByText('Imported "Shop-Users".')).toBeTruthy();
  expect(screen.getByText('2 more import notes were logged to the console.')).toBeTruthy();
  // The file says nothing about access patterns, so none are found under the new name.
  expect(loadModelQueries('Shop-Users')).toEqual([]);
});

/*
 * Follows one model with two extra indexes through the conversion and checks key types, key
 * schemas and projections.
 */
import { expect, test } from 'vitest';
import { addIndex, createDesignerModel, newRow } from '../model';
import { toNewTableInitialData } from './toNewTableInitialData';

test('a model becomes a table whose keys have the types of their values', () => {
  const model = createDesignerModel({ modelName: 'shop', partitionKey: 'id', entityTypeAttributeName: 'type' });
  const number = (value: number) => ({ type: 'number', value });
  // Only the first item has a day, which is enough to make that key a number.
  const items = { ...model, data: [newRow({ id: number(1), day: number(2) }), newRow({ id: number(3) })] };
  // No item has a place, so its type is expected to be S.
  const index = { name: 'byDay', hash: 'day', sort: 'place', isSelected: false };
  // The second index shares place with the first and id with the table, yet each attribute may be
  // defined only once.
  const data = toNewTableInitialData(
    addIndex(addIndex(items, index), { ...index, name: 'some', hash: 'id', projection: 'INCLUDE' }),
  );
  // Only the named fields are compared, but the arrays must have exactly these lengths, so a
  // repeated definition would fail.
  expect(data).toMatchObject({
    keyType: 'Simple',
    keySchema: [{ AttributeName: 'id' }, { AttributeName: '', KeyType: 'RANGE' }],
    attributeDefinitions: [
      { AttributeName: 'id', AttributeType: 'N' },
      { AttributeName: 'day', AttributeType: 'N' },
      { AttributeName: 'place', AttributeType: 'S' },
    ],
    gsis: [
      { id: 'designer-gsi-byDay', Projection: { ProjectionType: 'ALL' } },
      { IndexName: 'some', Projection: { ProjectionType: 'INCLUDE', NonKeyAttributes: [] } },
    ],
  });
});

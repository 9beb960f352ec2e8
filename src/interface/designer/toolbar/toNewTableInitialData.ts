/*
 * Converts a designer model into the initial values of the form for a new table. The first index
 * of the model stands for the table itself and the rest become its global secondary indexes. Key
 * types are derived from the model.
 */
import type { AttributeDefinition, KeySchemaElement } from '../../../shared/protocol/tables';
import { type DesignerIndex, type DesignerModel, keyAttributeType, toDynamoProjection } from '../model';

/** The table of a model, as the form for a new table takes it. */
export function toNewTableInitialData(model: DesignerModel) {
  const [table, ...indexes] = model.indexes;
  if (!table?.hash) throw new Error('The model must define a primary partition key.');
  // DynamoDB wants one definition for each key attribute, however many indexes use it. The keys
  // id, then day and place, then id and place give id, day, place.
  const keys = new Set(model.indexes.flatMap(({ hash, sort }) => (sort ? [hash, sort] : [hash])));
  const attributeDefinitions = [...keys].map((AttributeName): AttributeDefinition => {
    return { AttributeName, AttributeType: keyAttributeType(model, AttributeName) };
  });
  // The key schema has two elements even without a sort key, so the key type is what tells a
  // simple table from a composite one.
  return {
    keyType: table.sort ? ('Composite' as const) : ('Simple' as const),
    keySchema: keySchemaOf(table),
    attributeDefinitions,
    gsis: indexes.map(index => ({
      id: `designer-gsi-${index.name}`,
      IndexName: index.name,
      Projection: toDynamoProjection(index),
      KeySchema: keySchemaOf(index),
    })),
  };
}

/** The form has a field for both keys. */
function keySchemaOf({ hash, sort = '' }: DesignerIndex): KeySchemaElement[] {
  return [
    { AttributeName: hash, KeyType: 'HASH' },
    { AttributeName: sort, KeyType: 'RANGE' },
  ];
}

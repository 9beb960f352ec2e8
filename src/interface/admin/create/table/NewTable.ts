import type {
  AttributeDefinition,
  IndexProjection,
  KeySchemaElement,
  ProvisionedThroughput,
} from '../../../../shared/protocol/tables';

/** A key attribute with its type. All with the same name have the same type. */
export interface KeyAttribute extends KeySchemaElement, AttributeDefinition {}

/** Partition key and sort key, which has no name where there is none. */
export type KeyPair = [KeyAttribute, KeyAttribute];

export interface NewIndex {
  /** Tells the indexes on the screen apart. */
  id: string;
  IndexName: string;
  KeySchema: KeyPair;
  Projection: IndexProjection;
  /** The projected attributes as the user typed them. */
  nonKeyAttributesText?: string | undefined;
  /** Units that are absent are those of the table. */
  ProvisionedThroughput: ProvisionedThroughput;
}

export interface NewTag {
  id: string;
  Key: string;
  Value: string;
}

/** What the form for a new table holds. */
export interface NewTable {
  region: string;
  tableName: string;
  keyType: 'Simple' | 'Composite';
  keySchema: KeyPair;
  gsis: readonly NewIndex[];
  capacityMode: 'On-Demand' | 'Provisioned';
  readCapacityUnits: number;
  writeCapacityUnits: number;
  tags: readonly NewTag[];
}

/** What another screen has already decided about a new table. */
export interface NewTableInitialData {
  keyType?: NewTable['keyType'];
  keySchema?: KeySchemaElement[];
  attributeDefinitions?: AttributeDefinition[];
  gsis?: {
    id: string;
    IndexName: string;
    KeySchema: KeySchemaElement[];
    Projection: IndexProjection;
  }[];
}

export type TableChange = (table: NewTable) => NewTable;

let lastId = 0;

function newId(): string {
  lastId += 1;
  return String(lastId);
}

export function newTableFrom(
  { keyType = 'Simple', keySchema, attributeDefinitions, gsis }: NewTableInitialData,
  region = 'us-east-1',
) {
  const types = new Map(
    attributeDefinitions?.map(({ AttributeName, AttributeType }) => [AttributeName, AttributeType]),
  );
  const keyOf = (schema: readonly KeySchemaElement[], KeyType: KeySchemaElement['KeyType']): KeyAttribute => {
    const { AttributeName = '' } = schema.find(key => key.KeyType === KeyType) ?? {};
    return { AttributeName, KeyType, AttributeType: types.get(AttributeName) ?? 'S' };
  };
  const pairOf = (schema: readonly KeySchemaElement[]): KeyPair => [keyOf(schema, 'HASH'), keyOf(schema, 'RANGE')];
  const table: NewTable = {
    region,
    tableName: '',
    keyType,
    keySchema: pairOf(keySchema ?? [{ AttributeName: 'id', KeyType: 'HASH' }]),
    gsis: gsis?.map(index => ({ ...index, KeySchema: pairOf(index.KeySchema), ProvisionedThroughput: {} })) ?? [],
    capacityMode: 'On-Demand',
    readCapacityUnits: 10,
    writeCapacityUnits: 10,
    tags: [],
  };
  return table;
}

export const addIndex: TableChange = table => {
  const index: NewIndex = {
    id: newId(),
    IndexName: `gsi_${table.gsis.length}`,
    KeySchema: [
      { AttributeName: '', KeyType: 'HASH', AttributeType: 'S' },
      { AttributeName: '', KeyType: 'RANGE', AttributeType: 'S' },
    ],
    Projection: { ProjectionType: 'ALL' },
    ProvisionedThroughput: {},
  };
  return { ...table, gsis: [...table.gsis, index] };
};

export const addTag: TableChange = table => ({
  ...table,
  tags: [...table.tags, { id: newId(), Key: '', Value: '' }],
});

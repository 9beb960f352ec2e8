/*
 * Rewrites a CloudFormation template as a model file, so that the rest of the import can treat it
 * like any other. Each declared DynamoDB table becomes a table with its keys and global secondary
 * indexes but without items. A table or index without a HASH key stops the conversion with an
 * error, while smaller gaps only add a sentence to the list of warnings that is passed along.
 */
import { isRecord } from '../../../../shared/values/isRecord';
import { type FileRecord, filledTextAt, recordAt, recordsAt } from './looseValues';

const TABLE_TYPES: ReadonlySet<unknown> = new Set(['AWS::DynamoDB::Table', 'AWS::DynamoDB::GlobalTable']);
const NOTE = 'CloudFormation template: key schema and indexes were imported; add sample items in the designer.';

interface TableResource {
  name: string;
  properties: FileRecord;
}

/** The tables that a template declares, in its order. */
export function templateTables(file: FileRecord): TableResource[] {
  return Object.entries(recordAt(file, 'Resources')).flatMap(([logicalName, resource]) => {
    // Other resources, such as buckets, are passed over. An empty result tells the caller that the
    // file is no template with tables.
    if (!isRecord(resource) || !TABLE_TYPES.has(resource.Type)) return [];
    const properties = recordAt(resource, 'Properties');
    // The name may be built by a function of the template.
    return [{ name: filledTextAt(properties, 'TableName') ?? logicalName, properties }];
  });
}

/** Turns a template into a model file. Warnings are added to the list. */
export function convertTemplate(file: FileRecord, warnings: string[]): FileRecord {
  warnings.push(NOTE);
  const tables = templateTables(file);
  const description = filledTextAt(file, 'Description');
  const now = new Date().toISOString();
  // The description names the model if there is one, otherwise the first table does.
  return {
    ModelName: description ?? tables[0]?.name,
    ModelMetadata: {
      Author: 'CloudFormation',
      DateCreated: now,
      DateLastModified: now,
      Description: description ?? '',
      AWSService: 'Amazon DynamoDB',
      Version: '3.0',
    },
    DataModel: tables.map(table => convertTable(table, warnings)),
  };
}

function convertTable({ name, properties }: TableResource, warnings: string[]): FileRecord {
  // Looks up types by attribute name for the table and its indexes. A definition without a type
  // counts as "S".
  const types = new Map(
    recordsAt(properties, 'AttributeDefinitions').flatMap(definition => {
      const attribute = filledTextAt(definition, 'AttributeName');
      return attribute ? [[attribute, filledTextAt(definition, 'AttributeType') ?? 'S'] as const] : [];
    }),
  );
  const keyOf = (owner: string, source: FileRecord) => keyAttributesFromSchema({ owner, source, types, warnings });
  const key = keyOf(`Table "${name}"`, properties);
  const indexes = recordsAt(properties, 'GlobalSecondaryIndexes').flatMap(index => {
    const indexName = filledTextAt(index, 'IndexName');
    // An index without a name is left out without a warning, and its key schema is not looked at.
    if (!indexName) return [];
    // A missing projection is taken as "ALL".
    const { ProjectionType = 'ALL', NonKeyAttributes } = recordAt(index, 'Projection');
    const Projection = { ProjectionType, ...(Array.isArray(NonKeyAttributes) && { NonKeyAttributes }) };
    return [{ IndexName: indexName, KeyAttributes: keyOf(`Index "${indexName}"`, index), Projection }];
  });
  // Local indexes are only counted, so that the user learns of the loss.
  const localCount = recordsAt(properties, 'LocalSecondaryIndexes').length;
  if (localCount > 0) {
    warnings.push(
      `Table "${name}": ${localCount} local secondary index(es) were skipped; the designer models global secondary indexes only.`,
    );
  }
  return {
    TableName: name,
    KeyAttributes: key,
    GlobalSecondaryIndexes: indexes,
    TableData: [],
  };
}

interface KeySource {
  /** Begins every message about the key. */
  owner: string;
  source: FileRecord;
  types: ReadonlyMap<string, string>;
  warnings: string[];
}

/**
 * Reads the key of a table or of an index, as both hold a KeySchema of the same form. An attribute
 * missing from the definitions is assumed to be text, with a warning that begins with the owner.
 */
function keyAttributesFromSchema({ owner, source, types, warnings }: KeySource) {
  const schema = recordsAt(source, 'KeySchema');
  const nameOf = (keyType: string) => {
    // Elements are found by their role, so their order in the KeySchema does not matter.
    const element = schema.find(({ KeyType }) => KeyType === keyType);
    return element && filledTextAt(element, 'AttributeName');
  };
  const attribute = (AttributeName: string) => {
    const AttributeType = types.get(AttributeName);
    if (!AttributeType) {
      warnings.push(`${owner}: attribute "${AttributeName}" is missing from AttributeDefinitions; assuming String.`);
    }
    return { AttributeName, AttributeType: AttributeType ?? 'S' };
  };
  const [hash, sort] = [nameOf('HASH'), nameOf('RANGE')];
  // Tested before any attribute is looked up, so a key without HASH adds no warning about its sort
  // attribute.
  if (!hash) throw new Error(`${owner} has no HASH key in its KeySchema.`);
  return { PartitionKey: attribute(hash), ...(sort && { SortKey: attribute(sort) }) };
}

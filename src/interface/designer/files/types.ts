import type { DynamoJsonItem, Projection } from '../model';
import type { UnfilledCell } from './unfilledCells';

/** A model file. Members that an export always writes may be missing in files of others. */
export interface WorkbenchModel {
  ModelName: string;
  ModelMetadata: {
    Author: string;
    DateCreated: string;
    DateLastModified: string;
    Description: string;
    AWSService: string;
    Version: string;
  };
  DataModel: TableModel[];
  AccessPatterns: FileAccessPattern[];
  ModelSchema: ModelSchema;
  SheetDetails?: SheetDetails;
}

/** What the designer's own import needs beside the rest to make the same sheet again. */
export interface SheetDetails {
  HiddenAttributes?: readonly string[];
  /** Where the schema of the entity types says something else. Rows count from 0; an empty template means none. */
  Templates?: { Row: number; Attribute: string; Template: string }[];
  UnfilledCells?: UnfilledCell[];
}

export interface TableModel {
  TableName: string;
  KeyAttributes: KeyAttributes;
  NonKeyAttributes: AttributeDefinition[];
  GlobalSecondaryIndexes: FileIndex[];
  TableFacets: TableFacet[];
  TableData: DynamoJsonItem[];
  DataAccess: { MySql: object };
  BillingMode: 'PAY_PER_REQUEST' | 'PROVISIONED';
  SampleDataFormats: Record<string, string[]>;
  ModelSchema: ModelSchema;
}

export interface AttributeDefinition {
  AttributeName: string;
  AttributeType: string;
}

export interface KeyAttributes {
  PartitionKey: AttributeDefinition;
  SortKey?: AttributeDefinition;
}

export interface FileIndex {
  IndexName: string;
  KeyAttributes: KeyAttributes;
  Projection: { ProjectionType: Projection; NonKeyAttributes?: readonly string[] };
}

/** The items of one entity type. */
export interface TableFacet {
  FacetName: string;
  KeyAttributeAlias: { PartitionKeyAlias: string; SortKeyAlias?: string };
  TableData: DynamoJsonItem[];
  NonKeyAttributes: string[];
  DataAccess: { MySql: object };
}

export interface FileAccessPattern {
  Name: string;
  Type: string;
  Description: string;
  TableName: string;
  IndexName?: string;
  DateLastModified: string;
}

/** The schema that dynamodb-onetable reads. */
export interface ModelSchema {
  indexes: Record<string, { hash: string; sort?: string; projection?: Projection }>;
  /** By entity type and attribute. */
  models: Record<string, Record<string, SchemaField>>;
  version: string;
  params: { typeField: string };
  format: string;
  queries: Record<string, SchemaQuery>;
}

export interface SchemaField {
  type: string;
  /** A template, or the entity type itself. */
  value?: unknown;
}

export interface SchemaQuery {
  hash: string;
  sort: string;
  limit: string;
  index: string;
  schema: string;
  type: string;
  description?: string;
  operation: string;
  filters: { operation: string; combine: string; field: string; value: string; type: string }[];
}

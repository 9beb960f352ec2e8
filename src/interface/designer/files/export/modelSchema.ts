/*
 * Builds the schema part of an exported model from its indexes, its rows and its access patterns.
 * Rows are first grouped by the text of their entity type attribute, and the first row of a group
 * then decides which fields that type has. Rows without such a text add nothing to the models. The
 * values written for templated fields are also what the sheet details later read back, to find the
 * rows that differ from their type.
 */
import {
  type AccessPattern,
  type AttributeTypeInfo,
  attributeTypeInfo,
  cellsOf,
  type DesignerIndex,
  type DesignerModel,
  type DesignerRow,
} from '../../model';
import { wordOfOperator } from '../operatorWords';
import type { ModelSchema, SchemaField, SchemaQuery } from '../types';
import { groupByEntityType } from './entityGroups';

/** The schema that the library dynamodb-onetable reads. */
export function toModelSchema(
  { indexes, data, entityTypeAttributeName }: DesignerModel,
  patterns: readonly AccessPattern[],
): ModelSchema {
  // Indexes and queries are keyed by name, so of two with the same name the later one wins. The
  // position matters too: the first index is the table's own key.
  return {
    indexes: Object.fromEntries(indexes.map((index, position) => [index.name, schemaIndex(index, position > 0)])),
    models: toOnetableModels(data, entityTypeAttributeName),
    version: '0.1.0',
    params: { typeField: entityTypeAttributeName },
    format: 'onetable:1.0.0',
    queries: Object.fromEntries(patterns.map(pattern => [pattern.name, schemaQuery(pattern)])),
  };
}

/**
 * Sort and projection are left out when absent rather than written as undefined. The primary index
 * never gets a projection, even if one is set on it.
 */
function schemaIndex({ hash, sort, projection }: DesignerIndex, isSecondary: boolean) {
  return { hash, ...(sort && { sort }), ...(isSecondary && projection && { projection }) };
}

/** The fields of an entity type are those of its first item. */
function toOnetableModels(rows: readonly DesignerRow[], entityTypeAttributeName: string): ModelSchema['models'] {
  return Object.fromEntries(
    [...groupByEntityType(rows, entityTypeAttributeName)].map(([entityType, group]) => [
      entityType,
      Object.fromEntries(
        cellsOf(group[0]!).map(([name, { type, template }]): [string, SchemaField] => {
          // This test comes before the template: in the group "User" the attribute gets the fixed
          // value "User", whatever template its cell has.
          if (name === entityTypeAttributeName) return [name, { type: 'string', value: entityType }];
          return [name, template ? { type: 'string', value: template } : { type: fieldType(type) }];
        }),
      ),
    ]),
  );
}

/** The library refuses every other word. */
const fieldTypes: Readonly<Record<AttributeTypeInfo['code'], string>> = {
  S: 'string',
  N: 'number',
  BOOL: 'boolean',
  NULL: 'string',
  M: 'object',
  L: 'array',
  SS: 'set',
  NS: 'set',
  BS: 'set',
  B: 'binary',
};

function fieldType(type: string): string {
  return fieldTypes[attributeTypeInfo(type).code];
}

/**
 * Any other attribute type falls back to "string" in the filters.
 */
const filterTypes: Readonly<Record<string, string>> = { Binary: 'binary', Boolean: 'boolean', Number: 'number' };

function schemaQuery(pattern: AccessPattern): SchemaQuery {
  const { pkValue, skValue, currentIndex, operation, description, skOperator, filterExpressions } = pattern;
  return {
    hash: pkValue,
    sort: skValue,
    limit: '100',
    index: currentIndex,
    schema: 'Current',
    type: operation || 'Query',
    ...(description && { description }),
    operation: wordOfOperator(skOperator),
    filters: filterExpressions.map(({ operator, attributeName, attributeValue, attributeType }) => ({
      operation: wordOfOperator(operator),
      combine: 'And',
      field: attributeName,
      value: attributeValue,
      type: filterTypes[attributeType] ?? 'string',
    })),
  };
}

/*
 * Sums up the rows of each entity type as a facet, with aliases for the key, the items and the
 * names of the other attributes. How a row becomes an item and which names count as non-key is
 * handed in by the caller, so that facets and table agree on both.
 */
import { type DesignerIndex, type DesignerRow, type DynamoJsonItem, parsePlaceholder } from '../../model';
import type { TableFacet } from '../types';
import { groupByEntityType, templateOf } from './entityGroups';

interface FacetContext {
  key: DesignerIndex;
  entityTypeAttributeName: string;
  itemOf: (row: DesignerRow) => DynamoJsonItem;
  /** The attributes of some rows without the key of the table. */
  nonKeyNamesOf: (rows: readonly DesignerRow[]) => string[];
}

/** One facet for each entity type. */
export function toTableFacets(rows: readonly DesignerRow[], context: FacetContext): TableFacet[] {
  const { key, entityTypeAttributeName, itemOf, nonKeyNamesOf } = context;
  return [...groupByEntityType(rows, entityTypeAttributeName)].map(([entityType, group]) => ({
    FacetName: entityType,
    KeyAttributeAlias: {
      PartitionKeyAlias: aliasOf(group, key.hash),
      ...(key.sort && { SortKeyAlias: aliasOf(group, key.sort) }),
    },
    TableData: group.map(itemOf),
    NonKeyAttributes: nonKeyNamesOf(group),
    DataAccess: { MySql: {} },
  }));
}

/** A template such as `USER#${id}` as "USER#id". */
function aliasOf(rows: readonly DesignerRow[], attribute: string): string {
  // `USER#${id}` splits into "USER" and "${id}"; slicing off "${" and "}" leaves "id". Without a
  // template or a placeholder, the attribute's own name is the alias.
  const parts = templateOf(rows, attribute)?.split('#') ?? [];
  if (!parts.some(parsePlaceholder)) return attribute;
  return parts.map(part => (parsePlaceholder(part) ? part.slice(2, -1) : part)).join('#');
}

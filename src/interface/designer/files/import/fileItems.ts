import type { DesignerIndex } from '../../model';
import { type FileRecord, recordAt, recordsAt, textAt } from './looseValues';

/** An item of a file in DynamoDB's JSON. */
export interface FileItem {
  readonly attributes: FileRecord;
  /** The first facet that lists the item. */
  readonly facetName?: string | undefined;
}

/**
 * The items of a table and of its facets, which repeat them. Sorvanta's own files list every row of the sheet in the
 * table, and two rows may be alike.
 */
export function itemsOf(table: FileRecord, isOwnFile: boolean): readonly FileItem[] {
  const items: FileItem[] = [];
  const positions = new Map<string, number>();
  const take = (attributes: FileRecord, isKept: boolean, facetName?: string) => {
    const text = JSON.stringify(attributes);
    const position = positions.get(text);
    if (position === undefined || isKept) {
      positions.set(text, items.length);
      items.push({ attributes, facetName });
    } else {
      items[position] = { attributes, facetName: items[position]!.facetName ?? facetName };
    }
  };
  for (const item of recordsAt(table, 'TableData')) take(item, isOwnFile);
  for (const facet of recordsAt(table, 'TableFacets')) {
    for (const item of recordsAt(facet, 'TableData')) take(item, false, textAt(facet, 'FacetName'));
  }
  return items;
}

const ENTITY_TYPE_NAMES = [
  'type',
  'entityType',
  'EntityType',
  '__type',
  '_type',
  'Type',
  'entity',
  'Entity',
  'itemType',
  'ItemType',
  'kind',
  'model',
];

export interface EntityTypeAttribute {
  name: string;
  /** The items lack the attribute: the names of their facets stand for it. */
  isFromFacets?: boolean;
}

/** Finds the attribute that tells what kind of thing an item is. */
export function entityTypeAttributeOf(
  { items, indexes, schema }: { items: readonly FileItem[]; indexes: readonly DesignerIndex[]; schema: FileRecord },
  warnings: string[],
): EntityTypeAttribute {
  const declared = textAt(recordAt(schema, 'params'), 'typeField');
  if (declared) return { name: declared };
  const keys = new Set(indexes.flatMap(({ hash, sort }) => [hash, sort]));
  const isTextSomewhere = (name: string) =>
    items.some(({ attributes }) => typeof recordAt(attributes, name).S === 'string');
  const found = ENTITY_TYPE_NAMES.find(name => !keys.has(name) && isTextSomewhere(name));
  if (found) {
    warnings.push(`Using attribute "${found}" as the entity type attribute.`);
    return { name: found };
  }
  if (!items.some(({ facetName }) => facetName)) return { name: 'type' };
  warnings.push('No entity type attribute was found; an "entityType" attribute was added from the facet names.');
  return { name: 'entityType', isFromFacets: true };
}

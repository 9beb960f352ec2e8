/*
 * Puts together the grid's columns from the schema, the attributes found in the items and the
 * saved JSON paths. Names are merged and thinned out first, then each becomes an attribute column;
 * JSON columns follow if their values can be relied on. The result is memoized, so it changes only
 * with one of its inputs.
 */
import { useMemo } from 'react';
import type { ItemPath } from '../../../../shared/values';
import { keyAttributeNames, type TabRecord } from '../../../state/tabs';
import { getFetchingOptions } from '../../../utils/fetchingOptions';
import { attributeColumn } from './attributeColumn';
import type { ItemColumn } from './ItemColumn';
import { jsonColumn } from './jsonColumn';

interface ItemColumnsOptions {
  schema: TabRecord['schema'];
  attributeNames: readonly string[];
  excludedAttributes: readonly string[];
  jsonPaths: readonly ItemPath[];
  /** Of others, an attribute without a column may just not have been loaded. */
  areItemsWhole: boolean;
  /** Nobody knows what else is in these. */
  partialAttributes: readonly string[];
  /** Nobody knows which items have these. */
  missingAttributes: readonly string[];
  isEditable: boolean;
}

/** The table's keys, its other attributes in the order of their first appearance, then the saved JSON columns. */
export function useItemColumns(options: ItemColumnsOptions): ItemColumn[] {
  const { schema, attributeNames, excludedAttributes, jsonPaths, areItemsWhole, isEditable } = options;
  const { partialAttributes, missingAttributes } = options;
  // Read at every render, outside the memo, so that a changed setting gives new columns.
  const { freezeKeyColumns } = getFetchingOptions();
  return useMemo(() => {
    const keyNames = keyAttributeNames(schema);
    // A Set keeps the first place of a name: keys `id`, `date` and attributes `note`, `id` give
    // `id`, `date`, `note`.
    const names = new Set([...keyNames, ...attributeNames]);
    for (const name of excludedAttributes) names.delete(name);
    // The schema's definitions also cover the keys of indexes, so without the check on `keyNames`
    // such attributes would pass for keys of the table.
    const keyDefinitionOf = (name: string) =>
      keyNames.includes(name)
        ? schema?.AttributeDefinitions.find(({ AttributeName }) => AttributeName === name)
        : undefined;
    const attributes = [...names].map(name =>
      attributeColumn({
        name,
        keyDefinition: keyDefinitionOf(name),
        isFrozen: freezeKeyColumns && keyNames.includes(name),
        isTimeToLive: schema?.TTLAttribute === name,
        isEditable,
        isLoaded: !missingAttributes.includes(name),
      }),
    );
    const wholeNames = attributeNames.filter(name => !partialAttributes.includes(name));
    // The first step decides: `lines[0].sku` needs `lines` to be loaded in full.
    const isLoaded = ({ path }: ItemColumn) => areItemsWhole || wholeNames.some(name => name === path?.[0]);
    // Filtering comes after the mapping, so a hidden column doesn't shift the keys of those behind
    // it.
    return [...attributes, ...jsonPaths.map(jsonColumn).filter(isLoaded)];
  }, [
    schema,
    attributeNames,
    excludedAttributes,
    jsonPaths,
    areItemsWhole,
    partialAttributes,
    missingAttributes,
    isEditable,
    freezeKeyColumns,
  ]);
}

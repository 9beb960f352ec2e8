import { useMemo } from 'react';
import type { ItemPath } from '../../../../shared/values';
import { keyAttributeNames, type TabRecord } from '../../../state/tabs';
import { getFetchingOptions } from '../../../utils/fetchingOptions';
import { attributeColumn } from './attributeColumn';
import type { ItemColumn } from './ItemColumn';
import { jsonColumn } from './jsonColumn';

interface ItemColumnsOptions {
  tab: TabRecord;
  /** Names that have a column already, though the tab's items may not have them yet. */
  earlierNames: readonly string[] | undefined;
  excludedAttributes: readonly string[];
  jsonPaths: readonly ItemPath[];
  isEditable: boolean;
}

const NO_NAMES: readonly string[] = [];

/** The table's keys, its other attributes in the order of their first appearance, then the saved JSON columns. */
export function useItemColumns(options: ItemColumnsOptions): ItemColumn[] {
  const { tab, earlierNames = NO_NAMES, excludedAttributes, jsonPaths, isEditable } = options;
  const { schema, attributesList } = tab;
  const { freezeKeyColumns } = getFetchingOptions();
  return useMemo(() => {
    const keyNames = keyAttributeNames(schema);
    const names = new Set([...keyNames, ...earlierNames, ...(attributesList ?? [])]);
    for (const name of excludedAttributes) names.delete(name);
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
      }),
    );
    return [...attributes, ...jsonPaths.map(jsonColumn)];
  }, [schema, attributesList, earlierNames, excludedAttributes, jsonPaths, isEditable, freezeKeyColumns]);
}

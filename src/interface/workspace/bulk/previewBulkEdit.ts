import { applyUpdateExpression } from '../../../shared/updates';
import { type Item, keyOfItem, normalizeItem } from '../../../shared/values';
import { type AttributeChange, diffAttributes } from '../updates/diffAttributes';
import type { BulkExpression } from './buildBulkUpdateExpression';

/** What the edit would do to one item, or why nobody can tell. */
export type PreviewedItem = { key: Item } & (
  | { changes: AttributeChange[]; error?: undefined }
  | { error: string; changes?: undefined }
);

/** The key of a row. Fails when the row has no complete one. */
export function bulkItemKey(item: Item, keyNames: readonly string[]): Item {
  const key = keyOfItem(item, keyNames);
  const missing = keyNames.find(name => !Object.hasOwn(key, name) || key[name] === null || key[name] === '');
  if (missing !== undefined) throw new Error(`Key attribute "${missing}" is missing.`);
  return key;
}

export function previewBulkEdit(
  items: readonly Item[],
  request: BulkExpression,
  keyNames: readonly string[],
): PreviewedItem[] {
  return items.map(item => {
    let key: Item = {};
    try {
      const before = normalizeItem(item);
      key = bulkItemKey(before, keyNames);
      return { key, changes: diffAttributes(before, applyUpdateExpression(before, request)) };
    } catch (error) {
      return { key, error: (error as Error).message };
    }
  });
}

/*
 * Works out in memory what an update expression would do to some items, without sending anything.
 * An item is normalized, its key and the touched paths are checked, then the expression is applied
 * and the result compared with the item before. Whatever throws on the way becomes the error of
 * that one item, so the others still get their preview.
 */
import { formatJsonPath } from '../../../shared/text/documentPath';
import { applyUpdateExpression, parseExpressionPath, updateActionsOf } from '../../../shared/updates';
import { type Item, type ItemPath, keyOfItem, normalizeItem, valueAtPath } from '../../../shared/values';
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
  // A key value of 0 or false counts as present; null, an empty string or an absent attribute does
  // not.
  const missing = keyNames.find(name => !Object.hasOwn(key, name) || key[name] === null || key[name] === '');
  if (missing !== undefined) throw new Error(`Key attribute "${missing}" is missing.`);
  return key;
}

export function previewBulkEdit(
  items: readonly Item[],
  request: BulkExpression,
  { keyNames, partialAttributes = [] }: { keyNames: readonly string[]; partialAttributes?: readonly string[] },
): PreviewedItem[] {
  return items.map(item => {
    // Declared outside the try so that an error found after the key was read can still name its
    // item. If the key itself is at fault, it stays empty.
    let key: Item = {};
    try {
      const before = normalizeItem(item);
      key = bulkItemKey(before, keyNames);
      // Has to run before the expression is applied, so that an item the edit cannot handle gets
      // its reason instead of a misleading diff.
      checkPaths(before, request, partialAttributes);
      return { key, changes: diffAttributes(before, applyUpdateExpression(before, request)) };
    } catch (error) {
      return { key, error: (error as Error).message };
    }
  });
}

/** What the edit changes, and by which clause. */
export function changedPaths({ UpdateExpression = '', ExpressionAttributeNames = {} }: BulkExpression) {
  return updateActionsOf(UpdateExpression).map(({ clause, text }) => {
    // The target ends at the first space or equals sign: "#a.b = :v" gives "#a.b", and "#list[0]"
    // of a REMOVE is taken whole.
    const [target = ''] = text.split(/[\s=]/);
    return { clause, path: parseExpressionPath(target, ExpressionAttributeNames) };
  });
}

/** DynamoDB refuses to remove something from what is not there. */
function checkPaths(item: Item, request: BulkExpression, partialAttributes: readonly string[]): void {
  for (const { clause, path } of changedPaths(request)) {
    const [name, ...inside] = path;
    if (partialAttributes.some(partial => partial === name)) {
      throw new Error(`Only a part of "${name}" was asked for, so the result is not known.`);
    }
    // For a.b.c the parent is a.b, which must exist, while c itself may be absent. A top-level
    // attribute has no parent to check, so removing an absent one passes.
    const parent = [name, ...inside.slice(0, -1)] as ItemPath;
    if (clause === 'REMOVE' && inside.length > 0 && valueAtPath(item, parent) === undefined) {
      throw new Error(`Cannot remove a nested value: "${formatJsonPath(parent)}" does not exist on the item.`);
    }
  }
}

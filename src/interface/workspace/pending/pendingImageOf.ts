import type { ItemOperation, UpdateRequest } from '../../../shared/protocol/tables';
import { applyUpdateExpression, UnsupportedUpdateError } from '../../../shared/updates';
import type { Item } from '../../../shared/values';
import { addedItemOf } from './queuedWrites';

/** What the item will be once the write is saved. The same object for the same write and the same stored item. */
export function pendingImageOf(write: ItemOperation, stored?: Item): Item {
  switch (write.operationType) {
    case 'PUT':
      return write.params.Item;
    case 'UPDATE':
      return updatedItem(write.params, stored ?? write.params.Key);
    case 'DELETE':
      return stored ?? {};
    default:
      return addedItemOf(write) ?? stored ?? {};
  }
}

const updatedItems = new WeakMap<UpdateRequest, WeakMap<Item, Item>>();

function updatedItem(request: UpdateRequest, stored: Item): Item {
  const known = updatedItems.get(request) ?? new WeakMap<Item, Item>();
  updatedItems.set(request, known);
  const item = known.get(stored) ?? applyUpdate(request, stored);
  known.set(stored, item);
  return item;
}

function applyUpdate(request: UpdateRequest, stored: Item): Item {
  try {
    return applyUpdateExpression(stored, request);
  } catch (error) {
    // Only the table can tell what comes of it.
    if (error instanceof UnsupportedUpdateError) return stored;
    throw error;
  }
}

import type { ItemOperationResult } from '../../../../shared/protocol/tables';
import type { Item } from '../../../../shared/values';
import { pendingImageOf } from '../planning/findEditedItem';

/** Attributes that a write removed although the user never saw them: they were added after the item was loaded. */
export function lostAttributes(result: ItemOperationResult, origin: Item | undefined): string[] {
  const replaced = replacedItem(result);
  if (!origin || !replaced) return [];
  const written = pendingImageOf(result);
  return Object.keys(replaced).filter(name => !Object.hasOwn(origin, name) && !Object.hasOwn(written, name));
}

function replacedItem({ operationType, keyChange, result }: ItemOperationResult): Item | undefined {
  if (operationType === 'PUT') return result?.Attributes;
  return keyChange && result?.oldItems?.find(({ Item }) => Item)?.Item;
}

import type { ItemOperationResult } from '../../../../shared/protocol/tables';
import { attributeValuesEqual, type Item, ownMember } from '../../../../shared/values';
import { diffAttributes } from '../../updates/diffAttributes';
import { pendingImageOf } from '../planning/findEditedItem';

/** Attributes whose values the write took away although the user never saw them. */
export function lostAttributes(result: ItemOperationResult, origin: Item | undefined): string[] {
  const replaced = replacedItem(result);
  if (!origin || !replaced) return [];
  const written = pendingImageOf(result, replaced);
  return diffAttributes(replaced, origin)
    .map(({ attribute }) => attribute)
    .filter(name => !attributeValuesEqual(ownMember(replaced, name), ownMember(written, name)));
}

function replacedItem({ operationType, keyChange, result }: ItemOperationResult): Item | undefined {
  if (operationType === 'PUT' || operationType === 'UPDATE') return result?.Attributes;
  return keyChange && result?.oldItems?.find(({ Item }) => Item)?.Item;
}

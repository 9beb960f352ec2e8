import type { MergingStrategy } from '../../../../shared/protocol/transfer';
import type { Item } from '../../../../shared/values';

/** The item to write in the place of a stored one; nothing when that has to stay. */
export function resolveConflict(imported: Item, stored: Item, strategy: MergingStrategy): Item | undefined {
  switch (strategy) {
    case 'Skip Conflicts':
      return undefined;
    case 'Overwrite Conflicts':
      return imported;
    case 'Merge (Prefer Imported Data)':
      return { ...stored, ...imported };
    case 'Merge (Prefer Data in the Table)':
      return { ...imported, ...stored };
  }
}

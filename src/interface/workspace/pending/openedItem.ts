import type { OpenedItem } from '../../../shared/protocol/windows';
import { type RowOrigin, rowSourceOf } from '../rowSource';
import type { RowChange } from './rows/RowChanges';

/** For an editor that opens now on a row of the tab, with the change that waits for it. */
export function openedItem(tab: RowOrigin, change: RowChange | undefined): OpenedItem {
  const opened = { at: Date.now(), isWhole: rowSourceOf(tab).complete };
  if (change?.state !== 'new') return opened;
  const { id, keyChange } = change.write;
  return { ...opened, addition: { id, ...(keyChange && { oldKey: keyChange.oldKey }) } };
}

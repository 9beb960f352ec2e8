import type { OpenedItem } from '../../../shared/protocol/windows';
import type { Item } from '../../../shared/values';
import { notifyWarning } from '../../state/Notifications';
import { type RowOrigin, rowSourceOf } from '../rowSource';
import { isKnownWhole } from '../wholeItems';
import { pendingImageOf } from './pendingImageOf';
import type { ShownRows } from './rows/ShownRows';

export interface OpenedRow {
  /** The row to edit, which stands elsewhere when the item waits for another key. */
  row: Item;
  opened: OpenedItem;
}

/** For an editor that opens now on a row of the tab. Nothing when it cannot be edited now, which the user is told. */
export function openRow(tab: RowOrigin, rows: ShownRows, shown: Item): OpenedRow | undefined {
  const shownChange = rows.changeOf(shown);
  if (shownChange?.state === 'deleted' && shownChange.write.isLoading) {
    const { keyChange } = shownChange.write;
    notifyWarning(keyChange ? 'This item was just getting another key.' : 'This row was just being deleted.');
    return undefined;
  }
  if (shownChange?.write.replaces?.keyChange) {
    notifyWarning(
      'This item was to get another key before you deleted it, so it was not opened. Discard its deletion first.',
    );
    return undefined;
  }
  const row = rows.editedFor(shown);
  const change = rows.changeOf(row);
  const opened = { at: Date.now(), isWhole: rowSourceOf(tab).complete || isKnownWhole(row) };
  if (!change) return { row, opened };
  const { id, keyChange, replaces = change.write } = change.write;
  if (change.state !== 'new') {
    const changedNames = Object.keys(pendingImageOf(replaces));
    return { row, opened: { ...opened, changeId: id, changedNames } };
  }
  const move = keyChange && { changeId: id, addition: { id, oldKey: keyChange.oldKey } };
  return { row, opened: { ...opened, ...(move ?? { addition: { id } }) } };
}

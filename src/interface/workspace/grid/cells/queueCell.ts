import { messageOf } from '../../../../shared/text/causes';
import { attributeValuesEqual, keyFingerprint, keyOfItem, normalizeItem, ownMember } from '../../../../shared/values';
import { notifyInfo, notifyWarning, withdrawNoticeWhen } from '../../../state/Notifications';
import { keyAttributeNames, type TabRecord } from '../../../state/tabs';
import { dismissToast } from '../../../ui';
import { formatKeyText } from '../../history/entryTexts';
import { waitingIn } from '../../pending/notices/notifySave';
import type { ShownRows } from '../../pending/rows/ShownRows';
import type { UpdatesManager } from '../../types';
import type { RowIdentities } from '../rows/useRowIdentities';
import type { RowSelection } from '../rows/useRowSelection';
import { type EditedCell, excerptOf, imageOf } from './editedCell';
import { offerTypedText } from './offerTypedText';

interface CellPlace {
  tab: TabRecord;
  updatesManager: UpdatesManager;
}

export interface CellRows extends CellPlace {
  rows: ShownRows;
  identities: RowIdentities;
  selection: RowSelection;
  /** Absent when the rows can be changed. */
  whyReadOnly: string | undefined;
}

/**
 * Lets the change wait to be saved, and gives the cell with it; nothing when it was refused. Without an index, the item
 * has left the rows.
 */
export function queueCell(cell: EditedCell, rowIndex: number | undefined, place: CellRows): EditedCell | undefined {
  const { tab, rows, identities, selection, whyReadOnly, updatesManager } = place;
  const { row, column } = cell;
  const isGone = rowIndex === undefined;
  try {
    if (whyReadOnly) throw new Error(whyReadOnly);
    const image = imageOf(cell);
    const isUnchanged = attributeValuesEqual(ownMember(row, column.name), ownMember(image, column.name));
    const shown = isGone ? undefined : rows.at(rowIndex);
    const isSeen =
      !shown || attributeValuesEqual(ownMember(rows.editedFor(shown), column.name), ownMember(row, column.name));
    // The text from before would otherwise vanish behind the newer one.
    if (isUnchanged && !isSeen) throw new Error(changedSince(column.name));
    const enqueue = () => updatesManager.enqueue(tab.tablePath, 'PUT', image, true, row, 'grid');
    const id = isUnchanged ? undefined : isGone ? keepText(cell, place) : enqueue();
    if (id === '') return undefined;
    // Whoever types the stored value back has nothing to save.
    const isWaiting = () =>
      updatesManager.getEnqueuedByTable(tab.tablePath).some(write => write.id === id && !write.isLoading);
    if (isGone && isWaiting()) {
      const text = 'Your change waits to be saved. Its item may be out of view.';
      notifyInfo(text, undefined, waitingIn(tab.tablePath));
      withdrawNoticeWhen(() => !isWaiting(), 'info', waitingIn(tab.tablePath));
    }
    if (isUnchanged) updatesManager.retype(tab.tablePath, row, column.name);
    dismissToast(offerOf(cell, place));
    const saved = { ...cell, row: image, untouched: cell.draft };
    if (isGone || !shown || rows.changeOf(shown)?.state !== 'new') return saved;
    const identity = identities.of(image);
    if (identity !== cell.identity) selection.renameRow(rowIndex, identity);
    return { ...saved, identity };
  } catch (error) {
    refuseCell(messageOf(error), place);
    return undefined;
  }
}

/** Says why nothing was queued, until something is. */
function refuseCell(reason: string, { tab, updatesManager }: CellPlace): void {
  // Those that are only being sent stay the same.
  const changes = () => updatesManager.getEnqueuedByTable(tab.tablePath).map(({ params }) => params);
  const known = new Set(changes());
  notifyWarning(reason);
  withdrawNoticeWhen(() => changes().some(change => !known.has(change)), 'warning', reason);
}

const changedSince = (name: string) =>
  `"${name}" changed since you opened this item, so nothing was queued. Open it again.`;

/** What was typed into a cell before is of no interest once it has got its text. */
function offerOf({ row, column, opened }: EditedCell, { tab, updatesManager }: CellPlace): string {
  const { addition } = opened;
  const oldKey = addition?.oldKey === undefined ? undefined : normalizeItem(addition.oldKey);
  const key = updatesManager.firstKeyOf(tab.tablePath, oldKey ?? keyOfItem(row, keyAttributeNames(tab.schema)));
  // A new item may have the key of a stored one.
  return JSON.stringify([tab.tablePath, keyFingerprint(key), column.key, addition !== undefined && !oldKey]);
}

/** The cell with the key that its item has got since it was opened, by a save or an undo. */
export function followCell(cell: EditedCell, { tab, identities, updatesManager }: CellRows): EditedCell {
  const row = updatesManager.follow(tab.tablePath, cell.row, cell.opened);
  // All that has become of its key so far is known.
  return { ...cell, row, opened: { ...cell.opened, at: Date.now() + 1 }, identity: identities.of(row) };
}

/** Tells that the cell was left without saving. Its text can still be kept. */
export function offerCellText(cell: EditedCell, place: CellPlace): void {
  const { row, column, draft, opened } = cell;
  const { tablePath, schema } = place.tab;
  const message = () => {
    const followed = place.updatesManager.follow(tablePath, row, opened);
    const item = formatKeyText(keyOfItem(followed, keyAttributeNames(schema)));
    return `You left "${column.name}" of ${item} without saving what you had typed: ${excerptOf(draft.text)}`;
  };
  offerTypedText(message, { id: offerOf(cell, place), tablePath, keep: () => keepText(cell, place) !== '' });
}

/** Gives the id of the write, or an empty text when it was refused. The table may be out of view by now. */
function keepText(cell: EditedCell, { tab, updatesManager }: CellPlace): string {
  const place = { tablePath: tab.tablePath, keySchema: tab.schema?.KeySchema };
  try {
    const { row: unedited, opened } = cell;
    const change = { item: imageOf(cell), unedited, opened, isLate: true, source: 'grid' as const };
    return updatesManager.editElsewhere(place, change);
  } catch (error) {
    refuseCell(messageOf(error), { tab, updatesManager });
    return '';
  }
}

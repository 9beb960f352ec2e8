import type { ItemOperation } from '../../../../shared/protocol/tables';
import { countOf } from '../../../../shared/text/countOf';
import { type Item, keyFingerprint, keyOfItem } from '../../../../shared/values';
import type { NewWrite } from '../../../state/operations';
import { pendingImageOf } from '../pendingImageOf';
import { EditedTable } from './EditedTable';
import { writeOfRow } from './findEditedItem';
import { isOtherItem } from './isOtherItem';
import { transferChanges } from './transferChanges';
import { type Notice, noticeOfRefusal, type Origin, type PendingState, refuse, type WritePlan } from './WritePlan';

interface ItemDeletion {
  /** For the write that may come of it. */
  id: string;
  /** The row, or its key. */
  row: Item;
}

/** What becomes of one row. */
interface Deletion {
  /** Stands for the stored item, which may have several rows: a changed key has two. */
  item: string;
  /** Of the write that deletes the item; empty when there is none to delete. */
  id: string;
  /** The id of an earlier write that is no longer wanted. */
  dropped?: string | undefined;
  added?: NewWrite;
  origin?: Origin | undefined;
}

interface DeletePlan extends Pick<WritePlan, 'queue' | 'notices'> {
  /** Of the writes that delete. */
  ids: string[];
  /** The writes with the items that the user saw. */
  origins: { id: string; origin: Origin }[];
}

/** Decides how rows are deleted. A row that must not be deleted now stays, and the others go. */
export function planDeletes(state: PendingState, deletions: readonly ItemDeletion[]): DeletePlan {
  const notices: Notice[] = [];
  const tryTo = <T>(plan: () => T): T | undefined => {
    try {
      return plan();
    } catch (error) {
      const notice = noticeOfRefusal(error);
      // Each row may have a reason of its own.
      if (notices.length === 0) notices.push(notice);
      return undefined;
    }
  };
  const table = tryTo(() => new EditedTable(state));
  if (!table) return { ids: [], origins: [], queue: [], notices };
  const fetched = table.fetchedItems(deletions.map(({ row }) => row));
  const all = deletions.flatMap((deletion, index) => tryTo(() => planDeletion(table, deletion, fetched[index])) ?? []);
  const planned = [...new Map(all.map(deletion => [deletion.item, deletion])).values()];
  const discarded = planned.filter(({ id }) => id === '').length;
  if (discarded > 0) notices.push({ kind: 'info', text: `${countOf(discarded, 'new item')} discarded.` });
  return {
    ids: planned.map(({ id }) => id).filter(id => id !== ''),
    origins: planned.flatMap(({ id, origin }) => (origin ? [{ id, origin }] : [])),
    queue: [
      { type: 'DISCARD_MANY', ids: planned.flatMap(({ dropped }) => dropped ?? []) },
      { type: 'ADD_MANY', writes: planned.flatMap(({ added }) => added ?? []) },
    ],
    notices,
  };
}

function planDeletion(table: EditedTable, { id, row }: ItemDeletion, loaded: Item = row): Deletion {
  table.requireEditableRows();
  if (!table.hasCompleteKey(row)) throw refuse('This row has no key, so it cannot be deleted.');
  const previous = writeOfRow(table, row);
  if (!previous && table.source.partialAttributes.length === 0 && isOtherItem(table, row, loaded)) {
    throw refuse('Another item may have this key now, so it stays.');
  }
  const key = keyOfItem(previous?.keyChange?.oldKey ?? row, table.keyNames);
  const item = keyFingerprint(key);
  if (previous?.operationType === 'DELETE') return { item, id: previous.id };
  if (previous?.isInsert) return { item, id: '', dropped: previous.id };

  const { tablePath, tab } = table.state;
  const added: NewWrite = {
    tablePath,
    id,
    operationType: 'DELETE',
    params: key,
    options: { place: tab?.place, source: 'grid', replaces: previous },
  };
  const seen = previous ? originOfChanged(table.state, previous) : { item: loaded, whole: loaded };
  // What is not loaded now may have changed since it was known.
  const origin = table.source.complete ? seen : seen && { item: seen.item };
  return { item, id, dropped: previous?.id, added, origin };
}

/** The row has shown the user's own values also where others have changed the same since. */
function originOfChanged({ origins }: PendingState, change: ItemOperation): Origin | undefined {
  const origin = origins.get(change.id);
  if (!origin?.whole || origin.told?.isSeen) return origin;
  const { item, whole, unseen = [] } = origin;
  const { conflicts } = transferChanges({ from: item, to: pendingImageOf(change, item), onto: whole });
  return { ...origin, unseen: [...unseen, ...conflicts] };
}

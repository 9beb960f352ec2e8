import type { RowChange } from '../pending/rows/RowChanges';

/** The ground of a row says what waits to be saved; its text fades while the change is on its way. */
export function rowLook(change: RowChange | undefined): string {
  if (!change) return '';
  return change.write.isLoading ? `${looks[change.state]} opacity-60` : looks[change.state];
}

const looks = {
  new: '[--row-ground:var(--row-new)]',
  changed: '[--row-ground:var(--row-changed)]',
  deleted: '[--row-ground:var(--row-deleted)] [&_.grid-cell]:line-through',
};

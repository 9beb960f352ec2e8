import type { Item } from '../../../shared/values';

/** The ground of a row says what waits to be saved; its text fades while the change is on its way. */
export function rowLook(row: Item, savingIds: ReadonlySet<unknown>): string {
  const isSaving = savingIds.has(row.__sorvanta__operationId);
  return isSaving ? `${stateLook(row)} opacity-60` : stateLook(row);
}

function stateLook(row: Item): string {
  if (row.__sorvanta__deleted) return '[--row-ground:var(--row-deleted)] [&_.grid-cell]:line-through';
  if (row.__sorvanta__phantom) return '[--row-ground:var(--row-new)]';
  return row.__sorvanta__overwrite ? '[--row-ground:var(--row-changed)]' : '';
}

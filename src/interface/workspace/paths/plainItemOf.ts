import { type Item, normalizeItem } from '../../../shared/values';

/** What the row shows: its unsaved image when it has one. */
export function pendingImage(row: Item): Item {
  // Whoever marks a row gives it a whole item.
  return (row.__sorvanta__overwrite as Item | undefined) ?? row;
}

/** The item that a row stands for, as the user sees it and without the marks of the grid. */
export function plainItemOf(row: Item | undefined): Item {
  return normalizeItem(row ? pendingImage(row) : {}, { stripSorvantaMeta: true });
}

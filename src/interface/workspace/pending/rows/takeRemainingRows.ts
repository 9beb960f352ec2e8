import type { Item } from '../../../../shared/values';
import { notifyInfo } from '../../../state/Notifications';
import type { ShownRows } from './ShownRows';

/** Hands on those of the chosen rows that the table will hold once everything is saved. */
export function takeRemainingRows(
  shown: ShownRows,
  chosenRows: readonly Item[],
  take: (rows: readonly Item[]) => void,
): void {
  const remaining = shown.remainingOf(chosenRows);
  if (remaining.length > 0 || chosenRows.length === 0) take(remaining);
  else notifyInfo('The selected rows were waiting to be deleted, or to get another key.');
}

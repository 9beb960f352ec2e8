import type { RecentWrites } from '../../../../shared/protocol/tables';
import { parseTablePath } from '../../../../shared/text/tablePath';
import { notifyInfo, notifyWarning } from '../../../state/Notifications';
import { randomId } from '../../../utils/randomId';
import { formatKeyText } from '../../history/entryTexts';
import type { PendingContext } from '../PendingServices';
import { historyEntryId, recordWrites } from './recordWrites';

const MAX_KEYS = 3;

/** Adds to the history what was saved while no page listened, and tells of a save that was cut off. */
export function receiveRecentWrites(context: PendingContext, save: RecentWrites): void {
  const { tablePath, keyNames, results, isRunning, total } = save;
  const known = new Map(context.history.getState().entries[tablePath]?.map(entry => [entry.id, entry]));
  const news = results.filter(({ id }) => !known.has(historyEntryId(id)));
  const knownBatch = results.map(({ id }) => known.get(historyEntryId(id))?.batchId).find(Boolean);
  const batchId = knownBatch ?? (total > 1 ? randomId(2) : undefined);
  const recorded = recordWrites(context, news, { batchId, keyNames, isLate: true });
  if (isRunning) return;
  const isNews = recorded.some(({ entries }) => entries.length > 0);
  if (save.saved + save.failed < total) notifyWarning(cutOffText(save));
  else if (isNews) notifyInfo(savedText(save));
}

function cutOffText(save: RecentWrites): string {
  const outcome = `Sorvanta ended during a save. ${savedText(save)}`;
  const { length } = save.unanswered;
  if (length === 0) return outcome;
  const keys = save.unanswered.slice(0, MAX_KEYS).map(formatKeyText).join('; ');
  const others = length > MAX_KEYS ? ` and ${length - MAX_KEYS} more` : '';
  const subject = length === 1 ? 'One change' : `${length} changes`;
  return `${outcome} ${subject} had no answer yet and may or may not be saved: look at ${keys}${others}.`;
}

function savedText({ tablePath, saved, total }: RecentWrites): string {
  const { tableName } = parseTablePath(tablePath);
  if (saved === 0) return `No change of ${tableName} is known to be saved.`;
  const count = total === 1 ? 'One change' : `${saved} of ${total} changes`;
  return `${count} of ${tableName} ${saved === 1 ? 'was' : 'were'} saved, and can be seen in the change history.`;
}

import { createHash } from 'node:crypto';
import type { ScheduledExport } from '../../../shared/protocol/transfer';
import { parseTablePath } from '../../../shared/text/tablePath';

type Named = Pick<ScheduledExport, 'id' | 'tablePath' | 'format'>;

/** What the names of all files of a schedule begin with: the table for the user, the digest for nobody else's file. */
function stemOf({ id, tablePath }: Named): string {
  const tableName = parseTablePath(tablePath).tableName || 'table';
  const readable = tableName.replace(/[^\w.-]/g, '_').slice(0, 120);
  return `${readable}-${createHash('sha256').update(id).digest('hex')}`;
}

/** Names the file of a run by its beginning, in local time. The suffix tells apart what began in the same second. */
export function scheduledExportFileName(schedule: Named, startedAt: Date, suffix: number): string {
  const digits = (...parts: number[]) => parts.map(part => String(part).padStart(2, '0')).join('');
  const date = digits(startedAt.getFullYear(), startedAt.getMonth() + 1, startedAt.getDate());
  const time = digits(startedAt.getHours(), startedAt.getMinutes(), startedAt.getSeconds());
  return `${stemOf(schedule)}-${date}-${time}${suffix > 0 ? `-${suffix}` : ''}.${schedule.format}`;
}

/** The files of the schedule among these, in its present format, oldest first by their names. */
export function exportFilesOf(schedule: Named, names: readonly string[]): string[] {
  const stem = `${stemOf(schedule)}-`;
  const files = names.flatMap(name => {
    if (!name.startsWith(stem)) return [];
    const [, time, suffix = 0, format] = /^(\d{8}-\d{6})(?:-(\d+))?\.(\w+)$/.exec(name.slice(stem.length)) ?? [];
    return time && format === schedule.format ? [{ name, time, suffix: Number(suffix) }] : [];
  });
  const inOrder = files.sort((a, b) => (a.time === b.time ? a.suffix - b.suffix : a.time < b.time ? -1 : 1));
  return inOrder.map(({ name }) => name);
}

/** What runs of the schedule have left behind that ended with the whole program. */
export function unfinishedFilesOf(schedule: Named, names: readonly string[]): string[] {
  return names.filter(name => name.startsWith(`.${stemOf(schedule)}-`) && name.endsWith('.export.tmp'));
}

import { tablePathText } from '../../../shared/text/tablePath';
import type { TableListEntry } from '../../state/tabs';
import type { NativeOption } from '../../ui';

/** Every table that can be chosen for a schedule, whichever profile it belongs to. */
export function scheduleTableOptions(tables: readonly TableListEntry[]): NativeOption<string>[] {
  return tables
    .map(({ tablePath }) => ({ value: tablePath, label: tablePathText(tablePath) }))
    .sort((a, b) => a.label.localeCompare(b.label));
}

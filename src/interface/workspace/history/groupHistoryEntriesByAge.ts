import type { ItemHistoryEntry } from '../types';

const MINUTE = 60_000;

export interface HistoryGroup {
  label: string;
  entries: ItemHistoryEntry[];
}

/** Parts the entries wherever the label of their age changes; `now` is in milliseconds since 1970. */
export function groupHistoryEntriesByAge(entries: readonly ItemHistoryEntry[], now: number): HistoryGroup[] {
  const groups: HistoryGroup[] = [];
  for (const entry of entries) {
    const label = ageLabel(entry.at, now);
    const group = groups.at(-1);
    if (group?.label === label) group.entries.push(entry);
    else groups.push({ label, entries: [entry] });
  }
  return groups;
}

function ageLabel(at: number, now: number): string {
  const age = now - at;
  if (age < MINUTE) return 'Just now';
  if (age < 10 * MINUTE) return 'Last 10 minutes';
  if (age < 60 * MINUTE) return 'Last hour';
  return new Date(at).toDateString() === new Date(now).toDateString() ? 'Earlier today' : 'Earlier';
}

import type { ItemHistoryEntry } from '../types';

const MINUTE = 60_000;

/** Parts the entries wherever the label of their age changes; `now` is in milliseconds since 1970. */
export function groupHistoryEntriesByAge(entries: readonly ItemHistoryEntry[], now: number): ItemHistoryEntry[][] {
  const groups: ItemHistoryEntry[][] = [];
  let lastLabel: string | undefined;
  for (const entry of entries) {
    const label = ageLabel([entry], now);
    if (label === lastLabel) groups.at(-1)?.push(entry);
    else groups.push([entry]);
    lastLabel = label;
  }
  return groups;
}

/** What is true of the oldest entry is true of all. */
export function ageLabel(entries: readonly ItemHistoryEntry[], now: number): string {
  const oldest = Math.min(...entries.map(({ at }) => at));
  const age = now - oldest;
  if (age < MINUTE) return 'Just now';
  if (age < 10 * MINUTE) return 'Last 10 minutes';
  if (age < 60 * MINUTE) return 'Last hour';
  return new Date(oldest).toDateString() === new Date(now).toDateString() ? 'Earlier today' : 'Earlier';
}

import type { ProfileRecord } from '../../../state/tabs';

/**
 * The regions that other profiles call their own or have tables in, separated by blanks. What is excluded is excluded
 * for all profiles, so nobody is offered to exclude these because one account doesn't use them.
 */
export function regionsOfOthers(profiles: readonly ProfileRecord[], profileName: string): string {
  const names = new Set<string>();
  for (const { name, defaultRegion, regions } of profiles) {
    if (name === profileName) continue;
    for (const region of regions) {
      if (region.tables.length > 0 || (region.name === defaultRegion && !region.disabled)) names.add(region.name);
    }
  }
  return [...names].join(' ');
}

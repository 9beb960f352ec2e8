import type { ProfileLoadErrorRecord, RegionSummary } from '../../../../shared/protocol/connections';
import { isRegionDisabledError, safeErrorMessage, summarizeRegionError } from '../../../platform/safeErrors';
import { sortNames } from './regionTexts';

/** Regions that could not be loaded for the same reason. */
export interface RegionErrorGroup {
  key: string;
  /** That of the first region. */
  error: ProfileLoadErrorRecord;
  /** Their names, in alphabetical order. */
  regions: string[];
  /** Speaks of all the regions. */
  message: string;
  /** The account does not use these regions, so the program need not look there. */
  excludable: boolean;
}

/** Gathers equal failures, so that one cause in twenty regions is told once. */
export function groupRegionErrors(regions: readonly RegionSummary[], profileName: string): RegionErrorGroup[] {
  const groups = new Map<string, { error: ProfileLoadErrorRecord; names: string[] }>();
  for (const { name, error, stale, disabled } of regions) {
    if (!error || stale || disabled) continue;
    const key = `${error.code}::${safeErrorMessage(error).replaceAll(name, '{region}')}`;
    const group = groups.get(key);
    if (group) group.names.push(name);
    else groups.set(key, { error, names: [name] });
  }
  return [...groups].map(([key, { error, names }]) => {
    const sorted = sortNames(names);
    const message = summarizeRegionError(error, sorted, profileName);
    return { key, error, regions: sorted, message, excludable: isRegionDisabledError(error) };
  });
}

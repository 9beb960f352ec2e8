import type { OpenedRegions, RegionTablesRequest } from '../../../shared/protocol/connections';
import { parseTablePath } from '../../../shared/text/tablePath';
import type { ChannelSender } from '../../platform';
import type { ProfileRecord } from './types';

/** Whoever passes on the request for a region's tables. */
export interface RegionTablesSender {
  send(channel: 'REGION_TABLES_REQUEST', request: RegionTablesRequest): void;
}

export function requestRegionTables(
  sender: RegionTablesSender,
  profileName: string,
  region: string,
  force = false,
): void {
  sender.send('REGION_TABLES_REQUEST', { profileName, region, force });
}

/** Tells the backend which regions to list first the next time. */
export function sendOpenedRegions(sender: ChannelSender, profileKey: string, regions: OpenedRegions['regions']): void {
  sender.send('OPENED_REGIONS_CHANGED', { profileKey, regions });
}

/** The region of the table, when it is known but has not listed its tables yet. */
export function pendingRegionOf(
  profiles: readonly ProfileRecord[],
  tablePath: string,
): { profileName: string; region: string } | undefined {
  const { profileName, region } = parseTablePath(tablePath);
  const profile = profiles.find(({ name }) => name === profileName);
  const isPending = profile?.regions.some(({ name, pending }) => name === region && pending);
  return isPending ? { profileName, region } : undefined;
}

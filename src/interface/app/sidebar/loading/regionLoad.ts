import type { ProfileRecord, RegionRecord } from '../../../state/tabs';

/** One region of one profile, as a text. */
export type RegionKey = string;

/** No name of a profile holds this character. */
const SEPARATOR = '\0';

export function regionKeyOf(profileName: string, region: string): RegionKey {
  return profileName + SEPARATOR + region;
}

export function parseRegionKey(key: RegionKey): { profileName: string; region: string } {
  const [profileName = '', region = ''] = key.split(SEPARATOR);
  return { profileName, region };
}

/** How far the regions have listed their tables. */
export interface RegionLoad {
  /** Regions that wait until somebody asks for them. */
  notLoaded: RegionKey[];
  /** How many profiles those belong to. */
  profiles: number;
  /** How many regions are at it. */
  loading: number;
}

export function regionLoadOf(profiles: readonly Pick<ProfileRecord, 'name' | 'regions'>[]): RegionLoad {
  const waiting = profiles
    .map(({ name, regions }) => regions.filter(isNotLoaded).map(region => regionKeyOf(name, region.name)))
    .filter(keys => keys.length > 0);
  const loading = profiles.reduce((sum, { regions }) => sum + regions.filter(region => region.loading).length, 0);
  return { notLoaded: waiting.flat(), profiles: waiting.length, loading };
}

function isNotLoaded({ pending, loading, error, disabled }: RegionRecord): boolean {
  return Boolean(pending && !loading && !error && !disabled);
}

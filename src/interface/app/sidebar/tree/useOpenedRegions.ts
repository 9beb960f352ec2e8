import { platform } from '../../../platform';
import { type RegionRecord, sendOpenedRegions } from '../../../state/tabs';
import { readStoredJson, storeIfPossible } from '../../../utils/storedJson';
import { useStateOf } from '../useStateOf';

/**
 * The names of the profile's regions that are open in the tree, and a way to open or close one. Both are remembered.
 * A profile that comes for the first time shows the first tables it has.
 */
export function useOpenedRegions(
  profileName: string,
  regions: readonly RegionRecord[],
): [string[], (region: string) => void] {
  const storageKey = `OPENED_TABLES_${profileName}`;
  const [opened, setOpened] = useStateOf(profileName, () => readNames(storageKey) ?? firstWithTables(regions));

  function toggle(region: string): void {
    const names = opened.includes(region) ? opened.filter(name => name !== region) : [...opened, region];
    setOpened(names);
    storeIfPossible(storageKey, JSON.stringify(names));
    sendOpenedRegions(platform.channelClient, profileName, names);
  }
  return [opened, toggle];
}

/** Nothing when there is no choice to remember. */
function readNames(storageKey: string): string[] | undefined {
  if (localStorage.getItem(storageKey) === null) return undefined;
  const stored = readStoredJson(storageKey);
  return Array.isArray(stored) ? stored.filter(name => typeof name === 'string') : [];
}

function firstWithTables(regions: readonly RegionRecord[]): string[] {
  const first = regions.find(({ tables }) => tables.length > 0);
  return first ? [first.name] : [];
}

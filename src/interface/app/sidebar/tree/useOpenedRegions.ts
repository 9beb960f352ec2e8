import { platform } from '../../../platform';
import { type RegionRecord, sendOpenedRegions } from '../../../state/tabs';
import { pageStorage } from '../../../utils/pageStorage';
import { useStateOf } from '../useStateOf';

/**
 * The names of the profile's regions that are open in the tree, and a way to open or close one. Both are remembered.
 * A profile that comes for the first time shows the first tables it has.
 */
export function useOpenedRegions(
  profileName: string,
  regions: readonly RegionRecord[],
): [readonly string[], (region: string) => void] {
  const remembered = pageStorage.openedRegions.of(profileName);
  const [known, setOpened] = useStateOf(profileName, () => remembered.read());
  const opened = known ?? firstWithTables(regions);
  // Its tables may come late. Once it is open, one that comes later still does not take its place.
  if (!known && opened.length > 0) setOpened(opened);

  function toggle(region: string): void {
    const names = opened.includes(region) ? opened.filter(name => name !== region) : [...opened, region];
    setOpened(names);
    remembered.write(names);
    sendOpenedRegions(platform.channelClient, profileName, names);
  }
  return [opened, toggle];
}

function firstWithTables(regions: readonly RegionRecord[]): string[] {
  const first = regions.find(({ tables }) => tables.length > 0);
  return first ? [first.name] : [];
}

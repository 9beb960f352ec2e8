import { platform } from '../../../platform';
import { sendOpenedRegions } from '../../../state/tabs';
import { readStoredJson, storeIfPossible } from '../../../utils/storedJson';
import { useStateOf } from '../useStateOf';

/** The names of the profile's regions that are open in the tree, and a way to open or close one. Both are remembered. */
export function useOpenedRegions(profileName: string): [string[], (region: string) => void] {
  const storageKey = `OPENED_TABLES_${profileName}`;
  const [opened, setOpened] = useStateOf(profileName, () => readNames(storageKey));

  function toggle(region: string): void {
    const regions = opened.includes(region) ? opened.filter(name => name !== region) : [...opened, region];
    setOpened(regions);
    storeIfPossible(storageKey, JSON.stringify(regions));
    sendOpenedRegions(platform.channelClient, profileName, regions);
  }
  return [opened, toggle];
}

function readNames(storageKey: string): string[] {
  const stored = readStoredJson(storageKey);
  return Array.isArray(stored) ? stored.filter(name => typeof name === 'string') : [];
}

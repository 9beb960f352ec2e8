import { useCallback, useState } from 'react';
import { storeIfPossible } from '../../../utils/storedJson';

const STORAGE_KEY = 'TABLE_SELECTOR_ALL_PROFILES';

/** Whether the filter looks for tables in every profile, and a way to change that. It is remembered. */
export function useAllProfilesSwitch(): [boolean, () => void] {
  const [isOn, setOn] = useState(() => localStorage.getItem(STORAGE_KEY) !== 'false');
  const flip = useCallback(() => {
    setOn(!isOn);
    storeIfPossible(STORAGE_KEY, String(!isOn));
  }, [isOn]);
  return [isOn, flip];
}

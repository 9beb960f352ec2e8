import { useCallback } from 'react';
import { pageStorage } from '../../../utils/pageStorage';
import { useStoredValue } from '../../../utils/storage/useStoredValue';

/** Whether the filter looks for tables in every profile, and a way to change that. It is remembered. */
export function useAllProfilesSwitch(): [boolean, () => void] {
  const [isOn, setOn] = useStoredValue(pageStorage.isFilterForAllProfiles);
  return [isOn, useCallback(() => setOn(!isOn), [isOn, setOn])];
}

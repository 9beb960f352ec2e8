import { useContext } from 'react';
import { platform } from '../../../platform';
import { getSelectedProfile, TabsContext } from '../../../state/tabs';
import { useStoreSelector } from '../../../utils/createReducerContext';
import { ReloadNotice } from '../parts/ReloadNotice';
import { SettingBlock } from '../parts/SettingBlock';
import { useReloadNotice } from '../parts/useReloadNotice';
import { useSetting } from '../parts/useSetting';
import { ExcludedRegionsPicker } from './ExcludedRegionsPicker';

export function ExcludedRegions() {
  const { dispatch } = useContext(TabsContext.storeContext);
  const regions = useStoreSelector(TabsContext, state => getSelectedProfile(state)?.regions);
  const [excluded, setExcludedRegions] = useSetting('excludedRegions');
  const [isIncludedAgain, setIncludedAgain] = useReloadNotice();

  function change(excludedRegions: string[]): void {
    // What is excluded disappears at once, but nobody has looked for the tables of the others.
    if (excluded.some(name => !excludedRegions.includes(name))) setIncludedAgain(true);
    setExcludedRegions(excludedRegions);
    dispatch({ type: 'CHANGE_EXCLUDED_REGIONS', excludedRegions });
    platform.channelClient.send('CHANGE_EXCLUDED_REGIONS', excludedRegions);
  }

  return (
    <SettingBlock title="Excluded Regions" hint="Select which regions should be excluded">
      <ExcludedRegionsPicker options={regions ?? []} defaultValue={excluded} setSelectedValues={change} />
      <ReloadNotice isVisible={isIncludedAgain} />
    </SettingBlock>
  );
}

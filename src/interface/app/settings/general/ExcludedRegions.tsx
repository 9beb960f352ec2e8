/*
 * Connects the region picker to the excluded regions in the tabs store. The picker reports the
 * whole new selection; change compares it with the current one and hands on only the differences.
 * The reload notice appears just for regions that are included again.
 */
import { useContext } from 'react';
import { getSelectedProfile, readExcludedRegions, TabsContext } from '../../../state/tabs';
import { useStoreSelector } from '../../../utils/createReducerContext';
import { ReloadNotice } from '../parts/ReloadNotice';
import { SettingBlock } from '../parts/SettingBlock';
import { useReloadNotice } from '../parts/useReloadNotice';
import { changeExcludedRegions } from './changeExcludedRegions';
import { ExcludedRegionsPicker } from './ExcludedRegionsPicker';

export function ExcludedRegions() {
  const { dispatch } = useContext(TabsContext.storeContext);
  // Undefined while no profile is selected; the picker then gets an empty list and offers its
  // built-in regions.
  const regions = useStoreSelector(TabsContext, state => getSelectedProfile(state)?.regions);
  const excluded = readExcludedRegions(useStoreSelector(TabsContext, state => state.excludedRegions));
  const [isIncludedAgain, setIncludedAgain] = useReloadNotice();

  // With a and b excluded, a new selection of b and c gives added = [c] and removed = [a], so the
  // notice shows.
  function change(names: string[]): void {
    const added = names.filter(name => !excluded.includes(name));
    const removed = excluded.filter(name => !names.includes(name));
    // What is excluded disappears at once, but nobody has looked for the tables of the others.
    if (removed.length > 0) setIncludedAgain(true);
    changeExcludedRegions(dispatch, { added, removed });
  }

  return (
    <SettingBlock title="Excluded Regions" hint="Select which regions should be excluded">
      <ExcludedRegionsPicker options={regions ?? []} defaultValue={excluded} setSelectedValues={change} />
      <ReloadNotice isVisible={isIncludedAgain} />
    </SettingBlock>
  );
}

/*
 * Lets the user pick the default profile from those loaded in the tabs store. The choice is saved
 * as a setting and also makes that profile the current one at once.
 */
import { useContext } from 'react';
import { TabsContext } from '../../../state/tabs';
import { Select } from '../../../ui';
import { useStoreSelector } from '../../../utils/createReducerContext';
import { SettingBlock } from '../parts/SettingBlock';
import { useTextSetting } from '../parts/useSetting';

/** More names than one can look through at a glance. */
const LONG_LIST = 30;

/**
 * A stored name that is not among the loaded profiles is passed as undefined, so the list shows no
 * selection for it. The search appears from 31 profiles on.
 */
export function DefaultProfile() {
  const { dispatch } = useContext(TabsContext.storeContext);
  const profiles = useStoreSelector(TabsContext, state => state.profiles);
  const [defaultProfile, setDefaultProfile] = useTextSetting('defaultProfile');

  // Both steps are needed: the setting keeps the choice, the dispatch switches the open view.
  function choose(profileName: string): void {
    setDefaultProfile(profileName);
    dispatch({ type: 'CHANGE_CURRENT_PROFILE_V2', profileName });
  }

  return (
    <SettingBlock title="Default Profile" hint="Set your default profile">
      <Select
        aria-label="Default profile"
        options={profiles.map(({ name }) => ({ value: name, label: name }))}
        value={profiles.some(({ name }) => name === defaultProfile) ? defaultProfile : undefined}
        onChange={choose}
        isSearchable={profiles.length > LONG_LIST}
      />
    </SettingBlock>
  );
}

/*
 * Hosts the editor for the profiles to load, together with a button that requests the profiles
 * again through the tabs store.
 */
import { useContext } from 'react';
import { TabsContext } from '../../../state/tabs';
import { Button, HelperText } from '../../../ui';
import { getSetting } from '../../../utils/SettingsProvider';
import { IncludedProfilesEditor } from '../../profiles/included/IncludedProfilesEditor';
import { textsOf } from '../../profiles/textsOf';
import { SettingBlock } from '../parts/SettingBlock';

/**
 * The candidate names are read from the settings during render and turned into a list of texts.
 * This is no subscription, so a later change to them shows with the next render.
 */
export function IncludedProfiles() {
  const { dispatch } = useContext(TabsContext.storeContext);
  return (
    <SettingBlock title="Included AWS Profiles">
      <IncludedProfilesEditor allProfiles={textsOf(getSetting('potentialProfiles'))} />
      <HelperText>List of AWS profiles that Sorvanta should load.</HelperText>
      <Button className="self-start" onClick={() => dispatch({ type: 'PROFILES_REQUEST' })}>
        Reload profiles
      </Button>
    </SettingBlock>
  );
}

/*
 * Gathers what the store knows about one profile and hands it to RegionTree, together with the
 * notices around the tree. Regions are sorted into those not loaded, failed and disabled; errors
 * that involve the home region go before the tree, the others after it. User actions leave either
 * as dispatched requests or through the load queue of this profile. Excluding is offered only for
 * regions that no other profile uses.
 */
import { memo, useCallback, useContext } from 'react';
import { DEFAULT_REGION } from '../../../shared/text/awsRegions';
import { getSearchedProfiles, getSelectedTab, type RegionRecord, signInOf, TabsContext } from '../../state/tabs';
import { useStoreSelector } from '../../utils/createReducerContext';
import { signIn } from '../profiles/signIn';
import { DisabledRegions } from './errors/DisabledRegions';
import { groupRegionErrors, type RegionErrorGroup } from './errors/groupRegionErrors';
import { RegionErrors, type RegionErrorsProps } from './errors/RegionErrors';
import { regionsOfOthers } from './errors/regionsOfOthers';
import { sortNames } from './errors/regionTexts';
import { LoadRegionsButton } from './loading/LoadRegionsButton';
import { regionKeyOf, regionLoadOf } from './loading/regionLoad';
import { useRegionLoadQueue } from './loading/useRegionLoadQueue';
import { ProfileNotice } from './ProfileNotice';
import { excludeRegions } from './profileActions';
import { RegionTree } from './tree/RegionTree';
import { useAffectedTables } from './useAffectedTables';

export interface ProfileTablesProps {
  tabKey: string;
  profileName: string;
  filteredText: string;
  selectedTableKey: string;
  onOpenTable: (tablePath: string, inNewTab: boolean) => void;
}

/** Everything that there is to know about the tables of one profile. */
export const ProfileTables = memo(function ProfileTables(props: ProfileTablesProps) {
  const { profileName } = props;
  const store = useContext(TabsContext.storeContext);
  const { getState, dispatch } = store;
  // The profile can be missing from the searched ones, in which case the lines below fall back to
  // no regions and the default region.
  const profile = useStoreSelector(TabsContext, state =>
    getSearchedProfiles(state).find(({ name }) => name === profileName),
  );
  const regions = profile?.regions ?? NO_REGIONS;
  // Uses || so that an empty region name falls back as well.
  const homeRegion = profile?.defaultRegion || DEFAULT_REGION;
  const loadRegions = useRegionLoadQueue(profileName);
  const { notLoaded, loading } = regionLoadOf([{ name: profileName, regions }]);

  // The same for every profile, so that buttons of regions that both have need not be drawn again.
  const requestRegion = useCallback(
    (region: string, force: boolean) => {
      // The profile is looked up when the button is pressed, not taken from the props; depending
      // on profileName would give each profile its own callback.
      const { profileName = '' } = getSelectedTab(getState()) ?? {};
      dispatch({ type: 'REGION_TABLES_REQUESTED', profileName, region, force });
    },
    [getState, dispatch],
  );
  // Returns a handler instead of dispatching at once, so it can be called while rendering.
  const openSection = (section: 'SETTINGS' | 'NEW_TABLE') => () =>
    dispatch({ type: 'CHANGE_CURRENT_TAB_SECTION', section });
  const openSettings = openSection('SETTINGS');

  // The selector yields one text with spaces between the names. Equal texts compare as equal,
  // whereas a newly built array would differ at each reading.
  const usedByOthers = useStoreSelector(TabsContext, state => regionsOfOthers(state.profiles, profileName)).split(' ');
  const unused = (names: readonly string[]) => names.filter(name => !usedByOthers.includes(name));
  // A group stays excludable if at least one of its regions is unused elsewhere; onExclude then
  // leaves out the others.
  const errors = groupRegionErrors(regions, profileName).map(group => ({
    ...group,
    excludable: group.excludable && unused(group.regions).length > 0,
  }));
  // The home region is not listed here even when it is disabled.
  const disabled = sortNames(
    regions.filter(({ name, disabled }) => disabled && name !== homeRegion).map(({ name }) => name),
  );
  // One mention is enough: a group that covers the home region and three others goes before the
  // tree as a whole.
  const isAboutHome = ({ regions }: RegionErrorGroup) => regions.includes(homeRegion);
  const errorActions: Omit<RegionErrorsProps, 'groups'> = {
    // Filters again because a group can mix regions. With a and b failing and b used by another
    // profile, only a is excluded.
    onExclude: names => excludeRegions(dispatch, unused(names)),
    // The queue works with keys made of profile and region, so the plain names are converted
    // first.
    onRetry: names => loadRegions(names.map(name => regionKeyOf(profileName, name))),
    onReload: () => dispatch({ type: 'PROFILES_REQUEST' }),
    onAuthenticate: profile && signInOf(profile) ? () => signIn(store, profile) : undefined,
    onSettings: openSettings,
  };

  return (
    <RegionTree
      {...props}
      regions={regions}
      homeRegion={homeRegion}
      affectedTables={useAffectedTables()}
      onRequestRegion={requestRegion}
      notice={<ProfileNotice profile={profile} onAddTable={openSection('NEW_TABLE')} onSettings={openSettings} />}
      before={<RegionErrors {...errorActions} groups={errors.filter(isAboutHome)} />}
      after={
        <>
          {(notLoaded.length > 0 || loading > 0) && (
            // In sight however long the list is.
            <div className="sticky -bottom-1.5 z-1 bg-panel px-4 py-1.5">
              <LoadRegionsButton
                notLoaded={notLoaded.length}
                loading={loading}
                title="List the tables of every region that has not been loaded yet"
                onLoad={() => loadRegions(notLoaded)}
              />
            </div>
          )}
          <RegionErrors {...errorActions} groups={errors.filter(group => !isAboutHome(group))} />
          <DisabledRegions names={disabled} excludable={unused(disabled)} onExclude={errorActions.onExclude} />
        </>
      }
    />
  );
});

/**
 * One shared array keeps the reference the same between renders, which a fresh [] in the component
 * would not.
 */
const NO_REGIONS: RegionRecord[] = [];

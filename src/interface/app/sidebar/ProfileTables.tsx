import { memo, useCallback, useContext, useMemo } from 'react';
import { isCommandAvailable } from '../../../shared/protocol/availableCommands';
import { ItemOperationsContext } from '../../state/operations';
import { getSelectedTab, type RegionRecord, TabsContext } from '../../state/tabs';
import { useStoreSelector } from '../../utils/createReducerContext';
import { getSetting } from '../../utils/SettingsProvider';
import { RegionErrors } from './errors/RegionErrors';
import { LoadRegionsButton } from './loading/LoadRegionsButton';
import { regionLoadOf } from './loading/regionLoad';
import { useRegionLoadQueue } from './loading/useRegionLoadQueue';
import { ProfileNotice } from './ProfileNotice';
import { authenticateProfile, canAuthenticate, excludeRegions } from './profileActions';
import { RegionTree } from './tree/RegionTree';

export interface ProfileTablesProps {
  tabKey: string;
  profileName: string;
  /** Of the profile, those that the user excluded among them. */
  regions: RegionRecord[];
  filteredText: string;
  selectedTableKey: string;
  onOpenTable: (tablePath: string, inNewTab: boolean) => void;
}

/** Everything that there is to know about the tables of one profile. */
export const ProfileTables = memo(function ProfileTables(props: ProfileTablesProps) {
  const { profileName } = props;
  const { getState, dispatch } = useContext(TabsContext.storeContext);
  const profile = useStoreSelector(TabsContext, state => state.profiles.find(({ name }) => name === profileName));
  const regions = useIncludedRegions(props.regions);
  const loadRegions = useRegionLoadQueue(profileName);
  const { notLoaded, loading } = regionLoadOf([{ name: profileName, regions }]);

  // The same for every profile, so that buttons of regions that both have need not be drawn again.
  const requestRegion = useCallback(
    (region: string, force: boolean) => {
      const { profileName = '' } = getSelectedTab(getState()) ?? {};
      dispatch({ type: 'REGION_TABLES_REQUESTED', profileName, region, force });
    },
    [getState, dispatch],
  );
  const openSection = (section: 'SETTINGS' | 'NEW_TABLE') => () =>
    dispatch({ type: 'CHANGE_CURRENT_TAB_SECTION', section });
  const authenticate = () => profile && authenticateProfile(dispatch, profile);

  return (
    <RegionTree
      {...props}
      regions={regions}
      affectedTables={useAffectedTables()}
      onRequestRegion={requestRegion}
      before={
        <ProfileNotice
          profile={profile}
          regions={regions}
          onAuthenticate={authenticate}
          onAddTable={isCommandAvailable('UI/NEW_TABLE') ? openSection('NEW_TABLE') : undefined}
        />
      }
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
          <RegionErrors
            profileName={profileName}
            regions={regions}
            onExclude={names => excludeRegions(dispatch, names)}
            onReload={() => dispatch({ type: 'PROFILES_REQUEST' })}
            onAuthenticate={profile && canAuthenticate(profile) ? authenticate : undefined}
            onSettings={isCommandAvailable('UI/SETTINGS') ? openSection('SETTINGS') : undefined}
          />
        </>
      }
    />
  );
});

function useIncludedRegions(regions: RegionRecord[]): RegionRecord[] {
  const changed = useStoreSelector(TabsContext, state => state.excludedRegions);
  return useMemo(() => {
    const excluded: unknown = changed ?? getSetting('excludedRegions');
    return Array.isArray(excluded) ? regions.filter(({ name }) => !excluded.includes(name)) : regions;
  }, [regions, changed]);
}

/** The tables with writes that wait to be saved. */
function useAffectedTables(): ReadonlySet<string> {
  const operations = useStoreSelector(ItemOperationsContext, state => state.enqueued);
  return useMemo(() => new Set(operations.map(({ tablePath }) => tablePath)), [operations]);
}

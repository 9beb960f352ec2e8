/*
 * Switches the profile of the selected tab, reloads it and tells why its data may be old. Its
 * selectors reduce the state to strings and booleans, which stay equal when other parts of the
 * state change. A switch is dispatched to the tabs store, while a reload is left to the callback
 * from the parent.
 */
import TriangleAlert from 'lucide-react/icons/triangle-alert';
import { useCallback, useContext, useMemo } from 'react';
import { getSelectedProfile, getSelectedTab, profileStatusOf, TabsContext, type TabsState } from '../../state/tabs';
import { renderIcon, Tooltip, TooltipTrigger } from '../../ui';
import { useStoreSelector } from '../../utils/createReducerContext';
import { ProfileSelector, ReloadProfileButton } from '../screens';

const selectName = (state: TabsState) => getSelectedTab(state)?.profileName ?? '';
/**
 * Joined because a mapped array would be a new reference on each call, even with the same names.
 * The component splits the text again, so a name must not contain a line break.
 */
const selectNames = (state: TabsState) => state.profiles.map(({ name }) => name).join('\n');
const selectIsReloading = (state: TabsState) => state.reloadingProfileNames.includes(selectName(state));

/** The profile of the selected tab: chosen, read again, and marked when it may be out of date. */
export function ProfileBlock({ onReloadProfile }: { onReloadProfile: (profileName: string) => void }) {
  const store = useContext(TabsContext.storeContext);
  const name = useStoreSelector(TabsContext, selectName);
  const names = useStoreSelector(TabsContext, selectNames);
  // Splitting an empty text gives one empty option, not none. AppHeader mounts this block only
  // when there are profiles.
  const options = useMemo(() => names.split('\n'), [names]);
  const isReloading = useStoreSelector(TabsContext, selectIsReloading);
  const staleReason = useStoreSelector(TabsContext, selectStaleReason);
  const onValueChange = useCallback(
    (profileName: string) => store.dispatch({ type: 'CHANGE_CURRENT_PROFILE_V2', profileName }),
    [store],
  );
  // Reads the name at the click, so the callback need not change when another tab is selected.
  const onReload = useCallback(() => onReloadProfile(selectName(store.getState())), [store, onReloadProfile]);

  return (
    <div className="flex shrink-0 items-center gap-1.5">
      <ProfileSelector defaultValue={name} selectedValue={name} options={options} onValueChange={onValueChange} />
      <ReloadProfileButton isReloading={isReloading} onReload={onReload} />
      {staleReason && (
        <Tooltip title={staleReason} placement="bottom">
          <TooltipTrigger aria-label="Profile data may be stale" className="text-warn">
            {renderIcon(TriangleAlert, 'size-4')}
          </TooltipTrigger>
        </Tooltip>
      )}
    </div>
  );
}

/** Empty when what is shown is fresh. */
function selectStaleReason(state: TabsState): string {
  const tab = getSelectedTab(state);
  const profile = getSelectedProfile(state);
  const status = profile && profileStatusOf(profile);
  const reason = status?.status === 'stale' ? status.reason : '';
  // A stale tab gives its own reason first, then that of the profile, then the general text. If
  // only the profile is stale, its reason stands alone.
  return tab?.stale ? tab.staleReason || reason || 'Showing last known profile data.' : reason;
}

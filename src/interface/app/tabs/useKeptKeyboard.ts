import { useEffect, useRef } from 'react';
import { getSelectedProfile, profileStatusOf, ssoSourceOf, TabsContext, type TabsState } from '../../state/tabs';
import { useStoreSelector } from '../../utils/createReducerContext';
import { focusSelectedTab } from './focusSelectedTab';

/**
 * A button such as "Authenticate" or "Retry" leaves the window with the notice around it: then the keyboard goes on in
 * what takes its place.
 */
export function useKeptKeyboard(): void {
  const progress = useStoreSelector(TabsContext, progressOfProfile);
  const isFirst = useRef(true);
  // biome-ignore lint/correctness/useExhaustiveDependencies: every step may have taken the focused button away
  useEffect(() => {
    if (!isFirst.current && document.activeElement === document.body) focusSelectedTab();
    isFirst.current = false;
  }, [progress]);
}

/** Changes whenever the notice before the tab may. */
function progressOfProfile(state: TabsState): string {
  const profile = getSelectedProfile(state);
  if (!profile) return '';
  const isReloading = state.reloadingProfileNames.includes(profile.name);
  const isSigningIn = ssoSourceOf(profile, state.profiles)?.isSigningIn === true;
  return [profileStatusOf(profile).status, isReloading, isSigningIn].join();
}

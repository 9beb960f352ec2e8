import { getSelectedProfile, getSelectedTab, isProfileOpen, type TabsState } from '../../../state/tabs';

/** Whether nothing stands before what the selected tab shows. The settings are there whatever the profile does. */
export function isTabOpen(state: TabsState): boolean {
  const profile = getSelectedProfile(state);
  return !profile || isProfileOpen(profile) || getSelectedTab(state)?.activeSection === 'SETTINGS';
}

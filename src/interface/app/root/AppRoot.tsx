import { Activity, useCallback, useContext, useEffect, useState } from 'react';
import { platform } from '../../platform';
import { DialogHost } from '../../state/dialogs';
import { useStrayText } from '../../state/strayText';
import { getSelectedTab, TabsContext } from '../../state/tabs';
import { installEditorClipboardPaste, loadEditorLibrary, ToastContainer } from '../../ui';
import { useStoreSelector } from '../../utils/createReducerContext';
import type { UpdatesManager } from '../../workspace';
import { preloadScreens } from '../lazyScreen';
import { ProfileLoadingScreen, UpdatesManagerHost } from '../screens';
import { ResetSettingsDialog } from './commands/ResetSettingsDialog';
import { useAppCommands } from './commands/useAppCommands';
import { useMenuOffer } from './commands/useMenuOffer';
import { ErrorDetails } from './errors/ErrorDetails';
import { FirstUseTour } from './FirstUseTour';
import { Palette } from './Palette';
import { withdrawProfileFailures } from './session/profileNotices';
import { requestProfileReload } from './session/profileReload';
import { useBackendEvents } from './session/useBackendEvents';
import { useSessionEvents } from './session/useSessionEvents';
import { CrashBoundary } from './start/CrashBoundary';
import { useFullStorageNotice } from './start/useFullStorageNotice';
import { Workspace } from './Workspace';

/** The main window: the profiles while they load, then the workspace. Writes and notices go on whatever is shown or fails. */
export function AppRoot() {
  const store = useContext(TabsContext.storeContext);
  const isProfilesLoading = useStoreSelector(TabsContext, state => state.isProfilesLoading);
  const [updatesManager, setUpdatesManager] = useState<UpdatesManager>();
  const [hasWorkspace, setHasWorkspace] = useState(!isProfilesLoading);
  if (!isProfilesLoading && !hasWorkspace) setHasWorkspace(true);
  const reloadProfile = useCallback(
    (profileName: string, mfaCode?: string) => requestProfileReload(store, profileName, mfaCode),
    [store],
  );
  useBackendEvents();
  useSessionEvents();
  useAppCommands();
  useMenuOffer();
  useFullStorageNotice();
  useStrayText();
  usePreload();

  return (
    <>
      <CrashBoundary>
        {isProfilesLoading && <ProfileLoadingScreen />}
        {hasWorkspace && (
          // What was typed into it is still there when the profiles were loaded again.
          <Activity mode={isProfilesLoading ? 'hidden' : 'visible'}>
            <FirstUseTour />
            <Palette />
            <Workspace updatesManager={updatesManager} onReloadProfile={reloadProfile} />
          </Activity>
        )}
      </CrashBoundary>
      <ProfileChange />
      <UpdatesManagerHost onManager={setUpdatesManager} />
      <ToastContainer />
      <CrashBoundary>
        <DialogHost />
        <ErrorDetails />
        <ResetSettingsDialog />
      </CrashBoundary>
    </>
  );
}

/** When the user leaves a profile, its reload ends and so do the notices of its failures. Draws no other component. */
function ProfileChange() {
  const profileName = useStoreSelector(TabsContext, state => getSelectedTab(state)?.profileName);
  useEffect(() => {
    if (!profileName) return;
    return () => {
      platform.channelClient.send('RELOAD_PROFILE_CANCEL', { profileName });
      withdrawProfileFailures();
    };
  }, [profileName]);
  return null;
}

/** Loads what the first window goes without, while the user looks at it. */
function usePreload(): void {
  useEffect(() => {
    preloadScreens();
    // Not every browser knows when it is idle.
    if (!('requestIdleCallback' in window)) return;
    const loadEditor = async () =>
      installEditorClipboardPaste(await loadEditorLibrary(), async () => platform.clipboard.readText());
    const callback = requestIdleCallback(() => void loadEditor());
    return () => cancelIdleCallback(callback);
  }, []);
}

/*
 * Starts the reload of a single profile and reports how it ended. The store's list of reloading
 * names keeps a second request for the same profile from being sent. The outcome comes back
 * separately, as a result passed to the notifier here.
 */
import type { ReloadProfileResult } from '../../../../shared/protocol/connections';
import { platform } from '../../../platform';
import { notifyError, notifyInfo, notifySuccess, notifyWarning, withdrawNotice } from '../../../state/Notifications';
import type { TabsStore } from '../TabsStore';
import { getOfflineConfig } from './getOfflineConfig';

/** Reads one profile again from the AWS files, unless that is under way. */
export function requestProfileReload({ getState, dispatch }: TabsStore, profileName: string, mfaCode?: string): void {
  if (!profileName || getState().reloadingProfileNames.includes(profileName)) return;
  dispatch({ type: 'RELOAD_PROFILE_REQUESTED', profileName });
  platform.channelClient.send('RELOAD_PROFILE_REQUEST', { profileName, mfaCode, offlineConfig: getOfflineConfig() });
}

export function notifyReloadResult(result: ReloadProfileResult): void {
  const { profileName } = result;
  // The failure notice is filed under this subject, so a later success for the same profile can
  // withdraw it.
  const subject = `reload ${profileName}`;
  if (result.status === 'success') {
    withdrawNotice('error', subject);
    const { partial, failedRegions } = result;
    if (!partial) notifySuccess(`Profile ${profileName} reloaded`);
    else {
      // A partial result is still a success: with two failed regions the warning says "2
      // region(s)", and any earlier failure notice is gone.
      const count = failedRegions.length;
      notifyWarning(`Profile ${profileName} reloaded, but ${count} region(s) are showing last known tables.`);
    }
  } else if (result.code === 'MFA_REQUIRED') {
    // A missing code is a step still to take, so it is shown as information, not as an error.
    notifyInfo(result.message);
  } else if (result.code !== 'RELOAD_CANCELLED') {
    // A cancelled reload never gets here and passes without a notice.
    const { message } = result;
    const details = () => ({ type: 'SHOW_MODAL', data: { error: message } }) as const;
    notifyError(message, `Failed to reload ${profileName}`, details, subject);
  }
}

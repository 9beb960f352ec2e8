/*
 * Sends the request for a new profile and waits for the result that carries the same name. Success
 * adds the name to the included profiles, notifies the user and then calls `onAdded`; failure goes
 * back to the caller or into a notification.
 */
import { useState } from 'react';
import type { AddProfileRequest } from '../../../../shared/protocol/connections';
import { platform } from '../../../platform';
import { notifyError, notifySuccess } from '../../../state/Notifications';
import { getSetting, setSetting } from '../../../utils/SettingsProvider';
import { useIpcListener } from '../../../utils/useIpcListener';
import { textsOf } from '../textsOf';

export interface AddingProfile {
  isAdding: boolean;
  /** Why the last attempt wrote nothing. */
  failure: string | undefined;
  add(request: AddProfileRequest): void;
  forgetFailure(): void;
}

/** Has the backend write a profile to the AWS files, after which all profiles load again. */
export function useAddProfile({ isVisible, onAdded }: { isVisible: boolean; onAdded: () => void }): AddingProfile {
  // Undefined while nothing is awaited. There is room for one name, so a second `add` makes the
  // hook ignore the result of the first if the names differ.
  const [awaitedName, setAwaitedName] = useState<string>();
  const [failure, setFailure] = useState<string>();

  useIpcListener('ADD_PROFILE_RESULT', result => {
    const { name } = result;
    if (name !== awaitedName) return;
    setAwaitedName(undefined);
    if (result.ok) {
      includeProfile(name);
      notifySuccess(`Profile ${name} added to your AWS files`);
      onAdded();
      return;
    }
    const message = result.message || 'The AWS profile could not be written.';
    // A hidden dialog can't show the reason, so it becomes a notification.
    if (isVisible) setFailure(message);
    else notifyError(message, `Failed to add profile ${name}`);
  });

  return {
    isAdding: awaitedName !== undefined,
    failure,
    // Clears the message alone; an attempt under way stays awaited.
    forgetFailure: () => setFailure(undefined),
    add: request => {
      setFailure(undefined);
      setAwaitedName(request.name);
      platform.channelClient.send('ADD_PROFILE', request);
    },
  };
}

/** A profile of that name may have been excluded once. */
function includeProfile(name: string): void {
  const previousIncludedProfiles = textsOf(getSetting('includedProfiles'));
  // The set keeps a name that is already included from being listed twice.
  const includedProfiles = [...new Set([...previousIncludedProfiles, name])];
  platform.channelClient.send('INCLUDED_PROFILES', { includedProfiles, previousIncludedProfiles });
  setSetting('includedProfiles', includedProfiles);
}

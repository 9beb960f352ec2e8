import { useContext } from 'react';
import { type MfaDetails, TabsContext } from '../../../state/tabs';
import { markSigningIn } from '../../profiles/signIn';
import { MfaModal } from '../../screens';

interface MfaPromptProps {
  /** The selected tab's. */
  profileName: string;
  details: MfaDetails;
  onReloadProfile: (profileName: string, mfaCode: string) => void;
}

/** Asks for a code: for a new session of the profile, or for its reload, which shows its progress elsewhere. */
export function MfaPrompt({ profileName, details, onReloadProfile }: MfaPromptProps) {
  const { dispatch } = useContext(TabsContext.storeContext);
  const reload = {
    setLoading: () => {},
    onSubmit: (code: string) => onReloadProfile(profileName, code),
    onSkip: () => {},
  };
  const session = {
    setLoading: (isLoading: boolean) => isLoading && markSigningIn({ dispatch }, details.profileName),
  };
  return (
    <MfaModal
      isVisible
      profileName={details.profileName}
      mfaDeviceArn={details.mfaSerial}
      onClose={() => dispatch({ type: 'CHANGE_MFA_DETAILS' })}
      {...(details.isProfileReload ? reload : session)}
    />
  );
}
